/*
 * Writes a JP2 file: boxes that describe the image and, if given, its place on a map, then a box
 * with the code stream, which OpenJPEG encodes. WriteReadLine spreads each incoming row over
 * buffers for one row of tiles; when their last row is in, the tiles are encoded from left to
 * right and the buffers are used again. Rows therefore have to come from top to bottom. The length
 * of the last box is known at the end, so the output must allow seeking back to its head.
 */
#include "formats/JPEG2000/CJp2Compressor.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <string_view>

#include "formats/common/CodecSupport.h"
#include "formats/JPEG2000/Jp2Boxes.h"
#include "formats/JPEG2000/OpenJpegHandles.h"

using CodecSupport::storeBig;
using OpenJpeg::require;
using Bytes = std::vector<std::uint8_t>;

namespace {

constexpr int tileSide = 1024;
constexpr int mostResolutions = 6;
constexpr int boxHeadBytes = 8;

// The length at the front is big-endian and counts the head too: 14 bytes of contents give 22. The
// type must have four characters, which fill the head's second half.
Bytes boxOf(std::string_view type,
            std::initializer_list<std::span<std::uint8_t const>> contents) {
  Bytes box(boxHeadBytes);
  std::ranges::copy(type, &box[4]);
  for (auto const part : contents) box.insert(box.end(), part.begin(), part.end());
  storeBig<std::uint32_t>(box.data(), box.size());
  return box;
}

// The brand stands twice: as the main one, and after the version as the one entry in the list of
// compatible brands.
Bytes fileTypeBox() {
  constexpr std::uint8_t brand[] = {'j', 'p', '2', ' '}, version[4] = {};
  return boxOf("ftyp", {brand, version, brand});
}

Bytes headerBox(Jp2Parameters const& parameters) {
  std::uint8_t image[14] = {};
  storeBig<std::uint32_t>(image, parameters.size.height);
  storeBig<std::uint32_t>(image + 4, parameters.size.width);
  storeBig<std::uint16_t>(image + 8, parameters.bands);
  image[10] = 7;                 // 8 bits without a sign
  image[11] = 7;                 // coded with wavelets
  std::uint8_t colour[7] = {1};  // by its number
  storeBig<std::uint32_t>(colour + 3,
                          parameters.bands == 1 ? Jp2Boxes::Grey : Jp2Boxes::Srgb);
  // The inner boxes are temporaries, which live until the outer box has copied them at the end of
  // this expression.
  return boxOf("jp2h", {boxOf("ihdr", {image}), boxOf("colr", {colour})});
}

/// Without samples: those come tile by tile.
OpenJpeg::Image newImage(Jp2Parameters const& parameters) {
  opj_image_cmptparm_t band{};
  band.dx = band.dy = 1;
  band.w = parameters.size.width;
  band.h = parameters.size.height;
  band.prec = 8;
  std::vector bands(parameters.bands, band);
  OpenJpeg::Image image(opj_image_tile_create(
      bands.size(), bands.data(), bands.size() == 1 ? OPJ_CLRSPC_GRAY : OPJ_CLRSPC_SRGB));
  require(image != nullptr);
  // The extent of the image is separate from the size of its bands. Left at 0, it would give the
  // encoder no area to divide into tiles.
  image->x1 = band.w;
  image->y1 = band.h;
  return image;
}

OpenJpeg::Codec newEncoder(Jp2Parameters const& parameters, opj_image_t& image,
                           int threads) {
  opj_cparameters_t coding;
  opj_set_default_encoder_parameters(&coding);
  coding.tile_size_on = OPJ_TRUE;
  // An image of 3000 x 20 pixels gets tiles of 1024 x 20. The shorter side then limits the
  // resolutions to bit_width(20) = 5 instead of 6.
  coding.cp_tdx = std::min(tileSide, parameters.size.width);
  coding.cp_tdy = std::min(tileSide, parameters.size.height);
  // The smallest has at least one pixel.
  coding.numresolution = std::min<int>(
      mostResolutions, std::bit_width<unsigned>(std::min(coding.cp_tdx, coding.cp_tdy)));
  // The colour transform works on three bands, so gray goes without it.
  coding.tcp_mct = parameters.bands == 3;
  coding.tcp_numlayers = 1;
  coding.cp_disto_alloc = 1;
  coding.irreversible = parameters.ratio > 1;
  // A rate of 0 drops nothing, which together with the reversible wavelet makes the file lossless.
  // A ratio of 10 asks for a tenth of the pixels' bytes.
  coding.tcp_rates[0] = coding.irreversible ? parameters.ratio : 0;
  // A bare code stream, since the boxes around it are written here.
  OpenJpeg::Codec codec(opj_create_compress(OPJ_CODEC_J2K));
  require(codec && opj_setup_encoder(codec.get(), &coding, &image));
  OpenJpeg::useThreads(codec, threads);
  return codec;
}

OpenJpeg::Stream newStream(FormatStreamIo& output) {
  OpenJpeg::Stream stream(opj_stream_default_create(OPJ_FALSE));
  require(stream != nullptr);
  // Without a function to free it, the output stays the caller's. No seek function is set either,
  // so the code stream is written strictly forwards.
  opj_stream_set_user_data(stream.get(), &output, nullptr);
  opj_stream_set_write_function(
      stream.get(), [](void* bytes, OPJ_SIZE_T count, void* file) {
        return static_cast<FormatStreamIo*>(file)->write(
                   static_cast<int>(count), static_cast<std::uint8_t*>(bytes))
                   ? count
                   : OpenJpeg::streamFailure;
      });
  return stream;
}

void write(FormatStreamIo& output, std::span<std::uint8_t const> bytes) {
  require(output.write(static_cast<int>(bytes.size()), bytes.data()));
}

}  // namespace

