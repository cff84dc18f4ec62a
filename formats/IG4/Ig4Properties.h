/*
 * Fits the shared drawing properties to IG4. Ig4Property is the class their templates are
 * instantiated with: its constants supply identifiers, text numbers and the pixel type, and an
 * object of it carries one property's identifier. The iterator fills its list with these
 * properties from a file's directory.
 */
#pragma once

#include "formats/common/drawing/RasterEdits.h"
#include "formats/common/HeaderProperties.h"
#include "formats/IG4/Ig4FormatCodec.h"

/// What clients know the codec's own properties by.
class Ig4Property {
 public:
  using Id = Ig4FormatCodec::Ig4PropertyId;
  static constexpr Id foregroundColor = Ig4FormatCodec::ForegroundColorId;
  static constexpr Id rasterEdits = Ig4FormatCodec::RasterEditsId;
  static constexpr Id firstEdit = Ig4FormatCodec::RectangleEditId;
  // With ArcEditId at 7 this is 8; an identifier added behind ArcEditId has to move it along.
  static constexpr int Choice = Ig4FormatCodec::ArcEditId + 1;  // the first without name
  static constexpr unsigned int correlationText = 6104, densityText = 6120;
  static constexpr auto colorPixel = Orvi::DataModelAttributes::PixelBitonal;
  static constexpr auto editLevel = Orvi::FormatCodecPropertyInterface::NoLevel;
  // Texts lie two numbers apart: identifier 1 gives 6106 and identifier 7 gives 6118, the last
  // before densityText at 6120.
  static constexpr unsigned int nameText(Id id) { return correlationText + 2 * id; }

  explicit Ig4Property(Id id) : id_(id) {}
  virtual ~Ig4Property() = default;
  virtual Id getIg4PropertyId() const { return id_; }

 private:
  Id id_;
};

using Ig4Local = CodecSupport::HeaderNames<Ig4Property>;
using Ig4Density = Drawing::Density<Ig4Property>;
using Ig4ForegroundColor = Drawing::ColorOfLines<Ig4Property>;
using Ig4RasterEdits = Drawing::RasterEdits<Ig4Property>;
using Ig4RasterEdit = Drawing::RasterEdit<Ig4Property>;
using Ig4RectangleEdit = Drawing::RectangleEdit<Ig4Property>;
using Ig4PolygonEdit = Drawing::PolygonEdit<Ig4Property>;
using Ig4CircleEdit = Drawing::CircleEdit<Ig4Property>;
using Ig4DonutEdit = Drawing::DonutEdit<Ig4Property>;
using Ig4ArcEdit = Drawing::ArcEdit<Ig4Property>;

/// Never turned, whatever the header says.
class Ig4Correlation : public Drawing::Correlation {
 public:
  explicit Ig4Correlation(raster_header const& header)
      : Correlation(Ig4Property::correlationText, header.parameters) {}
};

/// What all entries of a file's directory tell.
class Ig4PropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  /// Throws when the file can't be opened.
  explicit Ig4PropertySetIterator(Orvi::FileSpecifier const& file);

 private:
  // Raster headers and raster edits yield properties; entries of other types are passed over.
  void appendEntry(Drawing::Stream& stream, Drawing::DirectoryEntry const& entry);
  // Takes a reference so that callers can pass a temporary, whose address they couldn't take
  // themselves.
  void append(Orvi::FormatCodecPropertyInterface const& property) {
    appendProperty(&property);
  }
};
