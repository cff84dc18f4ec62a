/*
 * Reaches through the public handles to their private implementations. The getRep forms lend a
 * pointer that the handle goes on holding, while makeContext passes ownership on.
 */
#include "core/image/Internal.h"

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileReadDescriptorRep.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/file/FileWriteDescriptorRep.h"
#include "core/image/Image.h"
#include "core/image/ImageContext.h"

namespace Orvi {

ImageRep* Internal::getRep(Image const* image) { return image->rep_; }

FileReadDescriptorRep* Internal::getRep(FileReadDescriptor const* descriptor) {
  return descriptor->rep_.get();
}

FileWriteDescriptorRep* Internal::getRep(FileWriteDescriptor const* descriptor) {
  return descriptor->rep_.get();
}

ImageContextRep* Internal::getRep(ImageContext const* context) {
  return context->rep_.get();
}

// Holds the implementation while the handle is allocated, so that it is freed if that allocation
// throws.
ImageContext* Internal::makeContext(ImageContextRep* context) {
  std::unique_ptr<ImageContextRep> owned(context);
  return new ImageContext(owned.release());
}

}  // namespace Orvi
