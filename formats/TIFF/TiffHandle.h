#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <mutex>
#include <span>

#include "core/base/FileSpecifier.h"
#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/TIFF/TiffFileSource.h"

struct tiff;  // libtiff's TIFF
struct TiffLayout;

/// A file that libtiff reads. It knows the GeoTIFF tags, and says nothing on standard
/// error.
class TiffHandle {
 public:
  /// Codecs do this when they are made, before there are threads.
  static void setUpLibrary();
  /// Stands on the first directory. Null when libtiff can't.
  static std::unique_ptr<TiffHandle> open(Orvi::FileSpecifier const& file);
  /// The same for a file that is open, whatever has taken its name since, and for the
  /// directory at an offset.
  static std::unique_ptr<TiffHandle> open(std::shared_ptr<FormatStreamIo const> file,
                                          char const* name, std::uint64_t directory = 0);
  /// The same for a client's stream, which must outlive the handle.
  static std::unique_ptr<TiffHandle> open(Orvi::SeekableDataStreamInterface& stream,
                                          std::uint64_t directory = 0);
  TiffHandle(TiffHandle const&) = delete;
  TiffHandle& operator=(TiffHandle const&) = delete;
  ~TiffHandle();

  /// Another one on the same open file and directory, for another thread. Null for
  /// streams, and when libtiff can't.
  std::unique_ptr<TiffHandle> twin() const;

  tiff* get() const { return tiff_; }
  /// False behind the last. Damaged ones are skipped.
  bool toNextDirectory();
  /// The bytes of a file from there on; fewer where it ends.
  static std::int64_t readAt(tiff* file, std::uint64_t offset,
                             std::span<std::uint8_t> bytes);
  /// Those of this one. Call it under the lock.
  std::int64_t readAt(std::uint64_t offset, std::span<std::uint8_t> bytes) const {
    return readAt(tiff_, offset, bytes);
  }
  /// The same for samples that are stored as they are, in the processor's order.
  std::int64_t readSamplesAt(std::uint64_t offset, TiffLayout const& layout,
                             std::span<std::uint8_t> samples) const;
  /// Of the file.
  std::uint64_t size() const;
  /// Behind any file's end.
  static constexpr std::uint64_t unknownOffset = std::numeric_limits<std::int64_t>::max();
  /// Where a strip or tile begins: 0 when the file leaves it out, `unknownOffset` when
  /// that can't be read. Call it under the lock.
  std::uint64_t offsetOf(std::uint32_t block) const;
  /// For whoever reads through the handle or moves it to another directory.
  std::mutex& lock() const { return lock_; }

 private:
  TiffHandle() = default;
  /// False when nothing is open, or has no such directory.
  bool standOn(std::uint64_t directory);

  std::unique_ptr<TiffFileSource> source_;  // null for a stream
  tiff* tiff_ = nullptr;
  mutable std::mutex lock_;
  mutable bool offsetsLost_ = false;  // under lock_
};
