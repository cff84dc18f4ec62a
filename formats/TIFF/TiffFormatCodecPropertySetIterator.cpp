/*
 * Turns one TIFF directory into the list of properties that the framework sees.
 * createTiffIterator() gets the layout, and a Builder then goes through the tags in a fixed order
 * and appends one property after another. For reading it lists what the directory gives; for
 * writing it also adds properties that are missing, with starting values, and chooses between
 * strips and tiles. The current directory of the handle must be the one that the layout was read
 * from, as both are used side by side.
 */
#include "formats/TIFF/TiffFormatCodecPropertySetIterator.h"

#include <tiffio.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "core/model/RgbColor.h"
#include "core/property/FormatCodecColorProperty.h"
#include "formats/common/CodecSupport.h"
#include "formats/TIFF/TiffEntry.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffLayout.h"
#include "formats/TIFF/TiffPrivateTag.h"
#include "formats/TIFF/TiffProperties.h"

namespace {

/// Sets a whole number of that type, its fraction cut off. False when it doesn't fit.
template <typename Integer>
bool setWhole(TiffVoidDataProperty& property, TiffVoidDataProperty::DataType type,
              double number) {
  using Limits = std::numeric_limits<Integer>;
  double const whole = std::trunc(number);
  // For short, -32768.7 has become -32768 and fits, while 32768 is refused. NaN fails the
  // comparisons.
  return whole >= Limits::min() && whole <= Limits::max() && property.setDataType(type) &&
         property.setValue(static_cast<Integer>(whole));
}

bool setFloat(TiffVoidDataProperty& property, double number) {
  // Rounded first: files write the lowest float with a few digits only.
  auto const value = static_cast<float>(number);
  // A finite number that turned infinite, such as 1e39, is too large for a float. Infinity and NaN
  // that the file itself gives are let through.
  return (std::isfinite(value) || !std::isfinite(number)) &&
         property.setDataType(TiffVoidDataProperty::FloatType) &&
         property.setValue(value);
}

/// The 16-bit values of a tag that libtiff skips in the current directory; none when
/// there aren't `count`.
std::vector<std::uint16_t> skippedValues(tiff* file, std::uint16_t tag,
                                         std::size_t count) {
  auto const entries = TiffEntry::readAll(file, TIFFCurrentDirOffset(file));
  auto const entry = std::ranges::find(entries, tag, &TiffEntry::tag);
  if (entry == entries.end() || entry->type != TIFF_SHORT || entry->count != count)
    return {};
  std::vector<std::uint16_t> values(count);
  std::span const bytes(reinterpret_cast<std::uint8_t*>(values.data()), 2 * count);
  // Two 16-bit values fit into the 4 bytes that an entry has for its value; from three on, these
  // hold an offset instead.
  if (TiffHandle::readAt(file, count > 2 ? entry->offset : entry->offsetPlace, bytes) !=
      std::ssize(bytes))
    return {};
  if (TIFFIsByteSwapped(file))
    TIFFSwabArrayOfShort(values.data(), static_cast<tmsize_t>(count));
  return values;
}

/// Goes through the directory once and appends what it finds.
class Builder {
 public:
  Builder(tiff* file, TiffLayout const& layout, bool forWriting,
          TiffFormatCodecPropertySetIterator& list)
      : file_(file), layout_(layout), forWriting_(forWriting), list_(list) {
    // Gray counts one sample even when others lie beside it; three colour samples of 8 bits give
    // 24, four give 32.
    bitsPerPixel_ = layout.isGray() ? layout.bitsPerSample
                                    : layout.bitsPerSample * layout.colorSamples();
  }

  // The order of the calls is the order in the list. One-bit gray gets a fill order, deeper gray a
  // response curve.
  void appendAll(bool lzwAllowed) {
    appendDensity();
    appendTransparency();
    appendColors();
    appendCompression(lzwAllowed);
    appendOrganization();
    if (isBilevel()) appendFillOrder();
    appendTexts();
    if (layout_.isGray() && !isBilevel()) appendResponseCurve();
    appendSampleRange();
    appendSampleFormat();
    appendNoData();
    if (!forWriting_) appendPage();
    appendAssociation();
  }

 private:
  void append(Orvi::FormatCodecPropertyInterface const& property) {
    list_.appendProperty(&property);
  }

  /// The tag's value or, when it is missing and has no default, `missing`.
  template <typename Value>
  Value tagOr(Value missing, std::uint32_t tag) const {
    // libtiff writes through the pointer without knowing its type, so Value must be the type it
    // uses for that tag: 16 bits for the resolution unit, 32 for the subfile type, float for a
    // position.
    TIFFGetFieldDefaulted(file_, tag, &missing);
    return missing;
  }

  bool isBilevel() const { return layout_.isGray() && layout_.bitsPerSample == 1; }

