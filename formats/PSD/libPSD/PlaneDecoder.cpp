/*
 * Turns coded image planes into samples piece by piece, from a section of a document or from
 * zipped bytes in memory. decode picks copying, run lengths or zlib by the method, and all three
 * draw on input_, which hasInput refills from the section once it is empty. Run lengths and zlib
 * carry state from call to call, so planes have to be taken in their stored order, with endPlane
 * passing what the caller didn't decode. Predicted planes come out as differences, which
 * undoPrediction adds up afterwards.
 */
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

PlaneDecoder::PlaneDecoder(std::span<std::uint8_t const> zipped)
    : method_(Zip), input_(zipped), zipState_(inflateInit(&zip_)) {}

// The reader is copied, so the caller's own position doesn't move. An unknown method leaves
// zipState_ at Z_STREAM_ERROR, and decode then answers 0.
PlaneDecoder::PlaneDecoder(CompressionMethod method, SectionReader const& coded,
                           std::uint64_t rowBytes, std::uint64_t rows)
    : method_(method), file_(coded), rowBytes_(rowBytes) {
  if (method == Rle) readRowTable(rows);
  if (method == Zip || method == ZipWithPrediction) zipState_ = inflateInit(&zip_);
}

PlaneDecoder::~PlaneDecoder() {
  // zip_ starts zeroed, so its state is null unless inflateInit succeeded.
  if (zip_.state) inflateEnd(&zip_);
}

bool PlaneDecoder::hasInput() {
  if (!input_.empty()) return true;
  if (!file_) return false;
  buffer_.resize(std::min(file_->remaining(), bufferBytes));
  if (file_->readChars(buffer_)) input_ = buffer_;
  // After a failed read input_ is still empty and adds nothing, which keeps position() the count
  // of bytes consumed behind the row table.
  bytesRead_ += input_.size();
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
  // The last run may reach beyond the plane. Its rest, at most 128 bytes, has to go, or it would
  // become the first samples of the next plane.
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

void PlaneDecoder::readRowTable(std::uint64_t rows) {
  std::vector<std::uint8_t> stored;
  // Without a full table the input is emptied, so that decode answers 0.
  if (!file_->readBytes(stored, 2 * rows)) file_->skip(file_->remaining());
  std::int64_t codedBytes = 0;
  // Goes from the back: counts of 10, 20 and 30 are kept as 30, 20, 10, and pop_back removes the
  // row just begun.
  for (std::size_t i = stored.size(); i > 0; i -= 2) {
    rowTable_.push_back(CodecSupport::loadBig<std::uint16_t>(&stored[i - 2]));
    codedBytes += rowTable_.back();
  }
  // Counts that exceed the data can't be right. Without them the rows are decoded as one stream of
  // runs.
  if (codedBytes > file_->remaining()) rowTable_.clear();
  beginRow();
}

void PlaneDecoder::beginRow() {
  rowLeft_ = UINT64_MAX;
  if (rowTable_.empty()) return;
  rowLeft_ = rowBytes_;
  rowEnd_ = position() + rowTable_.back();
  rowTable_.pop_back();
}

/// Some writers code more than the row. Others have a wrong table: then each row begins
/// where the codes of the last one end.
void PlaneDecoder::endRow() {
  // A repeated run has already taken its one byte, but the rest of a literal run still lies ahead
  // in the input and belongs to the row's codes.
  if (position() + (repeated_ ? 0 : runLeft_) > rowEnd_) {
    rowTable_.clear();
  } else {
    runLeft_ = 0;
    while (position() < rowEnd_ && hasInput())
      input_ =
          input_.subspan(std::min<std::uint64_t>(input_.size(), rowEnd_ - position()));
  }
  beginRow();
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
  // A control byte of 2 means 3 literal bytes; 254 means 257 - 254 = 3 copies of the next byte.
  runLeft_ = repeated_ ? 257 - control : control + 1;
  return true;
}

// What doesn't fit stays in runLeft_ for the next call. Literal bytes also fall short when the
// input ends.
std::size_t PlaneDecoder::unpackRun(Bytes samples) {
  Bytes const run = samples.first(std::min(runLeft_, samples.size()));
  if (repeated_) std::ranges::fill(run, *repeated_);
  std::size_t const done = repeated_ ? run.size() : copy(run);
  runLeft_ -= done;
  return done;
}

/// As long as the longest run fits on both sides. Most runs are short: they are moved in
/// pieces of a fixed length, whose excess the next run overwrites.
std::size_t PlaneDecoder::unpackWholeRuns(Bytes samples, std::size_t wanted) {
  constexpr std::size_t piece = 16;
  std::span<std::uint8_t const> const codes = input_;
  // A run may start only where 128 bytes are free. With 1000 samples end is at most 873, so the
  // last run starts at 872 and its pieces stop at 1000. With fewer than 128 samples end is 0.
  std::size_t const end =
      std::min(wanted, std::max(samples.size() + 1, longestRun) - longestRun);
  std::size_t taken = 0, done = 0, control = noRun;
  // A control byte and 128 literals take 129 bytes, so more than 128 must be left.
  while (codes.size() - taken > longestRun && done < end) {
    control = codes[taken++];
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
  // The last run crossed the end of the row. With 98 bytes done, 100 wanted and 5 literals,
  // runLeft_ becomes 3 and those 3 go back to the input, where unpackRun takes them from; of a
  // repeated run the value is kept.
  if (done > wanted) {
    runLeft_ = done - wanted;
    repeated_ = control > noRun ? std::optional(codes[taken - 1]) : std::nullopt;
    if (!repeated_) taken -= runLeft_;
    done = wanted;
  }
  input_ = codes.subspan(taken);
  return done;
}

std::size_t PlaneDecoder::unpack(Bytes samples) {
  std::size_t done = 0;
  while (done < samples.size()) {
    Bytes const rest = samples.subspan(done);
    std::size_t const wanted = std::min<std::uint64_t>(rest.size(), rowLeft_);
    // An unfinished run has to come out first. Near the end of the samples or of the buffer the
    // fast way answers 0, and a single run is taken instead.
    std::size_t count = runLeft_ == 0 ? unpackWholeRuns(rest, wanted) : 0;
    if (count == 0 && (runLeft_ > 0 || beginRun())) count = unpackRun(rest.first(wanted));
    if (count == 0) break;
    done += count;
    rowLeft_ -= count;
    if (rowLeft_ == 0) endRow();
  }
  return done;
}

std::size_t PlaneDecoder::inflate(Bytes samples) {
  std::size_t done = 0;
  // zipState_ outlives the call: after the end of the stream or an error, later calls fill
  // nothing.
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

// Each row starts from zero, and sums wrap at the sample's width: 8-bit 250, 10, 1 become 250, 4,
// 5. A rowBytes of 0 changes nothing, as the loop could not advance.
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
    // The carry crosses into the high byte: 00 FF 00 01 becomes 00 FF 01 00. An odd last byte
    // stays as it is.
    for (std::size_t i = 0; i + 1 < row.size(); i += 2) {
      sum += CodecSupport::loadBig<std::uint16_t>(&row[i]);
      CodecSupport::storeBig<std::uint16_t>(&row[i], sum);
    }
  }
}

}  // namespace tenv::libPSD
