/*
 * Finds objects by walking a list of used nodes; freed nodes wait in a second list with their ids.
 * Both are linked right behind their head, so the newest comes first. No method takes the mutex
 * itself: callers put lockList and unlockList around their calls.
 */
#include "core/runtime/MacIdList.h"

namespace Orvi {

void ListNode::append(ListNode* node) {
  node->previous_ = this;
  node->next_ = next_;
  if (next_) next_->previous_ = node;
  next_ = node;
}

void ListNode::prepend(ListNode* node) {
  node->next_ = this;
  node->previous_ = previous_;
  if (previous_) previous_->next_ = node;
  previous_ = node;
}

void ListNode::remove() {
  if (previous_) previous_->next_ = next_;
  if (next_) next_->previous_ = previous_;
  previous_ = next_ = nullptr;
}

MacIdList::MacIdList(int maximumCount) : maximumCount_(maximumCount) {}

MacIdList::~MacIdList() {
  // Deletes the nodes only; the objects stay with whoever added them.
  for (ListNode* head : {&used_, &free_})
    while (ListNode* const node = head->next()) {
      node->remove();
      delete node;
    }
}

// Reuses a freed node with its id before it makes a new one: add gives 1, then 2; after remove(1)
// the next add gives 1 again.
int MacIdList::add(void* object) {
  ListNode* node = free_.next();
  if (node) {
    node->remove();
  } else {
    node = new ListNode;
    node->id = ++lastId_;
  }
  node->object = object;
  used_.append(node);
  ++usedCount_;
  return node->id;
}

void* MacIdList::get(int id) const {
  ListNode* const node = find(id);
  return node ? node->object : nullptr;
}

void* MacIdList::remove(int id) {
  ListNode* const node = find(id);
  if (!node) return nullptr;
  node->remove();
  free_.append(node);
  --usedCount_;
  return node->object;
}

void* MacIdList::operator[](int n) const {
  if (n < 0) return nullptr;
  ListNode* node = used_.next();
  while (node && n-- > 0) node = node->next();
  return node ? node->object : nullptr;
}

int MacIdList::numInList() const { return usedCount_; }

int MacIdList::maxInList() const { return maximumCount_; }

void MacIdList::lockList() { mutex_.lock(); }

void MacIdList::unlockList() { mutex_.unlock(); }

ListNode* MacIdList::find(int id) const {
  ListNode* node = used_.next();
  while (node && node->id != id) node = node->next();
  return node;
}

}  // namespace Orvi
