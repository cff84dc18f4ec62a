#pragma once

#include <cstdint>
#include <span>

/// The bytes of a JP2 file or a code stream, wherever they lie. Failures are answered,
/// not thrown: OpenJPEG is among the callers.
class Jp2Source {
 public:
  virtual ~Jp2Source() = default;

  virtual std::int64_t length() const = 0;
  /// Goes to a position from the start.
  virtual bool seek(std::int64_t position) = 0;
  /// Fills all of `bytes` and moves past them, or answers false.
  virtual bool read(std::span<std::uint8_t> bytes) = 0;

  bool readAt(std::int64_t position, std::span<std::uint8_t> bytes) {
    return position >= 0 && std::ssize(bytes) <= length() - position && seek(position) &&
           read(bytes);
  }
};

/// Some bytes of a source.
struct Jp2Range {
  std::int64_t start = 0;
  std::int64_t end = 0;

  std::int64_t size() const { return end - start; }
};