  void appendDensity() {
    TiffDensity density(1, 1, TiffDensity::PerInch);
    int const unit = tagOr<std::uint16_t>(RESUNIT_INCH, TIFFTAG_RESOLUTIONUNIT);
    density.setUnits(unit == RESUNIT_NONE         ? TiffDensity::AspectRatio
                     : unit == RESUNIT_CENTIMETER ? TiffDensity::PerCentimetre
                                                  : TiffDensity::PerInch);
    float x = 0, y = 0;
    TIFFGetField(file_, TIFFTAG_XRESOLUTION, &x);
    TIFFGetField(file_, TIFFTAG_YRESOLUTION, &y);
    // libtiff gives 0 for the one that is missing when the file has the other.
    bool const isSet = x > 0 && y > 0;
    if (isSet) density.setValues(x, y);
    if (isSet || forWriting_) append(density);
  }

  void appendTransparency() {
    if (bitsPerPixel_ < 24) return;
    // At 24 bits, alpha counts only when it isn't associated; at greater depths either kind does.
    bool const hasAlpha = layout_.alphaSample() >= 0 &&
                          !(bitsPerPixel_ == 24 && layout_.isAlphaAssociated());
    if (forWriting_ || hasAlpha) append(TiffTransparency());
  }

  void appendColors() {
    // Elevations have no such tag and are read as they are: a copy must say so.
    bool const isBlackZero = layout_.photometric == TiffLayout::BlackIsZero ||
                             (!layout_.hasPhotometric && layout_.bitsPerSample > 8);
    using Interpretation = TiffPhotometricInterpretation;
    // Without a photometric tag, 16-bit gray is MinIsBlack and 8-bit gray MinIsWhite.
    if (layout_.isGray())
      append(Interpretation(isBlackZero ? Interpretation::MinIsBlack
                                        : Interpretation::MinIsWhite));
    auto const& palette = layout_.palette;
    // A one-bit palette is passed on as two colours, entry 0 as background and entry 1 as
    // foreground. Both are read below, so there must be six bytes.
    if (layout_.photometric != TiffLayout::Palette || layout_.bitsPerSample != 1 ||
        palette.size() < 6)
      return;
    using Color = Orvi::FormatCodecColorProperty;
    auto const appendColor = [this](Color::ColorType type, std::uint8_t const* rgb) {
      Orvi::ImagePixel pixel(Orvi::DataModelAttributes::PixelRgb);
      pixel.set(Orvi::RgbColor(rgb[0], rgb[1], rgb[2]));
      Color color(type);
      color.setColor(pixel, type);
      append(color);
    };
    appendColor(Color::BackgroundColor, palette.data());
    appendColor(Color::ForegroundColor, palette.data() + 3);
  }

  void appendCompression(bool lzwAllowed) {
    append(TiffCompression(bitsPerPixel_, layout_.photometric,
                           static_cast<std::uint16_t>(layout_.samplesPerPixel),
                           TiffCompressionType::fromTag(layout_.compression), forWriting_,
                           lzwAllowed));
  }

  void appendOrganization() {
    using Organization = TiffDataOrganization;
    bool const hasStrips =
        layout_.rowsPerStrip > 0 && layout_.rowsPerStrip < layout_.rows;
    // For writing, an undivided frame starts out as tiles from 256 rows and 256 bytes a row on;
    // chooseOrganization() may still change that.
    Organization organization(layout_.isTiled ? Organization::Tiles
                              : hasStrips     ? Organization::Strips
                              : forWriting_ && layout_.rows >= 256 && rowBytes() >= 256
                                  ? Organization::Tiles
                                  : Organization::SingleStrip,
                              16);
    if (forWriting_) {
      chooseOrganization(organization);
    } else if (layout_.isTiled) {
      organization.setTileDimensions(static_cast<int>(layout_.tileWidth),
                                     static_cast<int>(layout_.tileLength));
    } else if (hasStrips) {
      organization.setRowsPerStrip(static_cast<int>(layout_.rowsPerStrip));
    }
    append(organization);
  }

  // Rounds down, so a very narrow row can give 0: 7 columns of one bit are 0 bytes. Whoever
  // divides by it must test for that.
  std::int64_t rowBytes() const { return layout_.columns * bitsPerPixel_ / 8; }

