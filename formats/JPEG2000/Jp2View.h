#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "core/base/Size.h"
#include "formats/JPEG2000/Jp2Image.h"
#include "formats/JPEG2000/Jp2Rows.h"

/// Any area of a JP2 file or a bare code stream at any size, line by line in 8-bit
/// samples. A JP2 header's palette, channel order and sYCC are applied. What it decoded
/// last is kept for all views of the image, so that one small view after another is
/// cheap. It serves one thread at a time.
class Jp2View {
 public:
  /// Pixels of the image; the right and the bottom ones belong to it.
  struct Area {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(Area const&) const = default;
  };

  /// Of an image that no other view has. Null where `Jp2Image::open` answers null.
  static std::unique_ptr<Jp2View> open(std::unique_ptr<Jp2Source> source,
                                       Jp2Embedding const& embedding = {});
  explicit Jp2View(std::shared_ptr<Jp2Image const> image);

  Orvi::Size size() const { return image_->size(); }
  int numBands() const { return static_cast<int>(image_->bands().size()); }

  /// Starts at the top of `area`, delivered at the size `output`. Bands count from 0, in
  /// any order. False for an area outside the image, an unknown band or no output; then
  /// there are no lines.
  bool setView(std::span<int const> bands, Area const& area, Orvi::Size output);
  /// Makes that line of the output the next one.
  void seekLine(int line) { nextLine_ = line; }
  /// The host reads no further, for now. Any thread can tell.
  void rest() { rows_.rest(); }
  /// Fills a line of the output's width for each band of the view, and moves on. False,
  /// with the lines cleared, when they can't be decoded; false too without such a line.
  bool readLine(std::span<std::uint8_t* const> lines);
  /// The same for a view of three bands, as pixels of these and an alpha of 255.
  bool readLineRgba(std::uint8_t* pixels);

 private:
  /// The region along one side, and the samples of a reduction that are centred in it.
  struct Side {
    std::int64_t pixels, outputs;
    std::int64_t step;  // pixels from one sample to the next
    std::int64_t lead;  // and from the edge to the first one
    std::int64_t samples;
    bool endsWithImage;

    /// Whether each output is the sample of its number.
    bool isExact() const { return pixels == outputs * step; }
  };
  /// The samples that one of the output is the mean of. Those between the first and the
  /// last count fully.
  struct Reach {
    std::int64_t first, last;
    float firstWeight, lastWeight, total;

    Reach(int output, Side const& side);
    float weightOf(std::int64_t sample) const {
      return sample == first ? firstWeight : sample == last ? lastWeight : 1;
    }
  };

  void chooseWindow();
  void scaleLine(int line, std::span<std::uint8_t* const> lines);

  std::shared_ptr<Jp2Image const> const image_;
  Jp2Rows rows_;

  std::vector<int> viewBands_;  // empty: no view is set
  Area area_;
  Orvi::Size output_;
  int nextLine_ = 0;
  Jp2Rect window_;  // of samples
  Side height_;
  std::vector<Reach> columns_;  // of the output; empty when it is the samples as they are
  std::vector<std::uint8_t> sampleRow_;
  std::vector<float> sums_;
  std::vector<std::uint8_t> colourLines_;
};
