#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "core/base/Size.h"
#include "formats/JPEG2000/Jp2GeoReference.h"
#include "formats/JPEG2000/Jp2Rows.h"
#include "formats/JPEG2000/Jp2Source.h"

/// What a file around JPEG 2000 data says of the image, which then goes before the JP2
/// header.
struct Jp2Embedding {
  Orvi::Size size = {};
  Jp2Samples samples = Jp2Samples::Scaled;
  bool hasPalette = false;
  bool hasColours = false;  // neither channel order nor sYCC are applied
};

/// Any area of a JP2 file or a bare code stream at any size, line by line in 8-bit
/// samples. A JP2 header's palette, channel order and sYCC are applied. It keeps what it
/// decoded last, so that setting one small view after another is cheap. It serves one
/// thread at a time.
class Jp2View {
 public:
  /// Pixels of the image; the right and the bottom ones belong to it.
  struct Area {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(Area const&) const = default;
  };

  /// Null when it isn't JPEG 2000 or its headers are damaged.
  static std::unique_ptr<Jp2View> open(Orvi::FileSpecifier const& file);
  static std::unique_ptr<Jp2View> open(std::unique_ptr<Jp2Source> source,
                                       Jp2Embedding const& embedding = {});

  Orvi::Size size() const;
  /// A palette counts as the bands that it gives.
  int numBands() const { return static_cast<int>(bands_.size()); }
  /// Whether the header says so; the bands are delivered as they are then.
  bool isCmykOrLab() const { return boxes_.isCmykOrLab; }
  /// None when no box has one that can be understood.
  std::optional<Jp2GeoReference> readGeoReference();

  /// Starts at the top of `area`, delivered at the size `output`. Bands count from 0, in
  /// any order. False for an area outside the image, an unknown band or no output; then
  /// there are no lines.
  bool setView(std::span<int const> bands, Area const& area, Orvi::Size output);
  /// Makes that line of the output the next one.
  void seekLine(int line) { nextLine_ = line; }
  /// Fills a line of the output's width for each band of the view, and moves on. False,
  /// with the lines cleared, when they can't be decoded; false too without such a line.
  bool readLine(std::span<std::uint8_t* const> lines);
  /// The same for a view of three bands, as pixels of these and an alpha of 255.
  bool readLineRgba(std::uint8_t* pixels);

 private:
  /// The samples that one of the output is the mean of. Those between the first and the
  /// last count fully.
  struct Reach {
    std::int64_t first, last;
    float firstWeight, lastWeight, total;

    Reach(std::int64_t index, std::int64_t samples, std::int64_t outputs);
    float weightOf(std::int64_t sample) const {
      return sample == first ? firstWeight : sample == last ? lastWeight : 1;
    }
  };

  Jp2View(std::unique_ptr<Jp2Source> source, Jp2Boxes boxes,
          Jp2Embedding const& embedding);
  /// Whether the header says sYCC, and the first three bands are delivered as RGB.
  bool convertsYcc() const;
  void chooseWindow();
  void scaleLine(int line, std::span<std::uint8_t* const> lines);

  std::unique_ptr<Jp2Source> const source_;
  Jp2Boxes const boxes_;
  Jp2CodeStream codeStream_;
  std::vector<Jp2Boxes::Band> const bands_;
  Jp2Rows rows_;

  std::vector<int> viewBands_;  // empty: no view is set
  Area area_;
  Orvi::Size output_;
  int nextLine_ = 0;
  Jp2Rect window_;              // what is decoded for the area
  std::vector<Reach> columns_;  // of the output; empty when it is the window as it is
  std::vector<std::uint8_t> windowRow_;
  std::vector<float> sums_;
  std::vector<std::uint8_t> colourLines_;
};
