#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/codec/FormatCodecException.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/codec/RowIteratorInterface.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "tests/support/Thrown.h"

namespace testsupport {

/// A frame of numbers as its codec delivers it.
struct OpenGrid {
  OpenGrid(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& name,
           int index = 0)
      : file(codec.openImage(&name)),
        frame(file->getFrame(index)),
        properties(frame ? frame->newPropertySetIterator() : nullptr) {}

  /// Those of all rows before the first that is thrown as corrupt.
  template <typename Cell>
  std::vector<Cell> cells() const {
    std::vector<Cell> all;
    if (!frame) return all;
    std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
    Orvi::DataBuffer row(rows->rowBytes());
    rows->beginReadingRows();
    // The row after the last is corrupt too.
    while (typeThrownBy<Orvi::FormatCodecException>([&] { rows->getRow(&row); }) !=
           Orvi::FormatCodecException::CorruptFile) {
      auto const* const first = reinterpret_cast<Cell const*>(row.dataPtr());
      all.insert(all.end(), first, first + row.numBytes() / sizeof(Cell));
      rows->incrementRowPointer();
    }
    return all;
  }

  /// The properties of that class, in their order.
  template <typename Kind>
  std::vector<Kind*> all() const {
    std::vector<Kind*> found;
    for (properties->start(); !properties->endOfList(); properties->step())
      if (auto* const property = dynamic_cast<Kind*>(properties->openProperty()))
        found.push_back(property);
    return found;
  }
  template <typename Kind>
  Kind& first() const {
    return *all<Kind>().at(0);
  }

  std::unique_ptr<Orvi::ReadImageFileInterface> const file;
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame;
  std::unique_ptr<Orvi::FormatCodecPropertySetIterator> const properties;
};

/// West, south, width and height of a cell, and the number of their units.
inline std::vector<double> placeOf(Orvi::FormatCodecCorrelation const& place) {
  Orvi::Point3d corner;
  Orvi::Vector2d cell, scale;
  Orvi::FormatCodecCorrelation::Units units{};
  place.getInsertionPoint(corner);
  place.getResolution(cell);
  place.getScale(scale);
  place.getResolutionUnits(units);
  return {corner.x, corner.y, cell.x * scale.x, cell.y * scale.y,
          static_cast<double>(units)};
}

inline std::string systemOf(Orvi::FormatCodecCorrelation const& place) {
  Orvi::StringBuffer text;
  place.getCoordinateSystemDescription(text);
  return text.toUtf8();
}

}  // namespace testsupport
