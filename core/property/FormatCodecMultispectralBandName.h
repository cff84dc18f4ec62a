/*
 * Declares a property that ties a band index to a file and a band name.
 */
#pragma once

#include "core/base/FileSpecifier.h"
#include "core/base/StringBuffer.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class FormatCodecMultispectralBandName : public FormatCodecPropertyInterface {
 public:
  FormatCodecMultispectralBandName(int bandIndex, FileSpecifier const& file,
                                   StringBuffer const& bandName);

  FormatCodecPropertyInterface* clone() const override;
  int getBandIndex() const;
  bool getFile(FileSpecifier& file) const;
  bool getBandName(StringBuffer& name) const;

 protected:
  // There are no public setters, so for users of the class these three stay as constructed.
  int bandIndex_;
  FileSpecifier file_;
  StringBuffer bandName_;
};

}  // namespace Orvi
