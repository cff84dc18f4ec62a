#pragma once

namespace Orvi {

/// Is told of every tile written to an image. It is called under a lock: it must not call
/// the image.
class ImageReactorInterface {
 public:
  virtual ~ImageReactorInterface() = default;
  virtual void onModified(int /*tileRow*/, int /*tileColumn*/) {}
};

}  // namespace Orvi
