#pragma once

#include <cstdint>
#include <string>

#include "core/codec/SeekableDataStreamInterface.h"

class NITFFileHeader;

/// The subheader of a text segment. That of a damaged or other segment isn't valid.
class NITFText {
 public:
  NITFText(NITFFileHeader* file, Orvi::SeekableDataStreamInterface* stream,
           int segmentIndex);
  virtual ~NITFText() = default;

  /// Makes it empty and invalid.
  void reset() { *this = NITFText(); }

  bool isValid() const { return isValid_; }
  /// Of the text itself.
  std::int64_t getOffset() const { return offset_; }
  std::int64_t getLength() const { return length_; }
  char const* getTEXTID() const { return identifier_.c_str(); }
  char const* getTXTITL() const { return title_.c_str(); }

 private:
  NITFText() = default;

  bool isValid_ = false;
  std::int64_t offset_ = 0;
  std::int64_t length_ = 0;
  std::string identifier_;
  std::string title_;
};
