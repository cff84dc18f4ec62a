#pragma once

#include <memory>
#include <span>

#include "core/base/ImagePixel.h"
#include "core/model/DataModel.h"

namespace Orvi {

/// Moves pixels by a part of a pixel: each gives that part of itself up and receives as
/// much of its neighbour. Colours of whole numbers count as much as they can be seen.
class PixelMixer {
 public:
  virtual ~PixelMixer() = default;

  /// Whether moving by this part changes pixels at all.
  virtual bool changes(double part) const = 0;
  /// `to` lies apart from the others.
  virtual void mix(unsigned char* to, unsigned char const* pixels,
                   unsigned char const* neighbours, int count, double part) const = 0;

  /// The part for each column of the rows that `mixColumns` takes, none below 0.
  virtual void setParts(std::span<double const> parts) = 0;
  virtual void mixColumns(unsigned char* to, unsigned char const* pixels,
                          unsigned char const* neighbours) const = 0;

  /// Whether pixels can be missing: those never mix with others.
  virtual bool hasGaps() const { return false; }
};

/// The pixels that are mixed in different ways. Data are grey of more than 8 bits,
/// elevations and plain data.
enum class PixelKind {
  None,
  Gray,
  Rgb,
  Data16u,
  Data16s,
  Data32u,
  Data32s,
  Data32f,
  Half,
  Rgb16i,
  Rgb16f,
  Rgb32f
};

/// The kind that pixels of a model are, or are converted to.
PixelKind pixelKindOf(DataModel const& model);

/// For pixels as the model has them; null when those only stand for others. Integers are
/// limited to the bits that it uses. Data with the value of `missing`, which may be null,
/// are missing: of two pixels of which one is missing the nearer is the result.
std::unique_ptr<PixelMixer> newPixelMixer(PixelKind kind, DataModel const& model,
                                          ImagePixel const* missing);

}  // namespace Orvi
