#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/base/ORVIException.h"
#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/common/io/ByteCursor.h"
#include "formats/NITF/NITFUtil.h"

/// A field of a header, and its name in the metadata; null when it isn't kept.
struct NITFField {
  int width;
  char const* name;
};

/// A run of tagged record extensions in a header.
struct NITFExtensionArea {
  std::string_view records;
  int overflow = 0;  ///< the data extension segment that holds more of them
};

/// Takes the fields of a header one after the other. A field that lies past its end
/// throws "Corrupt image file".
class NITFFieldReader {
 public:
  /// The bytes of a header. Throws when the file doesn't have them all.
  static std::vector<std::uint8_t> load(Orvi::SeekableDataStreamInterface& stream,
                                        std::int64_t position, std::int64_t length);
  /// Whether `read` went through a header without finding it damaged.
  template <typename Read>
  static bool succeeds(Read read) {
    try {
      read();
      return true;
    } catch (Orvi::ORVIException* thrown) {
      delete thrown;
      return false;
    }
  }

  explicit NITFFieldReader(std::span<std::uint8_t const> header) : cursor_(header) {}

  std::string_view text(std::int64_t width);
  std::string trimmed(int width);
  int number(int width);
  /// Throws for a number below 1.
  int positive(int width);
  /// A count or a length; throws for a negative one.
  std::int64_t length(int width);
  /// With its length and overflow fields.
  NITFExtensionArea extensionArea();
  void describe(NITFUtil::StringList& metadata, std::span<NITFField const> fields);
  /// The security downgrade of version 2.0, and the event that it may announce.
  void describeDowngrade(NITFUtil::StringList& metadata, char const* name,
                         char const* eventName);

  void skip(std::int64_t width) { text(width); }
  void seek(int position) { cursor_.seek(static_cast<std::uint64_t>(position)); }
  std::int64_t position() const { return static_cast<std::int64_t>(cursor_.position()); }

  static constexpr std::string_view downgradeByEvent = "999998";
  static constexpr int eventWidth = 40;

 private:
  CodecSupport::ByteCursor cursor_;
};
