/*
 * Decodes the planes of layer channels and of the merged image into buffers that the caller
 * provides. channelData and mergedData find the coded bytes, readMethod takes the two-byte method
 * in front of them, and PlaneDecoder, directly or through inflatePlane, turns what follows into
 * samples. The readers share stream_ and rely on offsets and layer records that are already filled
 * in. Where decoding stops short the answer is false, and failAfter clears the part of the plane
 * that was not reached.
 */
#include <algorithm>
#include <array>
#include <new>

#include "formats/PSD/libPSD/PlaneDecoder.h"
#include "formats/PSD/libPSD/PSDFile.h"
#include "formats/PSD/libPSD/SectionReader.h"

namespace tenv::libPSD {

namespace {

using Bytes = PSDFile::Bytes;

constexpr std::size_t numPlanes = 4;
constexpr std::uint8_t opaque = 255;

struct PlaneSize {
  // A row is rounded up to whole bytes: 10 columns of depth 1 take (10 + 7) / 8 = 2 bytes, and 10
  // columns of depth 16 take 20.
  PlaneSize(std::uint64_t columns, std::uint64_t numRows, int depth)
      : rowBytes((columns * depth + 7) / 8), rows(numRows) {
    // A product beyond 64 bits becomes the largest value, so an absurd size can't wrap around and
    // look small when it is compared with the room or the data.
    if (__builtin_mul_overflow(rowBytes, rows, &bytes)) bytes = UINT64_MAX;
  }
  explicit PlaneSize(PSDFileMeta::Header const& header)
      : PlaneSize(header.width, header.height, header.depth) {}

  /// As much of `room` as the plane fills.
  Bytes within(Bytes room) const {
    return room.first(std::min<std::uint64_t>(bytes, room.size()));
  }

