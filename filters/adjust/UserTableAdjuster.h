#pragma once

#include "filters/adjust/TonalAdjuster.h"

namespace InternalFilters {

/// A table of the client's. The levels cut it and don't stretch it.
class UserTableAdjuster : public TonalAdjuster {
 public:
  /// Copies 256 entries.
  void setTable(unsigned char const* table);

  bool hasAdjustment() const override;
  UserTableAdjuster* clone() const override;

 private:
  OrviFilters::ByteTable makeTable() const override;

  OrviFilters::ByteTable userTable_ = OrviFilters::identityTable;
};

}  // namespace InternalFilters
