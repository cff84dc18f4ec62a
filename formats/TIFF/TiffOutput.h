#pragma once

#include <cstdint>
#include <memory>

#include "core/base/FileSpecifier.h"
#include "formats/common/io/ReplacementFile.h"

struct tiff;  // libtiff's TIFF

/// A TIFF file being written, page by page. A page that isn't kept leaves no trace.
class TiffOutput {
 public:
  /// Null when the file can't be written.
  static std::shared_ptr<TiffOutput> create(Orvi::FileSpecifier const& file);
  TiffOutput(TiffOutput const&) = delete;
  TiffOutput& operator=(TiffOutput const&) = delete;
  ~TiffOutput();

  /// Begins a page in place of one that wasn't completed. Its number is above 0, or 0
  /// when there can't be one.
  int beginPage();
  /// Whether that page is being written.
  bool isAt(int page) const { return isOpen_ && page == page_; }
  /// Takes the tags and pixels of the page that is being written.
  tiff* handle() const { return handle_; }
  /// Whether there are any that were kept.
  bool hasPages() const { return keptSize_ > 0; }
  /// Writes what is left of the page. False when any byte of it did not reach the file.
  bool finishPage();
  /// The finished page stays, and with the first one the file takes its name. False when
  /// it can't.
  bool keepPage();

  // What libtiff calls.
  std::int64_t read(void* bytes, std::int64_t count);
  std::int64_t write(void const* bytes, std::int64_t count);
  std::int64_t seek(std::int64_t offset, int base);
  std::int64_t size() const { return size_; }

 private:
  TiffOutput() = default;
  bool openHandle();
  /// Closes the handle and takes back what was written since the last page that was kept.
  void dropPage();

  CodecSupport::ReplacementFile file_;
  tiff* handle_ = nullptr;
  std::int64_t position_ = 0;
  std::int64_t size_ = 0;
  std::int64_t keptSize_ = 0;  // of the file with all pages that were kept
  std::int64_t link_ = 0;      // where one of these now refers to the open page
  int page_ = 0;
  bool isOpen_ = false;
  bool isClosing_ = false;
  bool hasFailed_ = false;
};
