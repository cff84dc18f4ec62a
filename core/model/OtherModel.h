#pragma once

#include <algorithm>
#include <initializer_list>

#include "core/model/ColorModelInterface.h"
#include "core/model/DataModel.h"

namespace Orvi {

/// The model on the other side of a conversion: a colour model is asked as a DataModel
/// too.
class OtherModel {
 public:
  OtherModel(ColorModelInterface const* model)
      : model_(dynamic_cast<DataModel const*>(model)) {}

  bool isOneOf(std::initializer_list<DataModelAttributes::DataModelType> types) const {
    return model_ && std::ranges::find(types, model_->dataModelType()) != types.end();
  }
  /// TypeData, which nothing converts, when there is no model.
  DataModelAttributes::DataModelType type() const {
    return model_ ? model_->dataModelType() : DataModelAttributes::TypeData;
  }
  DataModelAttributes::ChannelOrder order() const { return model_->channelOrder(); }
  DataModelAttributes::BitFields bitFields() const { return model_->bitFields(); }

 private:
  DataModel const* model_;
};

/// Whether rows of the one RGB model are rows of the other as they are.
template <typename Model>
bool isSameRgb(Model const& model, DataModel const& other) {
  return other.dataModelType() == model.dataModelType() &&
         other.bitsUsedPerPixel() == model.bitsUsedPerPixel() &&
         other.channelOrder() == model.channelOrder() &&
         dynamic_cast<Model const*>(&other);
}

}  // namespace Orvi
