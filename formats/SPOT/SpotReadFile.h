#pragma once

#include <memory>

#include "formats/common/read/RawRaster.h"
#include "formats/SPOT/SpotHeader.h"

class DidorezFormatCodec;

/// An 8-bit image has its whole picture as frame 0, then a frame for each band if those
/// differ from it. Deeper images have only frames of bands. Without a usable header there
/// are no frames.
class SpotReadFile : public CodecSupport::ReadFileBase {
 public:
  /// `finder` may be null.
  SpotReadFile(DidorezFormatCodec const& codec, Orvi::FileSpecifier const& file,
               Orvi::FindFileInterface* finder);

  int numFilesInClosureSet() const override;
  /// The data file, then the header.
  Orvi::FileSpecifier getClosureSetMember(int index) const override;
  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  Orvi::FileSpecifier headerFile_;
  std::shared_ptr<SpotHeader const> header_;  // copies have the same
};

/// What both kinds of frame share. The header stays the caller's.
class SpotFrame : public CodecSupport::RawFrameBase {
 public:
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 protected:
  /// A data file that can't be opened shows when rows are read.
  SpotFrame(Orvi::FileSpecifier const& dataFile, SpotHeader const* header);

  std::unique_ptr<FormatStreamIo> stream_;
  SpotHeader const& header_;
};

/// The whole picture of an 8-bit image, with its colour table applied.
class SpotReadFileFrame : public SpotFrame {
 public:
  SpotReadFileFrame(Orvi::FileSpecifier const& dataFile, SpotHeader const* header);

  Orvi::RowIteratorInterface* getRowIterator() override;
};

/// One band as grey. Its table is offered as a property and not applied.
class SpotReadDataPlane : public SpotFrame {
 public:
  SpotReadDataPlane(Orvi::FileSpecifier const& dataFile, SpotHeader const* header,
                    int index);

  int index() const override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using SpotFrame::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  // Null where they don't apply.
  CodecSupport::Property planarMapping() const;
  CodecSupport::Property tableLookup() const;

  int const index_;
  int const band_;
};
