/*
 * Presents one DEM data set as two frames, the elevations and a grey overview. DemReadFile owns
 * the data set, and its frames and row iterators work through pointers to it. Frame index 0
 * selects the float data wherever format, rows or properties are chosen; the other index selects
 * the overview.
 */
#include "formats/DEM/DemReadFile.h"

#include <algorithm>

#include "formats/DEM/DemProperties.h"
#include "formats/DEM/DemRowIterator.h"

using Model = Orvi::DataModelAttributes;

DemReadFile::DemReadFile(Orvi::ImageFormatCodec const& codec,
                         Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder), dataSet_(file) {}

int DemReadFile::numFrames() const { return dataSet_.isValid() ? 2 : 0; }

Orvi::ReadImageFileFrameInterface* DemReadFile::getFrame(int index) {
  if (index < 0 || index >= numFrames()) return nullptr;
  // The probe's rule, without walking the file once more.
  int rows, columns;
  dataSet_.rasterSize(rows, columns);
  // The cheap size test comes first, so a grid below 2 by 2 is refused before a second data set is
  // built from the file.
  if (rows < 2 || columns < 2 || !DEMDataSet(file_).isValid()) return nullptr;
  return withSideFiles(std::make_unique<DemReadFileFrame>(&dataSet_, index));
}

DemReadFileFrame::DemReadFileFrame(DEMDataSet const* dataSet, int index)
    : dataSet_(dataSet), index_(index) {
  int height, width;
  dataSet->rasterSize(height, width);
  bool const isOverview = index != 0;
  // Height and width trade places because each row delivered is a profile. A raster 400 high and
  // 300 wide gives 300 rows of 400 pixels, and the orientation tells clients to turn it. The lower
  // bound of 1 keeps the format from being empty.
  format_ = {.rows = std::max(width, 1),
             .columns = std::max(height, 1),
             .model = isOverview ? Model::TypeRgbGray : Model::TypeRgbGray32f,
             .bitsPerPixel = isOverview ? Model::Bits8 : Model::Bits32,
             .bitsUsed = isOverview ? 8 : 32,
             .dataType = Model::DataFloat,
             .orientation = Orvi::OrientationTurnedRight};
}

Orvi::RowIteratorInterface* DemReadFileFrame::getRowIterator() {
  int height, width;
  dataSet_->rasterSize(height, width);
  // Width goes in as the row count, the same exchange as in the format.
  if (index_ == 0) return new DemRowIteratorData32(dataSet_, width, height);
  return new DemRowIteratorThumb(dataSet_, width, height);
}

Orvi::FormatCodecPropertySetIterator* DemReadFileFrame::newPropertySetIterator() {
  return withSideFiles(std::unique_ptr<CodecSupport::PropertyList>(
      DemPropertySetIterator::createIterator(dataSet_, index_)));
}
