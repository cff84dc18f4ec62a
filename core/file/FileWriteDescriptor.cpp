/*
 * Forwards the work of writing an image to one implementation object, which the constructor makes
 * and binds to a codec. The writer, the frame and its properties live there, so this class keeps
 * no state but the pointer. Frame calls take effect only after createImageFrame, and
 * writeImageFrame comes last for each page. The two static functions need no descriptor: they tell
 * which codecs can write a given model and size.
 */
#include "core/file/FileWriteDescriptor.h"

#include "core/codec/ImageFormatCodec.h"
#include "core/file/FileWriteDescriptorImp.h"
#include "core/session/ORVISession.h"

namespace Orvi {

FileWriteDescriptor::FileWriteDescriptor(ImageFormatCodec const* codec)
    : rep_(new FileWriteDescriptorImp) {
  // A null codec, or one without CanWrite, is accepted: no writer is made then, setFileSpecifier
  // answers false and createImageFrame leaves no frame.
  rep_->construct(codec);
}

// Has to stand where FileWriteDescriptorRep is complete, since the unique_ptr deletes through it
// and the header only declares it.
FileWriteDescriptor::~FileWriteDescriptor() = default;

// The frame goes before the writer that made it. A second call finds both null and does nothing.
void FileWriteDescriptor::closeFile() { rep_->closeFile(); }

ImageFormatCodec const* FileWriteDescriptor::formatCodec() const {
  return rep_->formatCodec();
}

void FileWriteDescriptor::getFileSpecifier(FileSpecifier& file) const {
  rep_->getFileSpecifier(file);
}

// False for an empty name, without a writer, or when the codec refuses or throws an ORVIException;
// the name kept before stays then.
bool FileWriteDescriptor::setFileSpecifier(FileSpecifier const& file) {
  return rep_->setFileSpecifier(file);
}

void FileWriteDescriptor::setOutputStream(DataStreamInterface* stream) {
  rep_->setOutputStream(stream);
}

void FileWriteDescriptor::createImageFrame(DataModel const& model, Size size) {
  rep_->createImageFrame(model, size);
}

bool FileWriteDescriptor::requiredPropertiesSet() const {
  return rep_->requiredPropertiesSet();
}

FormatCodecPropertySetIterator* FileWriteDescriptor::newPropertySetIterator() {
  return rep_->newPropertySetIterator();
}

FormatCodecPropertyInterface* FileWriteDescriptor::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) const {
  return rep_->getProperty(identifier);
}

FormatCodecPropertyInterface* FileWriteDescriptor::getProperty(StringBuffer name) const {
  return rep_->getProperty(name);
}

bool FileWriteDescriptor::setProperty(FormatCodecPropertyInterface const* property) {
  return rep_->setProperty(property);
}

bool FileWriteDescriptor::setProperties(FileReadDescriptor const* source) {
  return rep_->setProperties(source);
}

int FileWriteDescriptor::writeImageFrame(RowProviderInterface* rows) {
  return rep_->writeImageFrame(rows);
}

bool FileWriteDescriptor::isCompatibleFormatCodec(ImageFormatCodec const* codec,
                                                  DataModel const* model, Size size) {
  // The null tests must come first, as the others dereference both pointers. A null model thus
  // fits no codec.
  return codec && model && (codec->codecCapability() & ImageFormatCodec::CanWrite) != 0 &&
         codec->isEncodableImage(*model, size);
}

void FileWriteDescriptor::getCompatibleFormatCodecs(DataModel const* model,
                                                    Size const& size,
                                                    ImageFormatCodec const**& codecs,
                                                    int& count) {
  ORVISession& session = *ORVISession::Session();
  int const numRegistered = session.numberOfRegisteredCodecs();
  // Room for every registered codec, as the matches aren't known yet. With 5 registered and 2 that
  // fit, count is 2 and the last three entries stay null. Without a match the array is still the
  // caller's to free.
  codecs = new ImageFormatCodec const*[numRegistered]();
  count = 0;
  for (int i = 0; i < numRegistered; ++i) {
    ImageFormatCodec const* const codec = session.getCodecAt(i);
    if (isCompatibleFormatCodec(codec, model, size)) codecs[count++] = codec;
  }
}

}  // namespace Orvi
