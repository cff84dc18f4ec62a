/*
 * Shows OpenJPEG a code stream that is put together from pieces: the stored header, the tile's
 * ranges of the file and an end marker. The constructor opens that stream and reads its header,
 * after which `decode` can be called for an area. Meanwhile the library's callbacks move
 * position_, and `read` finds the piece that it lies in. A failed read is noted in isDamaged_ and
 * becomes Jp2Damage after decoding, so that no exception passes through the library.
 */
#include "formats/JPEG2000/Jp2TileDecoder.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <utility>

namespace {

void require(bool succeeded) {
  if (!succeeded) throw Jp2Damage();
}

constexpr std::uint8_t endMarker[] = {0xff, 0xd9};
/// Only markers go through it: longer reads reach their place directly.
constexpr std::size_t streamBufferBytes = 4096;

}  // namespace

void Jp2TileDecoder::keepFreedMemory() {
  // The GNU C library keeps twice as much as the largest block that was freed, up to 64
  // MB.
  constexpr std::size_t largestCounted = 32 << 20, head = 64 << 10;
  static std::atomic_flag isDone;
  if (isDone.test_and_set()) return;
  // Volatile, or the compiler could drop this pair of calls, whose result nobody uses. If there is
  // no memory, `free` accepts the null.
  void* volatile const block = std::malloc(largestCounted - head);
  std::free(block);
}

Jp2TileDecoder::Jp2TileDecoder(Jp2CodeStream const& codeStream, int tile, int reduction,
                               std::vector<int> const& components, int threads)
    : codeStream_(codeStream),
      tile_(tile),
      reduction_(reduction),
      threads_(threads),
      components_(components.begin(), components.end()),
      stored_(codeStream.tile(tile)),
      codec_(opj_create_decompress(OPJ_CODEC_J2K)) {
  openStream();
  opj_dparameters_t parameters;
  opj_set_default_decoder_parameters(&parameters);
  parameters.cp_reduce = reduction;
  require(codec_ && opj_setup_decoder(codec_.get(), &parameters));
  OpenJpeg::useThreads(codec_, threads);
  opj_image_t* image = nullptr;
  bool const hasHeader = opj_read_header(stream_.get(), codec_.get(), &image);
  // Owned before the check, so that an image is freed even if reading the header failed.
  image_.reset(image);
  require(hasHeader && image_);
  if (components_.size() < image_->numcomps)
    require(opj_set_decoded_components(codec_.get(), components_.size(),
                                       components_.data(), OPJ_FALSE));
}

void Jp2TileDecoder::openStream() {
  stream_.reset(opj_stream_create(streamBufferBytes, OPJ_TRUE));
  require(stream_ != nullptr);
  // Has to be the sum of the pieces that `read` goes through.
  std::int64_t length = std::ssize(stored_.header) + std::ssize(endMarker);
  for (Jp2Range const& part : stored_.data) length += part.size();
  // The callbacks get this object's address, so it must stay where it is.
  opj_stream_set_user_data(stream_.get(), this, nullptr);
  opj_stream_set_user_data_length(stream_.get(), length);
  opj_stream_set_read_function(stream_.get(),
                               [](void* bytes, OPJ_SIZE_T count, void* self) {
                                 return static_cast<Jp2TileDecoder*>(self)->read(
                                     {static_cast<std::uint8_t*>(bytes), count});
                               });
  opj_stream_set_skip_function(stream_.get(), [](OPJ_OFF_T count, void* self) {
    static_cast<Jp2TileDecoder*>(self)->position_ += count;
    return count;
  });
  opj_stream_set_seek_function(stream_.get(), [](OPJ_OFF_T position, void* self) {
    static_cast<Jp2TileDecoder*>(self)->position_ = position;
    return OPJ_BOOL{OPJ_TRUE};
  });
}

/// Reads up to the end of one piece; OpenJPEG asks again for the rest.
OPJ_SIZE_T Jp2TileDecoder::read(std::span<std::uint8_t> bytes) {
  std::int64_t offset = position_;
  // Takes off the lengths of the pieces before. With a header of 100 bytes and position 350,
  // offset 250 is left in a first part of 1000 bytes, and at most 750 are read. A negative
  // position fits no piece and ends in a failure.
  auto const reaches = [&](std::int64_t pieceBytes) {
    if (offset < 0 || offset >= pieceBytes) {
      offset -= pieceBytes;
      return false;
    }
    bytes = bytes.first(std::min<std::size_t>(bytes.size(), pieceBytes - offset));
    position_ += std::ssize(bytes);
    return true;
  };
  auto const copy = [&](std::uint8_t const* piece) {
    std::copy_n(piece + offset, bytes.size(), bytes.begin());
    return bytes.size();
  };
  if (reaches(std::ssize(stored_.header))) return copy(stored_.header.data());
  for (Jp2Range const& part : stored_.data)
    if (reaches(part.size())) {
      // The file can be shorter by now. OpenJPEG would add a failure to the tile's
      // length.
      if (!codeStream_.source().readAt(part.start + offset, bytes)) {
        isDamaged_ = true;
        // The library goes on with zeros until `decode` can throw.
        std::ranges::fill(bytes, 0);
      }
      return bytes.size();
    }
  return reaches(std::ssize(endMarker)) ? copy(endMarker) : OpenJpeg::streamFailure;
}

std::vector<Jp2TileDecoder::Plane> Jp2TileDecoder::decode(Jp2Rect const& area) {
  // OpenJPEG would keep the last samples until it has the new ones.
  for (opj_image_comp_t& last : std::span(image_->comps, image_->numcomps))
    opj_image_data_free(std::exchange(last.data, nullptr));
  require(opj_set_decode_area(codec_.get(), image_.get(), area.left, area.top, area.right,
                              area.bottom) &&
          opj_decode(codec_.get(), stream_.get(), image_.get()) && !isDamaged_ &&
          image_->numcomps == components_.size());

  // Indexed by the component's number in the image: with components 0 and 2 decoded, plane 1 stays
  // without samples.
  std::vector<Plane> planes(codeStream_.components().size());
  for (std::size_t i = 0; i < components_.size(); ++i) {
    opj_image_comp_t const& decoded = image_->comps[i];
    // 1000 columns from 0 on, at a dx of 2 and a reduction of 1, make 250. Samples of another size
    // wouldn't match the area that the plane states.
    Jp2Rect const part = area.sampled(decoded.dx, decoded.dy).reduced(reduction_);
    require(decoded.data && decoded.w == part.width() && decoded.h == part.height());
    planes[components_[i]] = {part, decoded.data};
  }
  return planes;
}
