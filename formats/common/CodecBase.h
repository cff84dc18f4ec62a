#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "core/codec/FindFileInterface.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/property/FormatCodecPropertyInterface.h"
#include "formats/common/io/FormatStreamIo.h"

namespace CodecSupport {

/// What a codec answers about itself, whatever the file.
struct CodecFacts {
  /// ",7,0," and the five numbers of the codec's own version, then its class name.
  std::string_view buildRecord{};
  /// The first three letters of the extensions, parted by blanks: "bmp dib".
  std::string_view extensions{};
  std::array<std::uint16_t, 6> extensionTexts{};  // text numbers, ended by 0
  unsigned int nameText = 0;
  unsigned int descriptionText = 0;
  unsigned int copyrightText = 0;  // 0: none
  std::uint32_t features = 0;      // bit n: FormatFeature n
  std::uint32_t properties = 0;    // bit n: PropertyIdentifier n
  int capability = Orvi::ImageFormatCodec::CanRead;
  int decodabilityType = Orvi::ImageFormatCodec::RecognisedByContent;
  int organization = Orvi::ImageFormatCodec::SingleFile;
  int frameType = Orvi::ImageFormatCodec::PlainFrames;
};

/// A mask for `features` and `properties`.
template <typename... Numbers>
constexpr std::uint32_t mask(Numbers... numbers) {
  return ((std::uint32_t{1} << static_cast<int>(numbers)) | ... | 0);
}

// What CodecBase calls; each is one answer of ImageFormatCodec.
void libVersion(CodecFacts const& facts, unsigned int& first, unsigned int& second,
                unsigned int& third, unsigned int& fourth, unsigned int& fifth);
int numExtensions(CodecFacts const& facts);
/// The first extension for an index out of range.
bool extensionText(CodecFacts const& facts, int index, Orvi::StringBuffer& text);
void copyrightText(CodecFacts const& facts, Orvi::StringBuffer& text);
bool matchesExtension(CodecFacts const& facts, char const* extension);
bool loadText(unsigned int number, Orvi::StringBuffer& text);

/// The copy, which may be null, with the side files of its source.
Orvi::ReadImageFileInterface* sharingSideFiles(
    Orvi::ReadImageFileInterface* copy, Orvi::ReadImageFileInterface const& source);

/// For such a copy: finds what the image refers to, and no side files.
class CopyFinder : public Orvi::FindFileInterface {
 public:
  explicit CopyFinder(Orvi::FindFileInterface& finder) : finder_(finder) {}

  bool findReferencedFile(Orvi::ImageFormatCodec const& codec,
                          Orvi::FileSpecifier const& knownFile,
                          Orvi::FileSpecifier const& wanted,
                          Orvi::FileSpecifier& found) override;
  bool findFile(Orvi::ImageFormatCodec const&, Orvi::FileSpecifier const&,
                Orvi::StringBuffer const&, Orvi::FileSpecifier&) override;

 private:
  Orvi::FindFileInterface& finder_;
};

/// Answers what all codecs answer alike from a constant of the codec:
///
///     class BmpFormatCodec : public CodecSupport::CodecBase<BmpFormatCodec> {
///      public:
///       static constexpr CodecSupport::CodecFacts facts{.buildRecord = ...};
///       Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const& file,
///                                          Orvi::FindFileInterface* finder) const;
///       int isDecodableFile(...) const override;
///     };
///
/// It adds neither members nor virtual operations. A codec overrides what it answers
/// otherwise; one that writes also isEncodableImage and writeImage.
template <typename Codec>
class CodecBase : public Orvi::ImageFormatCodec {
 public:
  void getLibVersionInfo(unsigned int& first, unsigned int& second, unsigned int& third,
                         unsigned int& fourth, unsigned int& fifth) const override {
    libVersion(Codec::facts, first, second, third, fourth, fifth);
  }
  void getApiVersionInfo(unsigned int& major, unsigned int& minor) const override {
    major = 7;
    minor = 0;
  }
  int codecCapability() const override { return Codec::facts.capability; }
  bool isValidFileName(Orvi::FileSpecifier const& file) const override {
    return FormatStreamIo::isWriteableFilename(file);
  }
  int getFormatDecodabilityType() const override { return Codec::facts.decodabilityType; }
  int getFormatOrganization() const override { return Codec::facts.organization; }
  int getFormatFrameType() const override { return Codec::facts.frameType; }
  bool isFormatFeature(FormatFeature feature) const override {
    return feature >= 0 && feature < 32 && (Codec::facts.features >> feature & 1) != 0;
  }
  bool isSupportedProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer*) const override {
    return identifier >= 0 && identifier < 32 &&
           (Codec::facts.properties >> identifier & 1) != 0;
  }
  int getNumExtensions() const override { return numExtensions(Codec::facts); }
  bool getExtensionText(int index, Orvi::StringBuffer& text) const override {
    return extensionText(Codec::facts, index, text);
  }
  bool getFormatName(Orvi::StringBuffer& text) const override {
    return loadText(Codec::facts.nameText, text);
  }
  bool getDescriptionText(Orvi::StringBuffer& text) const override {
    return loadText(Codec::facts.descriptionText, text);
  }
  void getCopyrightText(Orvi::StringBuffer& text) const override {
    copyrightText(Codec::facts, text);
  }
  bool isEncodableImage(Orvi::DataModelAttributes const&, Orvi::Size) const override {
    return false;
  }
  Orvi::ReadImageFileInterface* openImage(
      Orvi::FileSpecifier const* file) const override {
    return file ? codec().open(*file, nullptr) : nullptr;
  }
  Orvi::ReadImageFileInterface* openImage(
      Orvi::FileSpecifier const* file, Orvi::FindFileInterface& finder) const override {
    return file ? codec().open(*file, &finder) : nullptr;
  }
  Orvi::WriteImageFileInterface* writeImage() const override { return nullptr; }
  /// Null for an image that was opened on a stream.
  Orvi::ReadImageFileInterface* cloneOpenImage(
      Orvi::ReadImageFileInterface const* openFile,
      Orvi::FindFileInterface& finder) const override {
    if (!openFile || openFile->fileName().type() == Orvi::FileSpecifier::NoFile)
      return nullptr;
    CopyFinder referenced(finder);
    return sharingSideFiles(codec().open(openFile->fileName(), &referenced), *openFile);
  }
  bool isExtensionMatch(char const* extension) const override {
    return matchesExtension(Codec::facts, extension);
  }

 private:
  Codec const& codec() const { return static_cast<Codec const&>(*this); }
};

}  // namespace CodecSupport
