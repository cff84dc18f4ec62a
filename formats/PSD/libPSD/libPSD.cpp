/*
 * Offers PSDFile as plain functions on a pointer that PSDOpen hands out and PSDClose deletes. A
 * null document is answered with false, null or NoDocument before anything is called on it.
 * Buffers become spans on the way in, and the outcome of each write call passes through noteWrite,
 * so that the document learns of failures.
 */
#include "formats/PSD/libPSD/libPSD.h"

#include <memory>

#include "formats/common/CodecSupport.h"

namespace tenv::libPSD {

namespace {

// A null pointer gives an empty span whatever the count says.
std::span<std::uint8_t> bytesAt(void* start, std::size_t count) {
  return {static_cast<std::uint8_t*>(start), start ? count : 0};
}

}  // namespace

bool IsPSDFile(Orvi::FileSpecifier const& file) {
  auto const stream = CodecSupport::openFile(file);
  std::uint8_t start[6];
  // The order matters: the bytes are looked at only once all six, four of signature and two of
  // version, have been read.
  return stream && stream->readAt(0, start) &&
         CodecSupport::loadBig<std::uint32_t>(start) == fileSignature &&
         CodecSupport::loadBig<std::uint16_t>(start + 4) == fileVersion;
}

PSDFile* PSDOpen(Orvi::FileSpecifier const& file, bool forWrite) {
  auto document = std::make_unique<PSDFile>(file, forWrite);
  // Nothing is read from a document opened for writing. If reading fails, or the constructor
  // throws, no document is left behind; otherwise the caller owns it.
  return forWrite || document->readDocument() ? document.release() : nullptr;
}

void PSDClose(PSDFile* document) { delete document; }

unsigned int PSDGetLastError(PSDFile* document) {
  return document ? document->lastError() : PSDFile::NoDocument;
}

PSDFileMeta* PSDGetFileMeta(PSDFile const* document) {
  // The cast lets callers change the document's own meta in place.
  return document ? const_cast<PSDFileMeta*>(&document->meta()) : nullptr;
}

PSDLayerMeta* PSDGetLayerMeta(PSDFile const* document, unsigned int layer) {
  return document ? document->layer(layer) : nullptr;
}

bool PSDReadChannelImageData(PSDFile* document, unsigned int layer, unsigned int channel,
                             void* buffer, std::size_t size) {
  return document && document->readChannel(layer, channel, bytesAt(buffer, size));
}

bool PSDReadChannelImageData(PSDFile* document, void* buffer, std::size_t pixelCount) {
  // Four bytes a pixel: a pixelCount of 100 promises a buffer of 400 bytes.
  return document && document->readMergedPixels(bytesAt(buffer, 4 * pixelCount));
}

// The caller's width and height aren't consulted; only the buffer and its size are passed on.
bool PSDReadCompositeImageData(PSDFile* document, unsigned int, unsigned int,
                               void* buffer, std::size_t size) {
  return document && document->readMergedPlanes(bytesAt(buffer, size));
}

bool PSDSetFileMeta(PSDFile* document, PSDFileMeta* meta) {
  // A null meta is noted as a failed write too, not just answered with false.
  return document && document->noteWrite(meta && document->setFileMeta(*meta));
}

bool PSDSetLayerMeta(PSDFile* document, unsigned int layer, PSDLayerMeta* record) {
  return document && document->noteWrite(record && document->setLayerMeta(record, layer));
}

bool PSDWriteChannelImageData(PSDFile* document, unsigned int layer, unsigned int channel,
                              void* data, std::size_t size) {
  // Null data reaches the document as an empty span, and the document decides about it.
  return document &&
         document->noteWrite(document->writeChannel(layer, channel, bytesAt(data, size)));
}

bool PSDWriteCompositeImageData(PSDFile* document, unsigned int width,
                                unsigned int height, CompressionMethod method, void* data,
                                std::size_t size) {
  return document && document->noteWrite(document->writeMergedImage(width, height, method,
                                                                    bytesAt(data, size)));
}

}  // namespace tenv::libPSD
