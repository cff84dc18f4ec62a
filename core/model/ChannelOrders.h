#pragma once

#include "core/base/DataModelAttributes.h"
#include "core/base/ORVIException.h"
#include "core/base/StringBuffer.h"

namespace Orvi {

/// The order, which a colour model must have; throws the message when it is none.
inline DataModelAttributes::ChannelOrder checkedOrder(
    DataModelAttributes::ChannelOrder order, char const* message) {
  if (order != DataModelAttributes::OrderRgb && order != DataModelAttributes::OrderBgr)
    throw new ORVIException(AsciiStringBuffer(message));
  return order;
}

}  // namespace Orvi
