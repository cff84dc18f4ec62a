/*
 * Keeps the file layout of the pixels and the tile and strip sizes that go with it. Sizes and
 * defaults are stored apart, and the choice between them is made on each read, so a default set
 * later still shows as long as no own size was set.
 */
#include "core/property/FormatCodecDataOrganization.h"

namespace Orvi {

namespace {

// Anything below 1 counts as unset: -1 with a default of 256 gives 256. If the default is unset
// too, the result is -1.
int setOrDefault(int value, int defaultValue) { return value < 1 ? defaultValue : value; }

}  // namespace

FormatCodecDataOrganization::FormatCodecDataOrganization(Organization organization)
    : defaultOrganization_(organization), organization_(organization) {
  identifier_ = DataOrganizationProperty;
  dataType_ = StructuredValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecDataOrganization::clone() const {
  return new FormatCodecDataOrganization(*this);
}

FormatCodecDataOrganization::Organization FormatCodecDataOrganization::getOrganization()
    const {
  return organization_;
}

bool FormatCodecDataOrganization::setOrganization(Organization organization) {
  organization_ = organization;
  return true;
}

bool FormatCodecDataOrganization::getTileDimensions(int& width, int& height) {
  width = setOrDefault(tileWidth_, defaultTileWidth_);
  height = setOrDefault(tileHeight_, defaultTileHeight_);
  return true;
}

bool FormatCodecDataOrganization::setTileDimensions(int width, int height) {
  // Both sides are checked before either is stored, so 256 by 0 is refused and the old pair stays.
  if (width < 1 || height < 1) return false;
  tileWidth_ = width;
  tileHeight_ = height;
  return true;
}

bool FormatCodecDataOrganization::getRowsPerStrip(int& rows) {
  rows = setOrDefault(rowsPerStrip_, defaultRowsPerStrip_);
  return true;
}

bool FormatCodecDataOrganization::setRowsPerStrip(int rows) {
  if (rows < 1) return false;
  rowsPerStrip_ = rows;
  return true;
}

void FormatCodecDataOrganization::setDefaultTileDimensions(int width, int height) {
  if (width < 1 || height < 1) return;
  defaultTileWidth_ = width;
  defaultTileHeight_ = height;
}

void FormatCodecDataOrganization::setDefaultRowsPerStrip(int rows) {
  if (rows > 0) defaultRowsPerStrip_ = rows;
}

}  // namespace Orvi