CJp2Compressor::CJp2Compressor(FormatStreamIo& output, Orvi::RowIteratorInterface& rows,
                               Jp2Parameters const& parameters)
    : output_(output),
      rows_(rows),
      parameters_(parameters),
      tiles_((parameters.size.width + tileSide - 1) / tileSide) {
  // Tiles in the first row are the highest, so these buffers fit all later rows too. A width of
  // 2500 gives (2500 + 1023) / 1024 = 3 tiles, of 1024, 1024 and 452 pixels.
  for (std::size_t i = 0; i < tiles_.size(); ++i)
    tiles_[i].setSize(tileSize(i, 0).width * tileSize(i, 0).height * parameters.bands);
}

bool CJp2Compressor::Compress() {
  writeBoxes();
  std::int64_t const start = output_.size();
  // A length of 0 says that the box ends with the file. It stays for one beyond 4 GB.
  std::uint8_t head[boxHeadBytes] = {0, 0, 0, 0, 'j', 'p', '2', 'c'};
  write(output_, head);
  if (!writeCodeStream()) return false;
  // The start was taken before the head was written, so the length includes its 8 bytes, as the
  // format wants.
  std::int64_t const length = output_.size() - start;
  if (length <= std::numeric_limits<std::uint32_t>::max()) {
    storeBig<std::uint32_t>(head, length);
    // Afterwards the output stands behind the head of this box, not at its own end.
    require(CodecSupport::seekTo(output_, start));
    write(output_, head);
  }
  return true;
}

void CJp2Compressor::writeBoxes() {
  write(output_, Jp2Boxes::signature);
  write(output_, fileTypeBox());
  write(output_, headerBox(parameters_));
  if (!parameters_.place) return;
  Bytes const geoTiff = parameters_.place->toGeoTiff(parameters_.size);
  // An empty GeoTIFF counts as a failure, so the file isn't written without the place that was
  // asked for.
  require(!geoTiff.empty());
  write(output_, boxOf("uuid", {Jp2Boxes::geoTiffUuid, geoTiff}));
}

bool CJp2Compressor::writeCodeStream() {
  OpenJpeg::Image const image = newImage(parameters_);
  OpenJpeg::Stream const stream = newStream(output_);
  // The first tile is as large as any, so its bytes decide how many threads are worthwhile.
  auto const [width, height] = tileSize(0, 0);
  int const threads =
      Jp2Cores(OpenJpeg::worthwhileThreads(width * height * parameters_.bands)).number();
  OpenJpeg::Codec const codec = newEncoder(parameters_, *image, threads);
  require(opj_start_compress(codec.get(), image.get(), stream.get()));
  int tilesWritten = 0;
  auto const takeRow = [&](std::span<std::uint8_t> pixels, int row) {
    WriteReadLine(row, pixels);
    // Goes on until the last row of these tiles. With a height of 2500, row 2499 gives 451 + 1 =
    // 452, the height of the last tiles, so they are encoded too.
    if (row % tileSide + 1 < tileSize(0, row).height) return true;
    // The host can have forked while it made the rows.
    require(!codec.get_deleter().hasLostThreads());
    // Lives while this row of tiles is encoded, not while the host makes the next rows.
    Jp2Cores const cores(threads);
    for (std::size_t i = 0; i < tiles_.size(); ++i) {
      auto const [width, height] = tileSize(i, row);
      // Tiles are numbered row by row. The byte count is that of the tile itself, which at the
      // right and bottom edges can be less than its buffer holds.
      require(opj_write_tile(codec.get(), tilesWritten++, tiles_[i].dataPtr(),
                             width * height * parameters_.bands, stream.get()));
    }
    return true;
  };
  if (!CodecSupport::forEachRow(rows_, takeRow)) return false;
  require(opj_end_compress(codec.get(), stream.get()));
  return true;
}

void CJp2Compressor::WriteReadLine(int row, std::span<std::uint8_t const> pixels) {
  for (std::size_t i = 0; i < tiles_.size(); ++i) {
    auto const [width, height] = tileSize(i, row);
    // Rows are packed at the tile's own width, without a gap up to 1024.
    std::uint8_t* const first = tiles_[i].dataPtr() + row % tileSide * width;
    if (parameters_.bands == 1) {
      std::copy_n(&pixels[i * tileSide], width, first);
      continue;
    }
    std::uint8_t const* const from = &pixels[4 * i * tileSide];
    // The planes lie width * height apart for this tile, not for the largest one, so those of a
    // low last tile move closer together, as the encoder reads them.
    std::uint8_t* const green = first + width * height;
    std::uint8_t* const blue = green + width * height;
    for (int x = 0; x < width; ++x) {
      first[x] = from[4 * x];
      green[x] = from[4 * x + 1];
      blue[x] = from[4 * x + 2];
    }
  }
}

// The division rounds down to the first row of the tile: row 2499 gives 2048, which leaves 452 of
// 2500 rows.
Orvi::Size CJp2Compressor::tileSize(std::size_t across, int row) const {
  return {
      std::min(tileSide, parameters_.size.width - static_cast<int>(across) * tileSide),
      std::min(tileSide, parameters_.size.height - row / tileSide * tileSide)};
}
