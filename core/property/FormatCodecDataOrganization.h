/*
 * Declares the layout property of a frame: the kind of layout, plus tile and strip sizes with
 * fallbacks.
 */
#pragma once

#include <cstdint>

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// How the pixels lie in the file. Sizes that aren't set are -1 and give way to their
/// defaults.
class FormatCodecDataOrganization : public FormatCodecPropertyInterface {
 public:
  enum Organization : std::int32_t { SingleStrip = 0, Tiles = 1, Strips = 2 };

  explicit FormatCodecDataOrganization(Organization organization);

  FormatCodecPropertyInterface* clone() const override;
  virtual Organization getOrganization() const;
  virtual bool setOrganization(Organization organization);
  // Returns true even when neither a size nor a default was set; width and height are then -1.
  virtual bool getTileDimensions(int& width, int& height);
  virtual bool setTileDimensions(int width, int height);
  virtual bool getRowsPerStrip(int& rows);
  virtual bool setRowsPerStrip(int rows);

  // Sizes below 1 are ignored without notice, where the setters above return false.
  void setDefaultTileDimensions(int width, int height);
  void setDefaultRowsPerStrip(int rows);

 protected:
  int tileWidth_ = -1;
  int defaultTileWidth_ = -1;
  int tileHeight_ = -1;
  int defaultTileHeight_ = -1;
  int rowsPerStrip_ = -1;
  int defaultRowsPerStrip_ = -1;
  // setOrganization leaves this as constructed and changes only organization_.
  Organization defaultOrganization_;
  Organization organization_;
};

}  // namespace Orvi
