/*
 * Keeps object pointers in a vector and uses their index as id. Removal only clears a slot, so the
 * other ids stay valid, and add may hand out a freed id again. The list doesn't lock by itself.
 */
#include "core/base/IdList.h"

#include <algorithm>

#include "core/session/ORVISession.h"

namespace Orvi {

IdList::IdList(int maximumCount) : maximumCount_(maximumCount) {}

IdList::~IdList() = default;

unsigned int IdList::add(void* object) {
  // The hint is the slot freed last, or past the end, so that few additions search.
  if (nextHint_ < slots_.size()) {
    auto slot = slots_.begin() + nextHint_;
    // After a reuse the hint still names the slot just filled, so another free one is searched
    // for.
    if (*slot) slot = std::find(slots_.begin(), slots_.end(), nullptr);
    if (slot != slots_.end()) {
      *slot = object;
      --freeSlots_;
      return static_cast<unsigned int>(slot - slots_.begin());
    }
  }
  slots_.push_back(object);
  nextHint_ = static_cast<std::uint32_t>(slots_.size());
  return nextHint_ - 1;
}

void IdList::remove(void* object) {
  auto const slot = std::find(slots_.begin(), slots_.end(), object);
  if (object && slot != slots_.end())
    remove(static_cast<unsigned int>(slot - slots_.begin()));
}

unsigned int IdList::remove(unsigned int id) {
  // The id must be in use: a second removal would count the slot as free twice and make numInList
  // too small.
  slots_[id] = nullptr;
  nextHint_ = id;
  ++freeSlots_;
  return id;
}

void* IdList::get(unsigned int id) const {
  return id < slots_.size() ? slots_[id] : nullptr;
}

void* IdList::operator[](int n) const {
  // Without gaps the position is the id. With slots A, null, C the loop is needed: position 1
  // gives C, whose id is 2.
  if (freeSlots_ == 0) return n >= 0 ? get(static_cast<unsigned int>(n)) : nullptr;
  for (void* object : slots_)
    if (object && n-- == 0) return object;
  return nullptr;
}

int IdList::numInList() const { return static_cast<int>(slots_.size() - freeSlots_); }

int IdList::maxInList() const { return maximumCount_; }

void IdList::initializeLocking() {
  if (!mutex_) mutex_.reset(ORVISession::Session()->runTime()->newMutexLock());
}

void IdList::lockList() {
  if (mutex_) mutex_->claim();
}

void IdList::unlockList() {
  if (mutex_) mutex_->release();
}

}  // namespace Orvi
