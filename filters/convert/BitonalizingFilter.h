#pragma once

#include <array>
#include <cstdint>

#include "filters/convert/ConvertingFilter.h"

namespace OrviFilters {

/// Makes bits of grey: 0 is black and 1 white. Transparent greys become 0, and if there
/// is one, 0 is transparent.
class BitonalizingFilter : public ConvertingFilter {
 public:
  void convertColor(Orvi::ImagePixel& color) const override;

 protected:
  /// Single colours are white from this grey on.
  explicit BitonalizingFilter(int firstWhite) : firstWhite_(firstWhite) {}

  /// Once grey rows are connected.
  void startBitonal();
  bool isTransparent(std::uint8_t gray) const { return transparent_[gray]; }

 private:
  /// Makes each grey 255 or 0.
  virtual void decide(std::uint8_t* grays) = 0;

  void convertRow(Orvi::DataBuffer& in, std::uint8_t* out) final;

  int firstWhite_;
  std::array<bool, 256> transparent_{};
};

}  // namespace OrviFilters