  /// What suits a frame to be written, and what it can have.
  void chooseOrganization(TiffDataOrganization& organization) const {
    using Organization = TiffDataOrganization;
    Organization::Organization chosen = organization.getOrganization();
    bool const isDrawing = isBilevel() && layout_.compression >= COMPRESSION_CCITTFAX3 &&
                           layout_.compression <= COMPRESSION_LZW;
    constexpr std::int64_t largestStrip = 10 << 20;
    // Compares one row with its share of the limit: for 1000 rows that is 10485 bytes, so a row of
    // 12000 asks for strips. The row is rounded up here, and there must be at least one.
    if (!isDrawing &&
        (layout_.columns * bitsPerPixel_ + 7) / 8 > largestStrip / layout_.rows) {
      chosen = Organization::Strips;
      organization.setOrganizationAllowance(Organization::SingleStrip, false);
    }

    std::int64_t rows = 1;
    // Aims at strips of 8192 bytes, or of 102400 when a single row is longer than 8192: rows of
    // 1000 bytes give 8, rows of 20000 give 5.
    if (rowBytes() > 0) rows = (rowBytes() > 8192 ? 102400 : 8192) / rowBytes();
    // A row beyond 102400 bytes gave 0. An image that wouldn't fill three such strips gets one row
    // a strip too: 20 rows by 8 are only 2.
    if (rows == 0 || layout_.rows / rows < 3) rows = 1;

    // Tiles are ruled out for these depths, so a choice of tiles made earlier has to move to
    // strips, or it would contradict the allowance.
    if (bitsPerPixel_ == 16 || (bitsPerPixel_ == 32 && layout_.samplesPerPixel == 1) ||
        (layout_.bitsPerSample >= 2 && layout_.bitsPerSample <= 7)) {
      organization.setOrganizationAllowance(Organization::Tiles, false);
      if (chosen == Organization::Tiles) chosen = Organization::Strips;
    } else if (layout_.compression == COMPRESSION_JPEG) {
      if (layout_.rows < 256)
        organization.setOrganizationAllowance(Organization::Strips, false);
      // JPEG codes blocks of 8 rows, so the strip is rounded up to whole ones: 1 becomes 8, 12
      // becomes 16.
      rows = (rows + 7) / 8 * 8;
      chosen = Organization::SingleStrip;
    }
    organization.setOrganization(chosen);
    organization.setDefaultRowsPerStrip(static_cast<int>(rows));
    organization.setRowsPerStrip(static_cast<int>(rows));

    // The side shrinks as pixels grow: 512 at 1 bit makes tiles of 32768 bytes, 256 at 8 bits
    // 65536, 128 at 24 bits 49152. Other depths get 0.
    int const tile = bitsPerPixel_ == 1                           ? 512
                     : bitsPerPixel_ == 4 || bitsPerPixel_ == 8   ? 256
                     : bitsPerPixel_ == 24 || bitsPerPixel_ == 32 ? 128
                                                                  : 0;
    organization.setDefaultTileDimensions(tile, tile);
    organization.setTileDimensions(tile, tile);
  }

  void appendFillOrder() {
    append(TiffFillOrder(tagOr<std::uint16_t>(FILLORDER_MSB2LSB, TIFFTAG_FILLORDER) ==
                                 FILLORDER_LSB2MSB
                             ? TiffFillOrder::LowestBitFirst
                             : TiffFillOrder::HighestBitFirst));
  }

  std::optional<Orvi::AsciiStringBuffer> textOf(std::uint32_t tag) const {
    char const* text = nullptr;
    if (!TIFFGetField(file_, tag, &text) || !text) return std::nullopt;
    return Orvi::AsciiStringBuffer(text);
  }

  void appendTexts() {
    struct Text {
      std::uint32_t tag;
      TiffFormatCodec::TiffId id;
    };
    for (auto const& [tag, id] :
         {Text{TIFFTAG_ARTIST, TiffFormatCodec::ArtistId},
          {TIFFTAG_COPYRIGHT, TiffFormatCodec::CopyrightId},
          {TIFFTAG_HOSTCOMPUTER, TiffFormatCodec::HostComputerId},
          {TIFFTAG_IMAGEDESCRIPTION, TiffFormatCodec::ImageDescriptionId},
          {TIFFTAG_MAKE, TiffFormatCodec::MakeId},
          {TIFFTAG_MODEL, TiffFormatCodec::ModelId},
          {TIFFTAG_SOFTWARE, TiffFormatCodec::SoftwareId},
          {TIFFTAG_DATETIME, TiffFormatCodec::DateTimeId}}) {
      auto const text = textOf(tag);
      // A writer gets all eight, the missing ones with null for their text.
      if (text || forWriting_) append(TiffText(id, text ? &*text : nullptr));
    }
  }

