#pragma once

#include <cstdint>
#include <vector>

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class RgbColor;

/// What makes pixels of a frame transparent. Each operation works with its own model
/// only, and answers false with another.
class FormatCodecTransparency : public FormatCodecPropertyInterface {
 public:
  enum Model : std::int32_t {
    AlphaChannel = 0,
    /// 256 alphas, one for each palette entry.
    PaletteAlphas = 1,
    /// 256 alphas, one for each grey level.
    GrayAlphas = 2,
    /// Pixel values that are transparent.
    KeyColors = 3,
  };

  explicit FormatCodecTransparency(Model model);

  FormatCodecPropertyInterface* clone() const override;
  virtual Model getTransparencyModel() const;
  /// Key colours, or alphas.
  virtual int numKeyColors() const;
  /// 24 for red, green and blue bytes, else the width of the integers they were set with.
  virtual int keyColorComponentBits() const;
  /// Three bytes a colour.
  virtual bool getKeyColors(unsigned char* colors) const;
  virtual bool getKeyColors(RgbColor* colors) const;
  virtual bool getKeyColors(unsigned short* colors) const;
  virtual bool getKeyColors(unsigned int* colors) const;
  virtual bool getKeyColors(unsigned long long* colors) const;
  virtual bool setKeyColors(int count, unsigned char const* colors);
  virtual bool setKeyColors(int count, unsigned short const* colors);
  virtual bool setKeyColors(int count, unsigned int const* colors);
  virtual bool setKeyColors(int count, unsigned long long const* colors);
  virtual bool getPaletteAlphas(unsigned char* alphas) const;
  virtual bool setPaletteAlphas(unsigned char* alphas);
  virtual bool getGrayAlphas(unsigned char* alphas) const;
  virtual bool setGrayAlphas(unsigned char* alphas);

 private:
  bool storeKeyColors(int count, int bits, void const* colors);
  bool copyKeyColors(int bits, void* colors) const;
  bool storeAlphas(Model model, unsigned char const* alphas);
  bool copyAlphas(Model model, unsigned char* alphas) const;

  Model model_;
  int count_ = 0;
  int keyBits_ = 0;
  std::vector<std::uint8_t> bytes_;
};

}  // namespace Orvi
