#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "core/codec/FormatCodecException.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/codec/SubRegionRowIteratorInterface.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "tests/support/Bytes.h"
#include "tests/support/Thrown.h"

namespace testsupport {

/// A frame as its codec delivers it, with the file that it needs. For files and streams
/// of any kind; where a test has the bytes of one file, `CodecFileTest` opens them.
struct OpenFrame {
  OpenFrame(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& name,
            int index = 0, Orvi::FindFileInterface* finder = nullptr);
  OpenFrame(Orvi::ImageFormatCodec const& codec, std::filesystem::path const& path,
            int index = 0, Orvi::FindFileInterface* finder = nullptr);
  /// Takes the file, which may be null.
  explicit OpenFrame(Orvi::ReadImageFileInterface* opened, int index = 0);

  /// Samples of all rows. None without a frame or rows.
  template <typename Sample = std::uint8_t>
  std::vector<Sample> pixels() const {
    auto const iterator = rowIterator();
    return iterator ? pixels<Sample>(*iterator) : std::vector<Sample>();
  }
  /// Those of a region; its end is inclusive.
  Bytes pixels(int top, int left, int bottom, int right) const;
  template <typename Sample = std::uint8_t>
  std::vector<Sample> pixels(Orvi::RowIteratorInterface& iterator) const {
    Bytes bytes;
    read(iterator, bytes);
    return samplesOf<Sample>(bytes);
  }
  /// Those of the rows before the one that must turn out to be corrupt.
  template <typename Sample = std::uint8_t>
  std::vector<Sample> pixelsBeforeDamage() const {
    Bytes bytes;
    EXPECT_EQ(
        typeThrownBy<Orvi::FormatCodecException>([&] { read(*rowIterator(), bytes); }),
        Orvi::FormatCodecException::CorruptFile);
    return samplesOf<Sample>(bytes);
  }
  /// Adds row after row, so that those before one that throws are there.
  void read(Orvi::RowIteratorInterface& iterator, Bytes& bytes) const;
  void expectRegionsOfTheWhole() const;

  /// Null without a frame, or when its rows are of another kind.
  template <typename Iterator = Orvi::RowIteratorInterface>
  std::unique_ptr<Iterator> rowIterator() const {
    std::unique_ptr<Orvi::RowIteratorInterface> all(frame ? frame->getRowIterator()
                                                          : nullptr);
    if (!dynamic_cast<Iterator*>(all.get())) return nullptr;
    return std::unique_ptr<Iterator>(static_cast<Iterator*>(all.release()));
  }

  Bytes palette() const;

  /// Copies of all properties of that class.
  template <typename Property = Orvi::FormatCodecPropertyInterface>
  std::vector<std::unique_ptr<Property>> properties() const {
    std::unique_ptr<Orvi::FormatCodecPropertySetIterator> const list(
        frame->newPropertySetIterator());
    std::vector<std::unique_ptr<Property>> all;
    for (list->start(); !list->endOfList(); list->step())
      if (dynamic_cast<Property*>(list->openProperty()))
        all.emplace_back(dynamic_cast<Property*>(list->openProperty()->clone()));
    return all;
  }
  /// The first of them, or null.
  template <typename Property>
  std::unique_ptr<Property> property() const {
    auto all = properties<Property>();
    return all.empty() ? nullptr : std::move(all.front());
  }

  std::unique_ptr<Orvi::ReadImageFileInterface> file;
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> frame;  // null: there is none
  int rows = 0, columns = 0;

 private:
  int bytesOf(int pixels) const;
  template <typename Sample>
  static std::vector<Sample> samplesOf(Bytes const& bytes) {
    std::vector<Sample> samples(bytes.size() / sizeof(Sample));
    std::ranges::copy(bytes, reinterpret_cast<std::uint8_t*>(samples.data()));
    return samples;
  }
};

/// Insertion point, resolution, the number of its units, and rotation.
std::vector<double> placeOf(Orvi::FormatCodecCorrelation const& correlation);

/// "none" where there is no description.
std::string coordinateSystemOf(Orvi::FormatCodecCorrelation const& correlation);

}  // namespace testsupport
