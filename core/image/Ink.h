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
/// black edge. Reads or skips the rows, up to the first that can't be read. Others
/// have none, and are left alone.
Ink inkOf(RowProviderInterface& rows);

/// Whether an ink counts when rows of the model are resized: only for bits that become
/// fewer.
bool hasInk(DataModel const& model, Size const& from, Size const& to);

/// What rows of the image are to be resized with.
Ink inkFor(ImageRep const& image, Size const& from, Size const& to);

}  // namespace Orvi
