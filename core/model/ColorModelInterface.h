#pragma once

namespace Orvi {

class RowProviderInterface;

/// How two colour models join: each is asked whether it can make the filter between them.
/// Every implementation is a DataModel too, found by a dynamic_cast.
class ColorModelInterface {
 public:
  virtual ~ColorModelInterface() = default;
  virtual bool canConvertTo(ColorModelInterface const* target) const = 0;
  /// Rows of `input` (in this model) as rows of `target`. The answer owns the input; it
  /// is the input itself where there is nothing to convert or no way to do it.
  virtual RowProviderInterface* getModelConversionTo(
      ColorModelInterface const* target, RowProviderInterface* input) const = 0;
  virtual bool canConvertFrom(ColorModelInterface const* source) const = 0;
  /// Rows of `input` (in the model `source`) as rows of this model. Owned as above.
  virtual RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const = 0;

 protected:
  ColorModelInterface() = default;
  ColorModelInterface(ColorModelInterface const&) = default;
  ColorModelInterface& operator=(ColorModelInterface const&) = default;
};

}  // namespace Orvi
