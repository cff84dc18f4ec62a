/*
 * Answers questions about version, extension, name and decodability from public fields, which a
 * test can set at construction or change later; the file is not looked at, and opening gives null.
 */
#pragma once

#include <string>

#include "core/base/ORVIException.h"
#include "formats/common/CodecBase.h"

namespace testsupport {

/// A codec that answers what it is told, whatever the file.
class FakeCodec : public CodecSupport::CodecBase<FakeCodec> {
 public:
  static constexpr CodecSupport::CodecFacts facts{};

  /// It throws when `newAnswer` is -1.
  FakeCodec(char const* newExtension = "", int newType = RecognisedByContent,
            int newAnswer = NotThisFormat)
      : extension(newExtension), type(newType), answer(newAnswer) {}

  void getApiVersionInfo(unsigned int& majorVersion, unsigned int& minor) const override {
    majorVersion = major;
    minor = 0;
  }
  int getFormatDecodabilityType() const override { return type; }
  // The text has to equal the extension exactly, in case and dot. An empty text matches nothing,
  // not even the empty default extension.
  bool isExtensionMatch(char const* text) const override {
    return *text && extension == text;
  }
  int isDecodableFile(Orvi::FileSpecifier const&,
                      Orvi::FindFileInterface*) const override {
    // Throws a pointer, which a handler for a reference does not catch; any negative answer leads
    // here.
    if (answer < 0) throw new Orvi::ORVIException;
    return answer;
  }
  int getNumExtensions() const override { return 1; }
  bool getExtensionText(int, Orvi::StringBuffer& text) const override {
    text = Orvi::StringBuffer::fromUtf8(extension);
    return true;
  }
  bool getFormatName(Orvi::StringBuffer& text) const override {
    text = Orvi::StringBuffer::fromUtf8(name);
    return true;
  }
  Orvi::ReadImageFileInterface* open(Orvi::FileSpecifier const&,
                                     Orvi::FindFileInterface*) const {
    return nullptr;
  }

  std::string extension;
  int type;
  int answer;
  unsigned int major = 7;
  std::string name = "Fake";
};

}  // namespace testsupport
