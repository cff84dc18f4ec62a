#pragma once

#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/base/Resample.h"
#include "core/base/Size.h"
#include "core/image/Ink.h"
#include "core/model/DataModel.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

class Image;

struct ResampleFilter {
  /// How many input samples one output sample may draw on.
  static int minimumInputWidth(int inputLength, int outputLength,
                               Resample::FilterTypes type);
};

/// Whether the fast mode may leave out pixels of an image instead of mixing them all.
bool isThinnedOut(DataModel const& model, Size const& image);

/// The input brought to the size `target`: the input itself when it has that size, a
/// chain that owns it, or null when its data model can't be resampled; then the input is
/// untouched and the caller's. What throws has deleted the input, except an
/// `ImageFilterException` with "No valid inputs".
///
/// `fast` mixes nearest-neighbour steps in: from 0.38 to 1.5 times the size, pixels are
/// only picked. From a tenth on, it mixes means of blocks, or some pixels of the largest
/// images. `alphaAware` resamples a grey input that has translucent entries as RGBA.
/// Without `keepDataModel` a client's own colours become known ones. `noData` marks
/// missing samples of 32-bit floats, plain or grey, and must be null for others.
///
/// Bits that get smaller are taken for a drawing, whose dark lines stay dark; `ink` says
/// otherwise. `whole` is the size of the image that the input is a part of: its parts are
/// to look alike.
RowProviderInterface* newResampleFilter(RowProviderInterface* input, Size const& target,
                                        Resample::FilterTypes type, bool fast,
                                        bool alphaAware, bool keepDataModel,
                                        ImagePixel const* noData);
RowProviderInterface* newResampleFilter(RowProviderInterface* input, Size const& target,
                                        Resample::FilterTypes type, bool fast,
                                        bool alphaAware, bool keepDataModel,
                                        ImagePixel const* noData, Ink ink,
                                        Size const& whole = {});

/// A region of an image at the size `target`, read at a reduced resolution where its file
/// has one. Nobody tells this what means "no data": it is mixed into the heights beside
/// holes. Scaled reads and views know it. This and the next two answer null for an image
/// that holds nothing.
RowProviderInterface* newResampleFilter(Image const* image, Size const& regionSize,
                                        Offset const& regionOffset,
                                        Resample::FilterTypes type, bool fast,
                                        bool alphaAware, Size const& target);

/// The input scaled by nearest neighbour, the input itself when it has the size `target`,
/// or null when `target` is empty or the input not valid; then the input is untouched and
/// the caller's. `ink` is that of bits, as above.
RowProviderInterface* newScaleFilter(RowProviderInterface* input, Size const& target);
RowProviderInterface* newScaleFilter(RowProviderInterface* input, Size const& target,
                                     Ink ink);

/// A region of an image scaled by nearest neighbour.
RowProviderInterface* newScaleFilter(Image const* image, Size const& regionSize,
                                     Offset const& regionOffset, Size const& target);

/// A whole image scaled by nearest neighbour.
RowProviderInterface* newScaleFilter(Image const* image, Size const& target);

}  // namespace Orvi
