#include "formats/PSD/libPSD/PlaneDecoder.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstring>
#include <numeric>

namespace tenv::libPSD {

namespace {

constexpr std::int64_t bufferBytes = 64 * 1024;
constexpr std::uint8_t noRun = 128;
constexpr std::size_t longestRun = 128;

}  // namespace

PlaneDecoder::PlaneDecoder(CompressionMethod method, std::span<std::uint8_t const> coded)
    : method_(method), input_(coded) {
  if (method == Zip || method == ZipWithPrediction) zipState_ = inflateInit(&zip_);
}

PlaneDecoder::PlaneDecoder(CompressionMethod method, SectionReader const& coded)
    : PlaneDecoder(method, std::span<std::uint8_t const>()) {
  file_ = coded;
}

PlaneDecoder::~PlaneDecoder() {
  if (zip_.state) inflateEnd(&zip_);
}

bool PlaneDecoder::hasInput() {
  if (!input_.empty()) return true;
  if (!file_) return false;
  buffer_.resize(std::min(file_->remaining(), bufferBytes));
  if (file_->readChars(buffer_)) input_ = buffer_;
  return !input_.empty();
}

std::size_t PlaneDecoder::decode(Bytes samples) {
  return method_ == Raw   ? copy(samples)
         : method_ == Rle ? unpack(samples)
                          : inflate(samples);
}

bool PlaneDecoder::endPlane(std::uint64_t bytesLeft) {
  std::array<std::uint8_t, 4096> unwanted;
  while (bytesLeft > 0) {
    std::size_t const count = std::min<std::uint64_t>(bytesLeft, unwanted.size());
    if (decode({unwanted.data(), count}) < count) return false;
    bytesLeft -= count;
  }
  if (runLeft_ > 0) unpack({unwanted.data(), runLeft_});
  return true;
}

std::size_t PlaneDecoder::copy(Bytes samples) {
  std::size_t done = 0;
  while (done < samples.size() && hasInput()) {
    std::size_t const count = std::min(samples.size() - done, input_.size());
    std::memcpy(&samples[done], input_.data(), count);
    input_ = input_.subspan(count);
    done += count;
  }
  return done;
}

bool PlaneDecoder::beginRun() {
  auto const take = [&] {
    std::uint8_t const byte = input_.front();
    input_ = input_.subspan(1);
    return byte;
  };
  std::uint8_t control = noRun;
  while (control == noRun) {
    if (!hasInput()) return false;
    control = take();
  }
  if (!hasInput()) return false;
  repeated_ = control > noRun ? std::optional(take()) : std::nullopt;
  runLeft_ = repeated_ ? 257 - control : control + 1;
  return true;
}

/// As long as the longest run fits on both sides. Most runs are short: they are moved in
/// pieces of a fixed length, whose excess the next run overwrites.
std::size_t PlaneDecoder::unpackWholeRuns(Bytes samples) {
  constexpr std::size_t piece = 16;
  std::span<std::uint8_t const> const codes = input_;
  std::size_t taken = 0, done = 0;
  while (codes.size() - taken > longestRun && samples.size() - done >= longestRun) {
    std::size_t const control = codes[taken++];
    if (control < noRun) {
      for (std::size_t i = 0; i <= control; i += piece)
        std::memcpy(&samples[done + i], &codes[taken + i], piece);
      taken += control + 1;
      done += control + 1;
    } else if (control > noRun) {
      std::uint8_t const value = codes[taken++];
      for (std::size_t i = 0; i < 257 - control; i += piece)
        std::memset(&samples[done + i], value, piece);
      done += 257 - control;
    }
  }
  input_ = codes.subspan(taken);
  return done;
}

std::size_t PlaneDecoder::unpack(Bytes samples) {
  std::size_t done = 0;
  while (done < samples.size()) {
    if (runLeft_ == 0) {
      done += unpackWholeRuns(samples.subspan(done));
      if (done == samples.size() || !beginRun()) break;
    }
    std::size_t count = std::min(runLeft_, samples.size() - done);
    if (repeated_)
      std::memset(&samples[done], *repeated_, count);
    else if ((count = copy(samples.subspan(done, count))) == 0)
      break;
    runLeft_ -= count;
    done += count;
  }
  return done;
}

std::size_t PlaneDecoder::inflate(Bytes samples) {
  std::size_t done = 0;
  while (done < samples.size() && zipState_ == Z_OK) {
    hasInput();  // without any, zlib may still have output, or else fails
    zip_.next_in = const_cast<std::uint8_t*>(input_.data());
    zip_.avail_in = static_cast<uInt>(std::min<std::size_t>(input_.size(), UINT_MAX));
    zip_.next_out = &samples[done];
    zip_.avail_out =
        static_cast<uInt>(std::min<std::size_t>(samples.size() - done, UINT_MAX));
    zipState_ = ::inflate(&zip_, Z_SYNC_FLUSH);
    input_ = input_.subspan(zip_.next_in - input_.data());
    done = zip_.next_out - samples.data();
  }
  // A wrong checksum is found with the last byte, and spoils all before it.
  return zipState_ == Z_DATA_ERROR ? 0 : done;
}

void undoPrediction(std::span<std::uint8_t> plane, std::size_t rowBytes,
                    bool sixteenBit) {
  while (!plane.empty() && rowBytes > 0) {
    auto const row = plane.first(std::min(rowBytes, plane.size()));
    plane = plane.subspan(row.size());
    if (!sixteenBit) {
      std::partial_sum(row.begin(), row.end(), row.begin());
      continue;
    }
    std::uint16_t sum = 0;
    for (std::size_t i = 0; i + 1 < row.size(); i += 2) {
      sum += CodecSupport::loadBig<std::uint16_t>(&row[i]);
      CodecSupport::storeBig<std::uint16_t>(&row[i], sum);
    }
  }
}

}  // namespace tenv::libPSD
