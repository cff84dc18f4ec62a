/*
 * Fits the property templates shared by the drawing formats to this codec. `RlcProperty` supplies
 * them with ids, text numbers and levels, and is also the base through which a property tells its
 * id. The iterator at the end collects such properties for one directory entry.
 */
#pragma once

#include "core/property/FormatCodecStringProperty.h"
#include "formats/common/drawing/RasterEdits.h"
#include "formats/common/HeaderProperties.h"
#include "formats/RLC/RlcFormatCodec.h"

/// What clients know the codec's own properties by.
class RlcProperty {
 public:
  using Id = RlcFormatCodec::RlcPropertyId;
  static constexpr Id foregroundColor = RlcFormatCodec::ForegroundColorId;
  static constexpr Id rasterEdits = RlcFormatCodec::RasterEditsId;
  static constexpr Id firstEdit = RlcFormatCodec::RectangleEditId;
  // The highest id is 8, so this is 9. It must move when an id is added behind `ArcEditId`.
  static constexpr int Choice = RlcFormatCodec::ArcEditId + 1;  // the first without name
  static constexpr unsigned int correlationText = 12104, densityText = 12122;
  static constexpr auto colorPixel = Orvi::DataModelAttributes::PixelPalette;
  static constexpr auto editLevel = Orvi::FormatCodecPropertyInterface::OrdinaryLevel;
  // Names are two numbers apart, with a description after each: id 3 gives 12104 + 6 = 12110, id 8
  // gives 12120. Ids 1 and 2 need their own cases, because the table has their names in the
  // opposite order: the formula would give 12106 for the foreground colour, which is the name of
  // the image reference.
  static constexpr unsigned int nameText(Id id) {
    if (id == RlcFormatCodec::ImageReferenceId) return 12106;
    return id == foregroundColor ? 12108 : correlationText + 2 * id;
  }

  explicit RlcProperty(Id id) : id_(id) {}
  virtual ~RlcProperty() = default;
  virtual Id getRlcPropertyId() const { return id_; }

 private:
  Id id_;
};

using RlcLocal = CodecSupport::HeaderNames<RlcProperty>;
using RlcDensity = Drawing::Density<RlcProperty>;
using RlcForegroundColor = Drawing::ColorOfLines<RlcProperty>;
using RlcRasterEdits = Drawing::RasterEdits<RlcProperty>;
using RlcRasterEdit = Drawing::RasterEdit<RlcProperty>;
using RlcRectangleEdit = Drawing::RectangleEdit<RlcProperty>;
using RlcPolygonEdit = Drawing::PolygonEdit<RlcProperty>;
using RlcCircleEdit = Drawing::CircleEdit<RlcProperty>;
using RlcDonutEdit = Drawing::DonutEdit<RlcProperty>;
using RlcArcEdit = Drawing::ArcEdit<RlcProperty>;

// Where the raster lies, with the rotation and the corner worked out for its size.
class RlcCorrelation : public Drawing::Correlation {
 public:
  explicit RlcCorrelation(raster_header const& header);
  // For parameters that come without a raster header, so the caller must supply the size.
  RlcCorrelation(image_parms const& parameters, Orvi::Size size);

 private:
  void initializeFromIP(image_parms const& parameters, Orvi::Size size);
};

/// The name of a referenced file, as it is stored.
class RlcImageReference
    : public CodecSupport::CodecProperty<RlcImageReference,
                                         Orvi::FormatCodecStringProperty, RlcProperty> {
 public:
  explicit RlcImageReference(Orvi::StringBuffer const& name);
};

/// What one entry of a file's directory tells.
class RlcPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  /// Throws when the file can't be opened.
  RlcPropertySetIterator(Orvi::FileSpecifier const& container, int entryIndex,
                         bool withEdits);

 private:
  // `containerSize` matters only for image references. Entries that are neither a raster header
  // nor a reference add nothing.
  void appendImage(Drawing::Stream& stream, Drawing::DirectoryEntry const& entry,
                   Orvi::Size containerSize);
  // Takes a reference so that callers can pass a temporary, which lives only until the call ends.
  void append(Orvi::FormatCodecPropertyInterface const& property) {
    appendProperty(&property);
  }
};
