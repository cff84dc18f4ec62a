/*
 * Uses a client's 256 entries as the tone curve, cut at the levels.
 */
#include "filters/adjust/UserTableAdjuster.h"

namespace InternalFilters {

using namespace Orvi;
using namespace OrviFilters;

void UserTableAdjuster::setTable(unsigned char const* table) {
  userTable_ = tableFrom(table, 256);
  rebuild();
}

bool UserTableAdjuster::hasAdjustment() const {
  return hasLevels() || userTable_ != identityTable;
}

UserTableAdjuster* UserTableAdjuster::clone() const {
  return new UserTableAdjuster(*this);
}

// userTable_ itself stays uncut, so widening the levels later brings the hidden entries back.
ByteTable UserTableAdjuster::makeTable() const { return cutAtLevels(userTable_); }

}  // namespace InternalFilters
