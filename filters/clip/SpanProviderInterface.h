#pragma once

#include <cstdint>

#include "core/base/BoundingBox.h"

namespace OrviFilters {

/// A shape that tells its spans row by row, from its row 0, for a SpanFilter.
class SpanProviderInterface {
 public:
  /// How the shape joins those before it.
  enum Mode : std::int32_t { Union, Intersection };

  virtual ~SpanProviderInterface() = default;
  /// The copy is the caller's.
  virtual SpanProviderInterface* clone() const = 0;
  virtual Mode mode() = 0;
  /// Goes to row 0.
  virtual void begin() = 0;
  /// Gives up what it holds while it runs.
  virtual void end() = 0;
  /// False once it has passed the last row.
  virtual bool nextRow() = 0;
  virtual int numRows() = 0;
  /// From left to right. Ask numSpans() times, and skip the answers false.
  virtual bool getNextSpan(int& start, int& count) = 0;
  virtual int numSpans() = 0;
  virtual Orvi::BoundingBox bounds() const = 0;
};

}  // namespace OrviFilters
