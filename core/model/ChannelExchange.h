#pragma once

#include "core/base/DataModelAttributes.h"
#include "core/base/ImagePixel.h"
#include "core/model/DataModel.h"
#include "core/model/RgbModelAttributes.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// The rows with red and blue where a model of this order has them: the input itself, or
/// a filter that owns it. Models without such channels have nothing to exchange.
RowProviderInterface* inChannelOrder(DataModelAttributes::ChannelOrder order,
                                     RowProviderInterface* input);

DataModelAttributes::ChannelOrder otherChannelOrder(
    DataModelAttributes::ChannelOrder order);
/// The pixel type that has red and blue exchanged; the type itself when there is none.
DataModelAttributes::PixelType otherChannelOrder(DataModelAttributes::PixelType type);

RgbModelAttributes::Channels channelsOf(DataModel const& model);

/// Exchanges red and blue of a colour, and its type with them.
void exchangeChannels(ImagePixel& color, DataModelAttributes::BitFields fields);

}  // namespace Orvi
