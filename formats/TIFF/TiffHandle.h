#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>

#include "core/base/FileSpecifier.h"
#include "core/codec/SeekableDataStreamInterface.h"

struct tiff;  // libtiff's TIFF

/// An open file of libtiff. It knows the GeoTIFF tags, and says nothing on standard
/// error.
class TiffHandle {
 public:
  /// Read through a buffer: a mapped file that another program cuts short ends the
  /// process.
  static constexpr char const* readMode = "rm";

  /// Null when libtiff can't open the file.
  static std::unique_ptr<TiffHandle> open(Orvi::FileSpecifier const& file,
                                          char const* mode = readMode);
  /// The same on a client's stream, which must outlive the handle.
  static std::unique_ptr<TiffHandle> open(Orvi::SeekableDataStreamInterface& stream,
                                          char const* mode = readMode);
  TiffHandle(TiffHandle const&) = delete;
  TiffHandle& operator=(TiffHandle const&) = delete;
  ~TiffHandle();

  tiff* get() const { return tiff_; }
  /// The bytes of the file from there on; fewer where it ends. Call it under the lock.
  std::int64_t readAt(std::uint64_t offset, std::span<std::uint8_t> bytes) const;
  /// Of the file.
  std::uint64_t size() const;
  /// For whoever reads through the handle or moves it to another directory.
  std::mutex& lock() const { return lock_; }

 private:
  explicit TiffHandle(tiff* opened) : tiff_(opened) {}

  tiff* tiff_;
  mutable std::mutex lock_;
};
