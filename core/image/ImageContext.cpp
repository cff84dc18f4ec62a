#include "core/image/ImageContext.h"

#include "core/session/ORVISession.h"

namespace Orvi {

ImageContext::~ImageContext() {
  // A client's static context can die after the session: the image's tiles are gone then.
  if (!gpSession) static_cast<void>(rep_.release());
}

}  // namespace Orvi
