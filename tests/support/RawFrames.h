/*
 * Opens a frame from a path, reads regions of it, and reports its properties and place as values
 * to compare. The whole image is read as the region from 0, 0 to the last row and column, and
 * expectRegionsOfTheWhole() checks random regions against it. TableFinder supplies further files
 * from a map that the test fills, and extendFile() makes very long files for tests of large
 * offsets.
 */
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/codec/FindFileInterface.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/codec/SubRegionRowIteratorInterface.h"
#include "core/model/DataModel.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "tests/support/TemporaryFolder.h"

// For tests of codecs that read regions of whole-byte pixels.
namespace testsupport {

/// A frame with the file that it needs.
struct OpenFrame {
  using Bytes = std::vector<std::uint8_t>;

  OpenFrame(Orvi::ImageFormatCodec const& codec, std::filesystem::path const& path,
            int index = 0, Orvi::FindFileInterface* finder = nullptr) {
    Orvi::FileSpecifier const name = specifier(path);
    file.reset(finder ? codec.openImage(&name, *finder) : codec.openImage(&name));
    if (file) frame.reset(file->getFrame(index));
    if (frame) frame->dimensions(rows, columns);
  }

  // 24 bits give 3. A depth below 8 would give 0, so it must be a multiple of 8.
  int pixelBytes() const {
    return Orvi::DataModel::bitsPerPixel(frame->bitsPerPixel()) / 8;
  }

  /// Through a buffer without a byte to spare.
  Bytes pixels(int top, int left, int bottom, int right) const {
    std::unique_ptr<Orvi::RowIteratorInterface> const iterator(frame->getRowIterator());
    // Throws std::bad_cast if the codec's rows can't be read by region.
    auto& region = dynamic_cast<Orvi::SubRegionRowIteratorInterface&>(*iterator);
    EXPECT_GE(region.rowBytes(), columns * pixelBytes());
    region.setStart(top, left);
    region.setEnd(bottom, right);
    EXPECT_TRUE(region.beginReadingRows());
    // Sized after setEnd(), when the columns are those of the region: 5 columns of 3 bytes take
    // 15.
    Orvi::DataBuffer row(region.numColumns() * pixelBytes());
    Bytes all;
    for (int i = 0; i < region.numRows(); ++i) {
      if (i > 0) region.incrementRowPointer();
      // Bytes that getRow() leaves out show up as 0xEE, not as those of the row before.
      std::fill_n(row.dataPtr(), row.numBytes(), 0xEE);
      region.getRow(&row);
      all.insert(all.end(), row.dataPtr(), row.dataPtr() + row.numBytes());
    }
    region.doneReadingRows();
    return all;
  }
  Bytes pixels() const { return pixels(0, 0, rows - 1, columns - 1); }

  // The fixed seed picks the same 30 regions in each run. With 10 rows and top 7, random() % 3
  // adds 0 to 2, so bottom is at most 9, the last row. Needs at least one row and column, or the
  // remainder would be by zero.
  void expectRegionsOfTheWhole() const {
    Bytes const whole = pixels();
    std::mt19937 random(1);
    for (int i = 0; i < 30; ++i) {
      int const top = random() % rows, bottom = top + random() % (rows - top);
      int const left = random() % columns, right = left + random() % (columns - left);
      Bytes part;
      // Rows of `whole` follow each other without padding: with 100 columns of 3 bytes, row 2 from
      // column 5 starts at (200 + 5) * 3 = 615.
      for (int row = top; row <= bottom; ++row)
        part.insert(part.end(), whole.begin() + (row * columns + left) * pixelBytes(),
                    whole.begin() + (row * columns + right + 1) * pixelBytes());
      ASSERT_EQ(pixels(top, left, bottom, right), part) << top << ' ' << left;
    }
  }

  /// Copies of all properties of that class.
  template <typename Property = Orvi::FormatCodecPropertyInterface>
  std::vector<std::unique_ptr<Property>> properties() const {
    // The list is deleted on return, so the caller gets clones of its own.
    std::unique_ptr<Orvi::FormatCodecPropertySetIterator> const list(
        frame->newPropertySetIterator());
    std::vector<std::unique_ptr<Property>> all;
    for (list->start(); !list->endOfList(); list->step())
      if (dynamic_cast<Property*>(list->openProperty()))
        all.emplace_back(dynamic_cast<Property*>(list->openProperty()->clone()));
    return all;
  }
  /// The first of them, or null.
  template <typename Property>
  std::unique_ptr<Property> property() const {
    auto all = properties<Property>();
    return all.empty() ? nullptr : std::move(all.front());
  }

  // Declared before `frame`, so it is deleted after it: the frame needs its file to the end.
  std::unique_ptr<Orvi::ReadImageFileInterface> file;
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> frame;
  int rows = 0, columns = 0;
};

/// Insertion point, resolution, units and rotation.
inline std::vector<double> numbersOf(Orvi::FormatCodecCorrelation const& place) {
  Orvi::Point3d corner;
  Orvi::Vector2d pixel;
  Orvi::FormatCodecCorrelation::Units units;
  double rotation;
  place.getInsertionPoint(corner);
  place.getResolution(pixel);
  place.getResolutionUnits(units);
  place.getRotation(rotation);
  return {corner.x, corner.y, pixel.x, pixel.y, static_cast<double>(units), rotation};
}

inline std::string coordinateSystemOf(Orvi::FormatCodecCorrelation const& place) {
  Orvi::StringBuffer text;
  place.getCoordinateSystemDescription(text);
  // Tells a description that is empty from one that is missing.
  return place.hasCoordinateSystemDescription() ? text.toUtf8() : "none";
}

/// Makes a file so long, with a hole, and lets it end in `last`.
inline void extendFile(std::filesystem::path const& path, std::int64_t size,
                       std::string const& last) {
  // Leaves room for `last`: for a size of 1000 and 4 closing bytes the file is set to 996, and
  // appending makes it 1000. `size` must not be less than the length of `last`.
  std::filesystem::resize_file(path, size - last.size());
  std::ofstream(path, std::ios::app | std::ios::binary) << last;
}

/// Knows files by the name or the extension that it is asked for.
struct TableFinder : Orvi::FindFileInterface {
  // Takes the full wanted name as the key, so names and extensions share one table.
  bool findReferencedFile(Orvi::ImageFormatCodec const& codec,
                          Orvi::FileSpecifier const& known,
                          Orvi::FileSpecifier const& wanted,
                          Orvi::FileSpecifier& found) override {
    return findFile(codec, known, wanted.string(), found);
  }
  bool findFile(Orvi::ImageFormatCodec const&, Orvi::FileSpecifier const&,
                Orvi::StringBuffer const& extension,
                Orvi::FileSpecifier& found) override {
    // Keys match exactly, case included. Without a match `found` stays as it was.
    auto const file = files.find(extension.toUtf8());
    if (file != files.end()) found = specifier(file->second);
    return file != files.end();
  }

  std::map<std::string, std::filesystem::path> files;
};

}  // namespace testsupport
