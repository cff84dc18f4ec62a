#pragma once

#include <cstdint>
#include <memory>

#include "core/base/ImagePixel.h"
#include "core/pipeline/ImageFilterException.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// The base of every stage of a pipeline that has inputs. It owns them.
///
/// A filter connects its inputs and calls init in its constructor, then delivers the
/// rows: getNextRow and rowsRemaining are left to it.
class ImageFilter : public RowProviderInterface {
 public:
  ImageFilter();
  ImageFilter(ImageFilter const&) = delete;
  ImageFilter& operator=(ImageFilter const&) = delete;
  ~ImageFilter() override;

  Size size() const override;
  DataModel const* dataModel() const override;
  bool hasSpanInfo() const override;
  bool getNextSpan(int& firstColumn, int& numPixels) override;
  void restartSpans() override;
  int numSpans() override;
  int bytesPerRow() const override;
  bool isValid() const override;
  /// Maps a colour as the inputs have it to the colour this filter makes of it.
  virtual void convertColor(ImagePixel& color) const;

  /// Appends the input, converted to the wanted model in at most one step, and puts what
  /// was appended in the caller's pointer. False when no conversion exists: then nothing
  /// was appended, and the input is still the caller's.
  bool connectInput(RowProviderInterface*& input, DataModel const& wanted);
  /// Appends the input as it is.
  bool connectInput(RowProviderInterface*& input);
  /// The same when its model is of the wanted one's type; others are converted.
  bool connectAs(RowProviderInterface*& input, DataModel const& wanted);

  /// The output has this size and the model of the only input.
  void init(Size const& size);
  void init(Size const& size, DataModel const& model);

  int numInputs() const;
  /// Throws "No valid inputs" when there are none; otherwise `index` isn't checked.
  RowProviderInterface* input(int index) const;

 private:
  static constexpr std::int32_t roomInside = 5;

  void requireInit() const;
  void requireNoInit() const;
  void makeRoom();
  /// The only input when its columns are those of the output, else null.
  RowProviderInterface* spanSource() const;

  RowProviderInterface* inside_[roomInside] = {};
  RowProviderInterface** inputs_ = inside_;
  std::int32_t capacity_ = roomInside;
  std::int32_t numInputs_ = 0;
  std::unique_ptr<DataModel> model_;
  Size size_;
};

}  // namespace Orvi
