#pragma once

#include <cstdint>

#include "core/base/Size.h"
#include "core/model/BitonalModel.h"

namespace Orvi {

class ImageRep;
class RowProviderInterface;

/// What an image of bits is drawn with. Thin lines of it survive when the image gets
/// smaller.
enum class Ink : std::uint8_t {
  Dark,   ///< on a light or clear ground, as text and plans
  Light,  ///< on a dark ground, as negatives
  None    ///< half is dark, as in dithered photos
};

/// The bits that ink sets. Where only one can be seen it is the dark one; so is 1 where
/// the model doesn't tell.
int bitOf(Ink ink, BitonalModel const& model);

/// The ink of rows of bits, by the middle of each of 8 x 8 fields: many scans have a
/// black edge. Reads or passes over the rows, up to the first that can't be read.
Ink inkOf(RowProviderInterface& rows, BitonalModel const& model);

/// What rows of the image are to be resized with. Only bits that become fewer have an
/// ink. The image keeps it until much of it is written.
Ink inkFor(ImageRep const& image, Size const& from, Size const& to);

}  // namespace Orvi
