#pragma once

#include <cstdint>
#include <mutex>

namespace Orvi {

/// A node of a doubly linked list.
class ListNode {
 public:
  ListNode* next() const { return next_; }
  ListNode* previous() const { return previous_; }
  /// Links a node after this one.
  void append(ListNode* node);
  /// Links a node before this one.
  void prepend(ListNode* node);
  /// Unlinks this node.
  void remove();

  void* object = nullptr;
  std::int32_t id = 0;

 private:
  ListNode* previous_ = nullptr;
  ListNode* next_ = nullptr;
};

/// Objects by id, from 1; the id freed last is given out first.
class MacIdList {
 public:
  explicit MacIdList(int maximumCount);
  MacIdList(MacIdList const&) = delete;
  MacIdList& operator=(MacIdList const&) = delete;
  ~MacIdList();

  int add(void* object);
  /// Null when the id isn't listed, as for `remove`.
  void* get(int id) const;
  void* remove(int id);
  /// The last added first.
  void* operator[](int n) const;
  int numInList() const;
  int maxInList() const;

  void lockList();
  void unlockList();

 private:
  ListNode* find(int id) const;

  // Both lists start with a node of their own that holds nothing.
  ListNode used_;
  ListNode free_;
  std::int32_t usedCount_ = 0;
  std::int32_t maximumCount_;
  std::int32_t lastId_ = 0;
  std::mutex mutex_;
};

}  // namespace Orvi
