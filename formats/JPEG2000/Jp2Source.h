#pragma once

#include <cstdint>
#include <span>

/// The bytes of a JP2 file or a code stream, wherever they lie. Failures are answered,
/// not thrown: OpenJPEG is among the callers, on several threads at once.
class Jp2Source {
 public:
  virtual ~Jp2Source() = default;

  virtual std::int64_t length() const = 0;
  /// Fills all of `bytes` from there on, or answers false.
  bool readAt(std::int64_t position, std::span<std::uint8_t> bytes) {
    return position >= 0 && std::ssize(bytes) <= length() - position &&
           read(position, bytes);
  }

 private:
  /// The same, for what lies inside.
  virtual bool read(std::int64_t position, std::span<std::uint8_t> bytes) = 0;
};

/// Some bytes of a source.
struct Jp2Range {
  std::int64_t start = 0;
  std::int64_t end = 0;

  std::int64_t size() const { return end - start; }
};