  std::uint64_t rowBytes, rows, bytes;
};

/// Clears what wasn't filled, and answers false.
bool failAfter(std::size_t filled, Bytes buffer) {
  std::ranges::fill(buffer.subspan(filled), 0);
  return false;
}

std::optional<CompressionMethod> readMethod(SectionReader& data) {
  std::uint16_t method = 0;
  // The read moves past the two bytes, so the same reader then stands at the coded data.
  if (!data.read(method) || method > ZipWithPrediction) return std::nullopt;
  return static_cast<CompressionMethod>(method);
}

/// `predictedRowBytes` is 0 without a prediction.
bool inflatePlane(std::span<std::uint8_t const> coded, Bytes plane,
                  std::size_t predictedRowBytes, bool sixteenBit) {
  std::size_t const filled = PlaneDecoder(coded).decode(plane);
  // The prediction is undone in the byte order of the file, so this has to come before the swap to
  // the order of the host.
  undoPrediction(plane.first(filled), predictedRowBytes, sixteenBit);
  if (sixteenBit && std::endian::native != std::endian::big)
    memSwap(plane.data(), filled);
  return filled == plane.size() || failAfter(filled, plane);
}

}  // namespace

bool PSDFile::uncompressZipChannelData(unsigned char* in, unsigned int inLength,
                                       unsigned char* out, unsigned int outLength,
                                       bool swap16) {
  return inflatePlane({in, inLength}, {out, outLength}, 0, swap16);
}

bool PSDFile::uncompressPredictedZipChannelData(unsigned char* in, unsigned int inLength,
                                                unsigned char* out,
                                                unsigned int outLength,
                                                unsigned int width, unsigned int rows,
                                                bool sixteenBit) {
  // Bytes of `out` behind the plane stay untouched, and an `out` that is too small takes just the
  // start of the plane.
  PlaneSize const size(width, rows, sixteenBit ? 16 : 8);
  return inflatePlane({in, inLength}, size.within({out, outLength}), size.rowBytes,
                      sixteenBit);
}

std::optional<SectionReader> PSDFile::channelData(std::size_t layerIndex,
                                                  std::size_t channel) {
  PSDLayerMeta const* const record = layer(layerIndex);
  if (!record || channel >= record->channels.size()) return std::nullopt;
  // The start of a channel is the sum of the lengths before it. With lengths 10 and 20 in layer 0
  // and 30 for the first channel of layer 1, the second channel of layer 1 starts at 60. The
  // enclosing section ends at channelDataEnd_, which bounds what wrong lengths can reach.
  SectionReader all = SectionReader(stream_, channelDataOffset_)
                          .section(channelDataEnd_ - channelDataOffset_);
  for (std::size_t before = 0; before < layerIndex; ++before)
    for (ChannelInfo const& other : layers_[before]->channels) all.skip(other.length);
  for (std::size_t before = 0; before < channel; ++before)
    all.skip(record->channels[before].length);
  return all.section(record->channels[channel].length);
}

std::optional<CompressionMethod> PSDFile::channelCompression(std::size_t layerIndex,
                                                             std::size_t channel) {
  auto data = channelData(layerIndex, channel);
  return data ? readMethod(*data) : std::nullopt;
}

bool PSDFile::readChannel(std::size_t layerIndex, std::size_t channel, Bytes buffer) {
  if (buffer.empty()) return false;
  bool const sixteenBit = meta_.header.depth == 16;
  std::size_t const sampleBytes =
      std::min<std::size_t>(sixteenBit ? 2 : 1, buffer.size());
  // Both ends are cleared before the lookup, so they are zero even when the channel doesn't exist
  // and the rest of the buffer stays as it was.
  std::ranges::fill(buffer.first(sampleBytes), 0);
  std::ranges::fill(buffer.last(sampleBytes), 0);
  auto data = channelData(layerIndex, channel);
  if (!data) return false;

  PSDLayerMeta const& record = *layers_[layerIndex];
  // A mask channel has a rectangle of its own, so its plane can differ in size from the layer.
  LRect const& rect = record.rectOf(record.channels[channel]);
  auto const method = readMethod(*data);
  // PlaneSize takes unsigned sizes, where a width of -1 would become an enormous one.
  if (!method || rect.width() < 0 || rect.height() < 0) return failAfter(0, buffer);
  PlaneSize const size(rect.width(), rect.height(), meta_.header.depth);
  Bytes const plane = size.within(buffer);
  try {
    if (*method == Zip || *method == ZipWithPrediction) {
      std::vector<std::uint8_t> coded;
      data->readBytes(coded, data->remaining());
      // A failing inflatePlane has already cleared the rest of the plane, which leaves the bytes
      // behind it.
      return inflatePlane(coded, plane, *method == Zip ? 0 : size.rowBytes, sixteenBit) ||
             failAfter(plane.size(), buffer);
    }
    std::size_t const filled =
        PlaneDecoder(*method, *data, size.rowBytes, size.rows).decode(plane);
    return filled == plane.size() || failAfter(filled, buffer);
  } catch (std::bad_alloc const&) {
    // The coded length comes from the file and may ask for more memory than there is.
    lastError_ = NoMemory;
    return failAfter(0, buffer);
  }
}

std::optional<SectionReader> PSDFile::mergedData(CompressionMethod& method) {
  SectionReader data(stream_, mergedDataOffset_);
  // An offset of 0 means no merged image. `method` is set only on success.
  auto const stated = mergedDataOffset_ > 0 ? readMethod(data) : std::nullopt;
  if (!stated) return std::nullopt;
  method = *stated;
  return data;
}

bool PSDFile::mayHoldMergedImage() {
  constexpr int bestCompression[] = {1, 64, 1032, 1032};  // by method
  CompressionMethod method = Raw;
  // One plane is compared with the most that its share of the data can expand to. For Rle, 1000
  // bytes and 4 channels this is 1000 * 64 / 4 = 16000 bytes, so a larger plane is ruled out
  // without decoding.
  auto const data = mergedData(method);
  return data && PlaneSize(meta_.header).bytes <=
                     static_cast<std::uint64_t>(data->remaining()) *
                         bestCompression[method] / meta_.header.channels;
}

bool PSDFile::readMergedPlanes(Bytes buffer) {
  CompressionMethod method = Raw;
  auto const data = mergedData(method);
  if (!data) return failAfter(0, buffer);
  PlaneSize const size(meta_.header);
  auto const startOf = [&](std::size_t plane) {
    return plane * buffer.size() / numPlanes;
  };
  auto const roomOf = [&](std::size_t plane) {
    return buffer.subspan(startOf(plane), buffer.size() / numPlanes);
  };
  std::size_t const channels = std::min<std::size_t>(meta_.header.channels, numPlanes);
  // The planes share one run of coded data, so a single decoder goes through them in order.
  PlaneDecoder decoder(method, *data, size.rowBytes, size.rows * channels);
  for (std::size_t channel = 0; channel < channels; ++channel) {
    Bytes const plane = size.within(roomOf(channel));
    std::size_t const filled = decoder.decode(plane);
    if (method == ZipWithPrediction)
      undoPrediction(plane.first(filled), size.rowBytes, meta_.header.depth == 16);
    // endPlane gets the count of bytes that the room couldn't take, so that the next plane starts
    // at its own data.
    if (filled < plane.size() || !decoder.endPlane(size.bytes - filled))
      return failAfter(startOf(channel) + filled, buffer);
  }
  // With 3 channels this is the fourth plane, with 1 channel the second; planes behind it are not
  // written.
  if (channels < numPlanes) std::ranges::fill(roomOf(channels), opaque);
  return true;
}

bool PSDFile::readMergedPixels(Bytes pixels) {
  CompressionMethod method = Raw;
  auto const data = mergedData(method);
  if (!data || method != Rle) return failAfter(0, pixels);
  PlaneSize const size(meta_.header);
  std::size_t const count = pixels.size() / numPlanes;
  std::size_t const wanted = std::min<std::uint64_t>(count, size.bytes);
  std::size_t const channels = std::min<std::size_t>(meta_.header.channels, numPlanes);
  PlaneDecoder decoder(Rle, *data, size.rowBytes, size.rows * channels);
  bool isWhole = true;
  for (std::size_t channel = 0; channel < channels; ++channel) {
    for (std::size_t done = 0; done < wanted;) {
      // Samples land four bytes apart, so they pass through a small piece instead of a buffer for
      // the whole plane.
      std::array<std::uint8_t, 4096> samples;
      Bytes const piece(samples.data(), std::min(samples.size(), wanted - done));
      std::size_t const filled = isWhole ? decoder.decode(piece) : 0;
      // After the first failure decode isn't called again: the rest of this channel and the later
      // ones become zero.
      if (filled < piece.size()) isWhole = failAfter(filled, piece);
      for (std::uint8_t const sample : piece)
        pixels[numPlanes * done++ + channel] = sample;
    }
    isWhole = isWhole && decoder.endPlane(size.bytes - wanted);
  }
  // A damaged image gets 0 here instead of opaque.
  for (std::size_t i = 0; channels < numPlanes && i < count; ++i)
    pixels[numPlanes * i + channels] = isWhole ? opaque : 0;
  return isWhole;
}

}  // namespace tenv::libPSD
