#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "core/base/Size.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/image/Orientation.h"
#include "core/model/DataModel.h"

namespace testsupport {

/// A format for tests: every file there is holds the same image of plain data, which lies
/// in memory. It counts what is read of it.
class MemoryFormat : public Orvi::ImageFormatCodec {
 public:
  /// How its frames can be read.
  enum Access { RowsOnly, SubRegions, SubSamples, Tiles };

  /// `rows` as `MemoryRows` takes them.
  MemoryFormat(Orvi::Size size, Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel,
               std::vector<std::uint8_t> rows, Access access);

  Orvi::Size const size;
  Orvi::DataModelAttributes::BitsPerPixel const bitsPerPixel;
  std::vector<std::uint8_t> const rows;
  Access const access;
  Orvi::Orientation orientation = Orvi::OrientationTopDown;
  int tileEdge = 64;
  /// Reading this row, or a tile with it, fails.
  std::atomic<int> damagedRow = -1;

  mutable std::atomic<int> openFiles = 0;
  mutable std::atomic<int> rowsRead = 0;
  mutable std::atomic<int> tilesRead = 0;

  void getLibVersionInfo(unsigned int& first, unsigned int& second, unsigned int& third,
                         unsigned int& fourth, unsigned int& fifth) const override;
  void getApiVersionInfo(unsigned int& major, unsigned int& minor) const override;
  int codecCapability() const override;
  bool isValidFileName(Orvi::FileSpecifier const&) const override;
  int getFormatDecodabilityType() const override;
  int getFormatOrganization() const override;
  int getFormatFrameType() const override;
  bool isFormatFeature(FormatFeature) const override;
  bool isSupportedProperty(Orvi::FormatCodecPropertyInterface::PropertyIdentifier,
                           Orvi::StringBuffer*) const override;
  int getNumExtensions() const override;
  bool getExtensionText(int, Orvi::StringBuffer&) const override;
  bool getFormatName(Orvi::StringBuffer&) const override;
  bool getDescriptionText(Orvi::StringBuffer&) const override;
  void getCopyrightText(Orvi::StringBuffer&) const override;
  int isDecodableFile(Orvi::FileSpecifier const&,
                      Orvi::FindFileInterface*) const override;
  bool isEncodableImage(Orvi::DataModelAttributes const&, Orvi::Size) const override;
  Orvi::ReadImageFileInterface* openImage(Orvi::FileSpecifier const* file) const override;
  Orvi::ReadImageFileInterface* openImage(Orvi::FileSpecifier const* file,
                                          Orvi::FindFileInterface&) const override;
  Orvi::WriteImageFileInterface* writeImage() const override;
  Orvi::ReadImageFileInterface* cloneOpenImage(
      Orvi::ReadImageFileInterface const* openFile,
      Orvi::FindFileInterface&) const override;
  bool isExtensionMatch(char const*) const override;
};

}  // namespace testsupport
