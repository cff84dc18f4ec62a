#pragma once

#include <cstdint>
#include <mutex>

#include "core/runtime/MacMutexLock.h"

namespace Orvi {

class ListNode {
 public:
  ListNode(void* newObject, int newId) : object(newObject), id(newId) {}

  ListNode* next() const { return next_; }
  ListNode* previous() const { return previous_; }
  /// Links a node after this one.
  void append(ListNode* node);
  /// Links a node before this one.
  void prepend(ListNode* node);
  /// Unlinks this node.
  void remove();

  void* object;
  std::int32_t id;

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
  void* get(int id) const;
  /// Null when the id isn't listed.
  void* remove(int id);
  /// The last added first.
  void* operator[](int n) const;
  int numInList() const;
  int maxInList() const;

  void lockList();
  void unlockList();

 private:
  ListNode* find(int id) const;

  ListNode* used_ = nullptr;
  ListNode* free_ = nullptr;
  std::int32_t usedCount_ = 0;
  std::int32_t freeCount_ = 0;
  std::int32_t maximumCount_;
  std::int32_t lastId_ = 0;
  MacMutexLock mutex_;
};

}  // namespace Orvi
