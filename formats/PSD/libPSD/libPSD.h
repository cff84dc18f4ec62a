#pragma once

#include <cstddef>

#include "core/base/FileSpecifier.h"
#include "formats/PSD/libPSD/PSDBlending.h"
#include "formats/PSD/libPSD/PSDFile.h"

/// Layered documents, for the codec and for clients. Failures are answered with false or
/// null, and some leave a code in the document. One thread at a time uses a document.
namespace tenv::libPSD {

/// Looks at signature and version only.
bool IsPSDFile(Orvi::FileSpecifier const& file);

/// Reads all but the pixels, or creates a new file. Throws when the file can't be opened
/// or created; null for a header that is refused.
PSDFile* PSDOpen(Orvi::FileSpecifier const& file, bool forWrite);
/// Removes a file whose writing failed.
void PSDClose(PSDFile* document);
/// A PSDFile::Error.
unsigned int PSDGetLastError(PSDFile* document);
/// Both stay the document's.
PSDFileMeta* PSDGetFileMeta(PSDFile const* document);
PSDLayerMeta* PSDGetLayerMeta(PSDFile const* document, unsigned int layer);

// --- Reading. What doesn't fit the buffer is left out; what can't be read is cleared.

/// The plane of a layer's channel, of the layer's size or of its mask's. 16-bit samples
/// are big-endian, but in the host's order when they were zipped.
bool PSDReadChannelImageData(PSDFile* document, unsigned int layer, unsigned int channel,
                             void* buffer, std::size_t size);
/// A merged image of run lengths, four bytes a pixel. The byte after the last channel
/// is 255.
bool PSDReadChannelImageData(PSDFile* document, void* buffer, std::size_t pixelCount);
/// The merged image, of the size that the header states: each channel in its quarter of
/// the buffer, and 255 in the quarter after the last. 16-bit samples are big-endian.
/// Most writers save it on white, which shines through its soft pixels.
bool PSDReadCompositeImageData(PSDFile* document, unsigned int width, unsigned int height,
                               void* buffer, std::size_t size);

// --- Writing, with a depth of 8, in this order. A call out of turn answers false.

/// Call `Synch` of the meta first.
bool PSDSetFileMeta(PSDFile* document, PSDFileMeta* meta);
/// Once for each of the meta's layers; the record stays the caller's. Masks are refused.
bool PSDSetLayerMeta(PSDFile* document, unsigned int layer, PSDLayerMeta* record);
/// Once for each channel, layer by layer. Every compression is by run lengths.
bool PSDWriteChannelImageData(PSDFile* document, unsigned int layer, unsigned int channel,
                              void* data, std::size_t size);
/// One plane after the other; a fourth that `data` lacks is opaque. Colours beside a
/// transparency have to be laid on white: programs take it out again.
bool PSDWriteCompositeImageData(PSDFile* document, unsigned int width,
                                unsigned int height, CompressionMethod method, void* data,
                                std::size_t size);

}  // namespace tenv::libPSD
