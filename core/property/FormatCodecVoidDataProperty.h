#pragma once

#include <cstdint>

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// The pixel value that stands for "no data". Its type is set first; a value of another
/// type is neither taken nor given.
class FormatCodecVoidDataProperty : public FormatCodecPropertyInterface {
 public:
  enum DataType : std::int32_t {
    NoType = 0,
    ShortType = 1,
    IntType = 2,
    FloatType = 3,
    DoubleType = 4,
  };

  FormatCodecVoidDataProperty();

  FormatCodecPropertyInterface* clone() const override;
  virtual bool setDataType(DataType type);

  DataType dataType() const;
  bool getValue(short& value) const;
  bool getValue(int& value) const;
  bool getValue(float& value) const;
  bool getValue(double& value) const;
  bool setValue(short value);
  bool setValue(int value);
  bool setValue(float value);
  bool setValue(double value);

 private:
  template <typename Value>
  bool get(DataType type, Value& value) const;
  template <typename Value>
  bool store(DataType type, Value value);

  DataType valueType_ = NoType;
  alignas(8) std::uint8_t value_[8] = {};
};

}  // namespace Orvi
