/*
 * Connects the DEM classes to the codec framework: probing, opening, writing and property names
 * all start here. Probing builds a DEMDataSet for the file and judges it by validity and raster
 * size. Opening and writing hand back new DemReadFile and DemWriteFile objects, which do the real
 * work. Header property names come from DemLocal, so this class holds no state of its own.
 */
#include "formats/DEM/DemFormatCodec.h"

#include <climits>

#include "formats/DEM/DemProperties.h"
#include "formats/DEM/DemReadFile.h"
#include "formats/DEM/DemWriteFile.h"

using Model = Orvi::DataModelAttributes;

bool DemFormatCodec::isSupportedProperty(
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
    Orvi::StringBuffer* name) const {
  return CodecBase::isSupportedProperty(identifier, name) ||
         DemLocal::hasProperty(identifier, name);
}

int DemFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&] {
    DEMDataSet const dataSet(file);
    if (!dataSet.isValid()) return NotThisFormat;
    int rows, columns;
    dataSet.rasterSize(rows, columns);
    // A valid header with a single row or column, say 1 by 500, counts as a DEM that can't be
    // read. DemReadFile::getFrame keeps the same limit, so change both together.
    return rows < 2 || columns < 2 ? UnsupportedVariant : Decodable;
  });
}

bool DemFormatCodec::isEncodableImage(Model const& model, Orvi::Size size) const {
  // With INT_MAX refused, one more than either side still fits an int.
  return size.width >= 1 && size.height >= 1 && size.width != INT_MAX &&
         size.height != INT_MAX &&
         (model.dataModelType() == Model::TypeData ||
          model.dataModelType() == Model::TypeRgbGray32f) &&
         model.bitsPerPixel() == Model::Bits32 && model.dataType() == Model::DataFloat;
}

Orvi::ReadImageFileInterface* DemFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new DemReadFile(*this, file, finder);
}

Orvi::WriteImageFileInterface* DemFormatCodec::writeImage() const {
  return new DemWriteFile(*this);
}

bool DemFormatCodec::getDemPropertyName(DemProperty::DemPropertyId id,
                                        Orvi::StringBuffer& name) const {
  return DemLocal::getPropertyName(id, name);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* demApiVersion() {
  static auto const& gDemVersion = *new DemFormatCodecApiVersion;
  return &gDemVersion;
}
