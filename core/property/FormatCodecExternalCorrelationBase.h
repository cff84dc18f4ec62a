#pragma once

#include "core/property/FormatCodecExternalCorrelation.h"

namespace Orvi {

/// Names the side file and holds the facts of the image; derived classes read and write
/// the file.
class FormatCodecExternalCorrelationBase : public FormatCodecExternalCorrelation {
 public:
  FormatCodecExternalCorrelationBase();

  FormatCodecPropertyInterface* clone() const override;
  void getFileSpecifier(FileSpecifier& file) const override;
  void getFilePath(FileSpecifier& folder) const override;
  void getFileName(StringBuffer& name) const override;
  void getFileExtension(StringBuffer& extension) const override;
  void setWriteFileName(StringBuffer const& name) override;
  void setWritePath(FileSpecifier const& folder) override;
  void readCorrelation() override;
  void writeCorrelation() override;
  void setOrientation(Orientation orientation) override;
  void setImageDimensions(int rows, int columns) override;
  void setImageBitsPerPixel(int bits) override;
  /// Does nothing while name or extension are missing.
  virtual void regenerateFileSpecFromPathAndName();
  virtual void regeneratePathAndNameFromFileSpec();

 protected:
  FileSpecifier fileSpecifier_;
  FileSpecifier filePath_;
  StringBuffer fileName_;
  StringBuffer fileExtension_;
  Orientation orientation_ = {};
  int rows_ = 0;
  int columns_ = 0;
  int bitsPerPixel_ = 0;
};

}  // namespace Orvi