  void appendResponseCurve() {
    TiffGrayResponseCurve curve;
    // A writer gets the curve as constructed, whatever the depth; the one in the directory isn't
    // carried over.
    if (forWriting_) return append(curve);
    if (layout_.bitsPerSample > 16) return;
    auto const unit = skippedValues(file_, TIFFTAG_GRAYRESPONSEUNIT, 1);
    // The curve needs a level for each gray value, 256 at 8 bits. The limit of 16 bits above keeps
    // this at 65536 at most.
    auto const levels = skippedValues(file_, TIFFTAG_GRAYRESPONSECURVE,
                                      std::size_t{1} << layout_.bitsPerSample);
    constexpr int divisors[] = {0, 10, 100, 1000, 10000, 100000};  // by unit
    // Without the tag the unit is hundredths, number 2, so the divisor is 100. Numbers outside 1
    // to 5 give no curve.
    std::size_t const index = unit.empty() ? GRAYRESPONSEUNIT_100S : unit[0];
    if (levels.empty() || index < 1 || index >= std::size(divisors)) return;
    curve.setResponseLevels(static_cast<int>(levels.size()), levels.data(),
                            divisors[index]);
    append(curve);
  }

  void appendSampleRange() {
    std::uint16_t minimum, maximum;
    if (!TIFFGetField(file_, TIFFTAG_MINSAMPLEVALUE, &minimum) ||
        !TIFFGetField(file_, TIFFTAG_MAXSAMPLEVALUE, &maximum))
      return;
    TiffSampleRange range;
    range.setRange(minimum, maximum);
    append(range);
  }

  void appendSampleFormat() {
    using Format = TiffSampleFormatProperty;
    switch (layout_.sampleFormat) {
      case TiffLayout::Unsigned:
        return append(Format(Format::UnsignedInteger));
      case TiffLayout::Signed:
        return append(Format(Format::SignedInteger));
      case TiffLayout::Float:
        return append(Format(Format::FloatingPoint));
    }
  }

  void appendNoData() {
    TiffVoidDataProperty property;
    if (readNoData(property) || forWriting_) append(property);
  }

  bool readNoData(TiffVoidDataProperty& property) const {
    auto const number = TiffVoidDataProperty::valueIn(file_);
    if (!number) return false;
    // Unsigned samples get no such value, and signed ones only at 16 or 32 bits, where the number
    // must fit the type.
    if (layout_.sampleFormat == TiffLayout::Float) return setFloat(property, *number);
    if (layout_.sampleFormat != TiffLayout::Signed) return false;
    if (layout_.bitsPerSample == 16)
      return setWhole<short>(property, TiffVoidDataProperty::ShortType, *number);
    return layout_.bitsPerSample == 32 &&
           setWhole<int>(property, TiffVoidDataProperty::IntType, *number);
  }

  void appendPage() {
    auto const document = textOf(TIFFTAG_DOCUMENTNAME), page = textOf(TIFFTAG_PAGENAME);
    std::uint16_t number = 0, count = 0;
    if (!TIFFGetField(file_, TIFFTAG_PAGENUMBER, &number, &count) && !document && !page)
      return;
    double const x = tagOr(0.0F, TIFFTAG_XPOSITION), y = tagOr(0.0F, TIFFTAG_YPOSITION);
    append(TiffPageInformation(document ? &*document : nullptr, page ? &*page : nullptr,
                               number, count, &x, &y));
  }

  void appendAssociation() {
    auto const kind = tagOr<std::uint32_t>(0, TIFFTAG_SUBFILETYPE);
    // The bits are 1 for reduced, 2 for page and 4 for mask. When reading, 4 gives
    // TransparencyMask, 6 gives Page, and 5 gives ReducedResolution, as that is tested first.
    bool const isMask = (kind & FILETYPE_MASK) != 0 && (kind & FILETYPE_PAGE) == 0;
    append(TiffAssociation((kind & FILETYPE_REDUCEDIMAGE) != 0
                               ? TiffAssociation::ReducedResolution
                           : forWriting_ ? TiffAssociation::NoAssociation
                           : isMask      ? TiffAssociation::TransparencyMask
                                         : TiffAssociation::Page));
  }

  tiff* file_;
  // Only referred to: the layout and the list must outlive the builder.
  TiffLayout const& layout_;
  bool forWriting_;
  TiffFormatCodecPropertySetIterator& list_;
  int bitsPerPixel_;
};

}  // namespace

TiffFormatCodecPropertySetIterator* createTiffIterator(tiff* file, bool lzwAllowed,
                                                       bool forWriting) {
  if (auto const layout = readTiffLayout(file))
    return createTiffIterator(file, *layout, lzwAllowed, forWriting);
  // A directory without a layout gives an empty list, not null.
  return new TiffFormatCodecPropertySetIterator;
}

TiffFormatCodecPropertySetIterator* createTiffIterator(tiff* file,
                                                       TiffLayout const& layout,
                                                       bool lzwAllowed, bool forWriting) {
  // Held here while the builder works, so an exception frees it; the caller then owns what
  // release() gives.
  auto list = std::make_unique<TiffFormatCodecPropertySetIterator>();
  Builder(file, layout, forWriting, *list).appendAll(lzwAllowed);
  return list.release();
}
