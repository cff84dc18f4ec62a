#pragma once

#include <memory>

#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/base/Orientation.h"
#include "core/base/Size.h"
#include "core/model/DataModel.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// Rows on their way into an image, in its model and clipped to it.
///
/// What is transparent is decided by the rows as the client gave them. Those that become
/// 8-bit colours with an alpha are laid over the image. All others show what is at least
/// half visible: those that keep their values by a key, the rest by spans. Bits that are
/// all opaque are transparent where they are 0.
class PasteInput {
 public:
  /// Takes over the rows. Throws `ImageException` 1 with the text when they can't be
  /// converted.
  PasteInput(RowProviderInterface* input, DataModel const& model, Size const& image,
             Orientation orientation, Offset const& offset, char const* text,
             bool transparent = false);

  /// False when nothing lands inside the image.
  explicit operator bool() const { return rows_ != nullptr; }
  RowProviderInterface* rows() const { return rows_.get(); }
  RowProviderInterface* release() { return rows_.release(); }
  /// Where the first of them land.
  Offset const& offset() const { return offset_; }

  /// Whether the blitters take the key, or draw deep colours in full.
  bool hasKey() const { return hasKey_; }
  ImagePixel const& key() const { return key_; }

 private:
  bool makeKey(bool isComplemented);

  std::unique_ptr<RowProviderInterface> rows_;
  Offset offset_;
  bool hasKey_ = false;
  ImagePixel key_;
};

}  // namespace Orvi
