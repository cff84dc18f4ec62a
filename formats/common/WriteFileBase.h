#pragma once

#include <functional>
#include <memory>

#include "core/base/FileSpecifier.h"
#include "core/codec/WriteImageFileFrameInterface.h"
#include "core/codec/WriteImageFileInterface.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/geo/SideFiles.h"
#include "formats/common/ReadFileBase.h"

namespace CodecSupport {

/// An image of one file being written. A codec adds `newWriteImageFileFrameInterface` and
/// `writeImageFileFrame`, and overrides what its format does otherwise; so with the class
/// below.
class WriteFileBase : public Orvi::WriteImageFileInterface {
 public:
  explicit WriteFileBase(Orvi::ImageFormatCodec const& codec);

  Orvi::ImageFormatCodec const* formatCodec() const override;
  bool setFileName(Orvi::FileSpecifier const& file) override;
  Orvi::FileSpecifier const& fileName() const override;
  int numFilesInClosureSet() override;
  Orvi::FileSpecifier getClosureSetMember(int index) override;

 protected:
  Orvi::ImageFormatCodec const& codec_;
  Orvi::FileSpecifier file_;  // no file before it is named
};

/// A frame to be written, described by `format_`. It lies where its last place says: what
/// was set before, inside the file or beside it, takes the new values and keeps its
/// coordinate system. A codec adds `newPropertySetIterator`, in which single properties
/// are looked up: a place among them is then filled in with that of the frame.
class WriteFrameBase : public Orvi::WriteImageFileFrameInterface {
 public:
  /// `sideFiles` are those that the output can have, null for none.
  explicit WriteFrameBase(SideFiles sideFiles);

  bool setDimensions(int rows, int columns) override;
  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  /// The model and the bits used say it all.
  bool setBitsPerPixel(int bits) override;
  bool setBitsUsedPerPixel(int bits) override;
  /// Refuses more than 256 entries.
  bool setNumPaletteEntries(int count) override;
  bool setPaletteEntries(unsigned char* entries) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;
  /// Correlations stay.
  void resetProperties() override;
  bool requiredPropertiesSet() const override;

  /// Ends an image whose rows are written. `complete` writes its last bytes and answers
  /// whether all arrived; the answer is the same. Side files are written before that, but
  /// get their names afterwards: when one can't be written, this throws, the image goes
  /// too, and the client can try again.
  bool finish(int bitsPerPixel, std::function<bool()> const& complete);

 protected:
  /// Whether the file itself is to tell that place, rather than a file beside it.
  virtual bool belongsInside(Orvi::FormatCodecCorrelation const& place) const;
  /// What side files say of the image, also one that it shares with its source; or null.
  Property placeBeside() const;
  /// If that is a place, it says where the image lies.
  Property filledIn(Property offered) const;
  /// Has a place that the frame offers say where the image lies, which is told beside it.
  virtual void fillIn(Orvi::FormatCodecCorrelation& offered,
                      Orvi::FormatCodecCorrelation const& place) const;
  /// Takes a place that belongs there, or finds none beside the image. Answers false when
  /// the format has none.
  virtual bool storeInside(Orvi::FormatCodecCorrelation const& place);

  FrameFormat format_;
  SideFiles const sideFiles_;
  /// To write beside the image.
  std::unique_ptr<PropertyList> correlations_ = std::make_unique<PropertyList>();

 private:
  /// The last place that a side file gave to another image.
  std::unique_ptr<Orvi::FormatCodecCorrelation> source_;
};

/// The frame as the codec's own class. Throws when it isn't, or when there are no rows.
template <typename Frame>
Frame& requireFrame(Orvi::WriteImageFileFrameInterface* frame,
                    Orvi::RowIteratorInterface const* rows) {
  using Exception = Orvi::FormatCodecException;
  if (!frame || !rows) fail("NULL parameter", Exception::InvalidFrameAttributes);
  auto* const own = dynamic_cast<Frame*>(frame);
  if (!own) fail("Invalid Frame Attributes", Exception::InvalidFrameAttributes);
  return *own;
}

}  // namespace CodecSupport
