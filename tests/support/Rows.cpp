/*
 * Serves rows from memory in order, with spans and a failure on request, and drains a provider
 * into one vector. getNextRow() moves on by a row and puts the spans back to the first, so spans
 * are asked for after their row. The live count goes up in the constructor and down in the
 * destructor.
 */
#include "tests/support/Rows.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <random>
#include <utility>

#include "core/base/DataBuffer.h"
#include "core/base/ORVIException.h"
#include "core/base/StringBuffer.h"

namespace testsupport {
namespace {

std::atomic<int> aliveRows = 0;

}  // namespace

// Keeps a clone, so the caller's model may go first.
MemoryRows::MemoryRows(Orvi::Size size, Orvi::DataModel const& model,
                       std::vector<std::uint8_t> rows)
    : size_(size), model_(model.clone()), rows_(std::move(rows)) {
  ++aliveRows;
}

MemoryRows::~MemoryRows() { --aliveRows; }

MemoryRows& MemoryRows::withSpans(std::vector<Span> spans) {
  spans_ = std::move(spans);
  return *this;
}

MemoryRows& MemoryRows::failingAt(int row) {
  failingRow_ = row;
  return *this;
}

int MemoryRows::alive() { return aliveRows; }

void MemoryRows::getNextRow(Orvi::DataBuffer& row) {
  // The exception is thrown as a pointer and must be caught as one. nextRow_ stays, so another
  // call throws again.
  if (nextRow_ == failingRow_ || nextRow_ >= size_.height)
    throw new Orvi::ORVIException(Orvi::AsciiStringBuffer("No such row"));
  std::size_t const bytes = bytesPerRow();
  // With 4 bytes a row and 10 given, row 2 starts at 8 and gets 2 bytes; row 3 starts at 10 and
  // gets none. The memset leaves the rest 0.
  std::size_t const start = std::min(nextRow_ * bytes, rows_.size());
  std::size_t const given = std::min(bytes, rows_.size() - start);
  std::memset(row.dataPtr(), 0, bytes);
  std::copy_n(rows_.data() + start, given, row.dataPtr());
  ++nextRow_;
  nextSpan_ = 0;
}

int MemoryRows::rowsRemaining() { return size_.height - nextRow_; }
Orvi::Size MemoryRows::size() const { return size_; }
Orvi::DataModel const* MemoryRows::dataModel() const { return model_.get(); }
bool MemoryRows::hasSpanInfo() const { return !spans_.empty(); }

bool MemoryRows::getNextSpan(int& start, int& count) {
  // Without spans the full width counts as one, given anew on each call, so callers stop after
  // numSpans() and don't wait for false.
  if (spans_.empty()) {
    start = 0;
    count = size_.width;
    return true;
  }
  if (nextSpan_ == spans_.size()) return false;
  start = spans_[nextSpan_].start;
  count = spans_[nextSpan_].count;
  ++nextSpan_;
  return true;
}

void MemoryRows::restartSpans() { nextSpan_ = 0; }

int MemoryRows::numSpans() {
  return spans_.empty() ? 1 : static_cast<int>(spans_.size());
}

int MemoryRows::bytesPerRow() const {
  return Orvi::DataModel::bytesPerRow(size_.width, model_->bitsPerPixel());
}

bool MemoryRows::isValid() const { return true; }

// Owns the provider, so it is deleted even if a row throws.
std::vector<std::uint8_t> collectRows(
    std::unique_ptr<Orvi::RowProviderInterface> provider) {
  std::size_t const bytes = provider->bytesPerRow();
  std::vector<std::uint8_t> rows;
  Orvi::DataBuffer row(static_cast<int>(bytes));
  while (provider->rowsRemaining() > 0) {
    provider->getNextRow(row);
    rows.insert(rows.end(), row.dataPtr(), row.dataPtr() + bytes);
  }
  return rows;
}

std::vector<std::uint8_t> randomBytes(std::size_t count, unsigned seed) {
  std::mt19937 random(seed);
  std::vector<std::uint8_t> bytes(count);
  // The C++ standard fixes the sequence of mt19937, so the bytes are the same on each platform
  // too.
  for (auto& byte : bytes) byte = static_cast<std::uint8_t>(random() >> 11);
  return bytes;
}

}  // namespace testsupport
