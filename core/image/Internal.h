#pragma once

namespace Orvi {

class FileReadDescriptor;
class FileReadDescriptorRep;
class FileWriteDescriptor;
class FileWriteDescriptorRep;
class Image;
class ImageContext;
class ImageContextRep;
class ImageRep;

/// The implementations behind the public handles, which keep them.
class Internal {
 public:
  static ImageRep* getRep(Image const* image);
  static FileReadDescriptorRep* getRep(FileReadDescriptor const* descriptor);
  static FileWriteDescriptorRep* getRep(FileWriteDescriptor const* descriptor);
  static ImageContextRep* getRep(ImageContext const* context);
  /// A new handle that owns the implementation.
  static ImageContext* makeContext(ImageContextRep* context);
};

}  // namespace Orvi
