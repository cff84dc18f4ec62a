#pragma once

#include <memory>

#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/model/DataModel.h"

namespace Orvi {

/// The model of the rows that a frame delivers. Throws a FileDescriptorException when
/// there is none for them.
std::unique_ptr<DataModel> frameDataModel(ReadImageFileFrameInterface& frame);

}  // namespace Orvi
