#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "core/base/Size.h"
#include "formats/JPEG2000/Jp2Boxes.h"
#include "formats/JPEG2000/Jp2CodeStream.h"
#include "formats/JPEG2000/Jp2GeoReference.h"
#include "formats/JPEG2000/Jp2Source.h"

/// What a file around JPEG 2000 data says of the image, which then goes before the JP2
/// header.
struct Jp2Embedding {
  Orvi::Size size = {};
  Jp2Samples samples = Jp2Samples::Scaled;
  bool hasPalette = false;
  bool hasColours = false;  // neither channel order nor sYCC are applied
};

/// An open JP2 file or bare code stream, and what is known of it. Several threads can
/// read one that is a file, each through a view of its own.
class Jp2Image {
 public:
  /// Null when it isn't JPEG 2000 or its headers are damaged.
  static std::shared_ptr<Jp2Image const> open(Orvi::FileSpecifier const& file);
  static std::shared_ptr<Jp2Image const> open(std::unique_ptr<Jp2Source> source,
                                              Jp2Embedding const& embedding = {});
  Jp2Image(Jp2Image const&) = delete;
  Jp2Image& operator=(Jp2Image const&) = delete;
  ~Jp2Image();

  Orvi::Size size() const;
  /// A palette counts as the bands that it gives.
  std::vector<Jp2Boxes::Band> const& bands() const { return bands_; }
  Jp2Samples samples() const { return samples_; }
  /// Whether the header says so; the bands are delivered as they are then.
  bool isCmykOrLab() const { return boxes_.isCmykOrLab; }
  /// Whether the header says sYCC, and the first three bands are delivered as RGB.
  bool convertsYcc() const;
  /// None when no box has one that can be understood.
  std::optional<Jp2GeoReference> readGeoReference() const;

  Jp2CodeStream const& codeStream() const { return codeStream_; }
  /// Before anything else is asked of the tiles. They are looked for once.
  void findTiles() const;

 private:
  Jp2Image(std::unique_ptr<Jp2Source> source, Jp2Boxes boxes,
           Jp2Embedding const& embedding);

  std::unique_ptr<Jp2Source> const source_;
  Jp2Boxes const boxes_;
  Jp2Samples const samples_;
  mutable std::once_flag tilesFound_;
  mutable Jp2CodeStream codeStream_;
  std::vector<Jp2Boxes::Band> const bands_;
};
