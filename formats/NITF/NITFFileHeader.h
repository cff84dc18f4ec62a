#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/NITF/NITFFieldReader.h"
#include "formats/NITF/NITFLocal.h"
#include "formats/NITF/NITFUtil.h"

class NITFImageHeader;
class NITFText;

/// A segment of the file: a subheader, and the data behind it.
struct NITFSegmentInfo {
  NITFSegmentInfo();
  NITFSegmentInfo(NITFSegmentInfo&&) noexcept;
  NITFSegmentInfo& operator=(NITFSegmentInfo&&) noexcept;
  virtual ~NITFSegmentInfo();

  NITFLocal::SegmentType type = NITFLocal::NoSegment;
  std::int64_t subheaderStart = -1;
  std::int64_t subheaderLength = 0;
  std::int64_t dataStart = -1;
  std::int64_t dataLength = 0;
  // What the data set made of the subheader; at most one of them.
  std::unique_ptr<NITFImageHeader> image;
  std::unique_ptr<NITFText> text;
};

/// Where a component of a Raster Product Format (RPF) file lies.
struct NITFLocation {
  enum Id : int { CompressionLookup = 132, Mask = 138, SpatialData = 140 };

  int id = 0;
  std::int64_t offset = -1;
  std::int64_t length = 0;
};

/// The header of a file of version 2.0 or 2.1, with the table of its segments. A damaged
/// one throws nothing: it isn't valid.
class NITFFileHeader {
 public:
  static constexpr int numVQTables = 4;

  NITFFileHeader() = default;
  explicit NITFFileHeader(Orvi::SeekableDataStreamInterface* stream);
  virtual ~NITFFileHeader() = default;

  /// Makes it empty and invalid; the subheaders of its segments go with them.
  void reset() { *this = NITFFileHeader(); }

  bool isValid() const { return isValid_; }
  /// Like "NITF02.10".
  char const* getVersion() const { return version_.c_str(); }
  bool isVersion20() const;
  bool isVersion21() const;
  char** getMetadata() const { return metadata_.get(); }

  int getSegmentCount() const { return static_cast<int>(segments_.size()); }
  int getSegmentCount(NITFLocal::SegmentType type) const;
  NITFSegmentInfo* getSegmentInfo() { return segments_.data(); }
  NITFSegmentInfo const* getSegmentInfo() const { return segments_.data(); }
  /// Null unless the index is that of a segment of that type.
  NITFSegmentInfo const* findSegment(int index, NITFLocal::SegmentType type) const;

  int getLocationCount() const { return static_cast<int>(locations_.size()); }
  NITFLocation const* getLocations() const { return locations_.data(); }
  /// The first with that id, or null.
  NITFLocation const* findLocation(int id) const;
  /// Row `index` of all 4096 kernels of 4 x 4 pixels; null when the file has none.
  unsigned char const* getVQLUT(int index) const;

  // The steps of reading, which the constructor has taken.

  /// Appends the segments of the group at `offset`, and answers where the next group is.
  /// The first of them starts at `*fileOffset`, which moves on. Throws on damage.
  int CollectSegmentInfo(Orvi::SeekableDataStreamInterface* stream, int offset,
                         NITFLocal::SegmentType type, char const* tag, int subheaderWidth,
                         int dataWidth, std::int64_t* fileOffset);
  // False when the file has no such table, or not all of it.
  bool LoadLocationTable(Orvi::SeekableDataStreamInterface* stream);
  bool LoadVQTables(Orvi::SeekableDataStreamInterface* stream);

 private:
  NITFFileHeader& operator=(NITFFileHeader&&) = default;

  void read(Orvi::SeekableDataStreamInterface& stream);
  void describe(NITFFieldReader& fields);
  /// Answers where it ends.
  int readSegmentTable(Orvi::SeekableDataStreamInterface* stream, int offset);

  bool isValid_ = false;
  std::string version_;
  std::vector<NITFSegmentInfo> segments_;
  std::vector<std::uint8_t> bytes_;
  NITFExtensionArea userData_;          // in bytes_
  std::vector<std::uint8_t> vqTables_;  // all of them, or none
  std::vector<NITFLocation> locations_;
  NITFUtil::StringList metadata_;
};
