/*
 * Forwards a descriptor's calls to an implementation object that it owns, which keeps the
 * implementation's headers away from clients. Each constructor ends up making a fresh
 * implementation and having construct() fill it from a file, a stream or another descriptor. The
 * static functions need no descriptor: they resolve a name, check that a plain path exists, and
 * then ask a codec or the session about it.
 */
#include "core/file/FileReadDescriptor.h"

#include "core/codec/ImageFormatCodec.h"
#include "core/file/FileReadDescriptorImp.h"
#include "core/file/ResolvedFile.h"
#include "core/session/ORVISession.h"

namespace Orvi {

// The cast picks the overload: a bare nullptr would fit the finder and the codec constructor
// equally well and not compile.
FileReadDescriptor::FileReadDescriptor(FileSpecifier const& file)
    : FileReadDescriptor(file, static_cast<FindFileInterface*>(nullptr)) {}

FileReadDescriptor::FileReadDescriptor(FileSpecifier const& file,
                                       FindFileInterface* finder)
    : rep_(new FileReadDescriptorImp) {
  // When construct() throws, the descriptor's destructor doesn't run, but `rep_` is a finished
  // member by then and still frees the implementation.
  rep_->construct(file, finder);
}

FileReadDescriptor::FileReadDescriptor(FileSpecifier const& file,
                                       ImageFormatCodec const* codec)
    : FileReadDescriptor(file, codec, nullptr) {}

FileReadDescriptor::FileReadDescriptor(FileSpecifier const& file,
                                       ImageFormatCodec const* codec,
                                       FindFileInterface* finder)
    : rep_(new FileReadDescriptorImp) {
  rep_->construct(file, codec, finder);
}

FileReadDescriptor::FileReadDescriptor(DataStreamInterface* stream,
                                       ImageFormatCodec const* codec)
    : rep_(new FileReadDescriptorImp) {
  rep_->construct(stream, codec);
}

FileReadDescriptor::FileReadDescriptor(FileReadDescriptor const& other)
    : rep_(new FileReadDescriptorImp) {
  rep_->construct(other.rep_.get());
}

// Defined here because unique_ptr needs the complete type to delete it, and the header only
// declares FileReadDescriptorRep.
FileReadDescriptor::~FileReadDescriptor() = default;

// Const methods can change the implementation, since the constness of a unique_ptr doesn't reach
// the object it points to.
void FileReadDescriptor::open() const { rep_->open(); }

void FileReadDescriptor::close() const { rep_->close(); }

void FileReadDescriptor::getFileSpecifier(FileSpecifier& file) const {
  rep_->getFileSpecifier(file);
}

void FileReadDescriptor::getDataSize(Size& size) const { rep_->getDataSize(size); }

void FileReadDescriptor::getDataSize(int& rows, int& columns, int& depth) const {
  rep_->getDataSize(rows, columns, depth);
}

Orientation FileReadDescriptor::dataOrientation() const {
  return rep_->dataOrientation();
}

void FileReadDescriptor::getOrientedSize(Size& size) const {
  rep_->getOrientedSize(size);
}

DataModel const* FileReadDescriptor::dataModel() const { return rep_->dataModel(); }

ImageFormatCodec const* FileReadDescriptor::formatCodec() const {
  return rep_->formatCodec();
}

int FileReadDescriptor::numFrames() const { return rep_->numFrames(); }

int FileReadDescriptor::selectedFrame() const { return rep_->selectedFrame(); }

bool FileReadDescriptor::setFrame(int index) { return rep_->setFrame(index); }

FileReadDescriptor::MethodType FileReadDescriptor::loadMethod() const {
  return rep_->loadMethod();
}

FormatCodecPropertySetIterator* FileReadDescriptor::newPropertySetIterator() const {
  return rep_->newPropertySetIterator();
}

FormatCodecPropertyInterface* FileReadDescriptor::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) const {
  return rep_->getProperty(identifier);
}

FormatCodecPropertyInterface* FileReadDescriptor::getProperty(StringBuffer name) const {
  return rep_->getProperty(name);
}

RowProviderInterface* FileReadDescriptor::read() { return rep_->read(); }

RowProviderInterface* FileReadDescriptor::scaledRead(double const& factor,
                                                     Resample::FilterTypes filter) {
  return rep_->scaledRead(factor, filter);
}

int FileReadDescriptor::numClosureSetFiles() const { return rep_->numClosureSetFiles(); }

FileSpecifier FileReadDescriptor::getClosureSetFilename(int index) const {
  return rep_->getClosureSetFilename(index);
}

int FileReadDescriptor::isDecodableFile(FileSpecifier const& file,
                                        ImageFormatCodec const* codec) {
  // `codec` is this function's own copy of the pointer, so the codec chosen is dropped and the
  // caller learns only the answer.
  if (!codec) return findImageFileCodec(file, codec);
  FileSpecifier const resolved = resolvedFile(file).file;
  // Only plain paths are looked up on disk; other kinds of specifier go straight to the codec. A
  // missing file gets the same answer as a foreign format.
  if (resolved.type() == FileSpecifier::Path && !ORVISession::doesFileExist(resolved))
    return ImageFormatCodec::NotThisFormat;
  return codec->isDecodableFile(resolved, ORVISession::Session()->findFileInterface());
}

int FileReadDescriptor::findImageFileCodec(FileSpecifier const& file,
                                           ImageFormatCodec const*& codec) {
  FileSpecifier const first = firstFile(file);
  // These early answers leave `codec` untouched, so a caller can't tell from the pointer alone
  // that no codec was chosen unless it was null before.
  if (first.string().isZero() ||
      (first.type() == FileSpecifier::Path && !ORVISession::doesFileExist(first)))
    return ImageFormatCodec::NotThisFormat;
  return ORVISession::Session()->selectFormatCodec(first, codec);
}

}  // namespace Orvi
