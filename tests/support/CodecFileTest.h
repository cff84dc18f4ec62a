#pragma once

#include <cstring>
#include <memory>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/codec/RowIteratorInterface.h"
#include "core/model/DataModel.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

namespace testsupport {

/// One file, read through a codec's own interfaces.
template <typename Codec>
class CodecFileTest : public SessionTest {
 protected:
  using Bytes = std::vector<std::uint8_t>;
  using Frame = std::unique_ptr<Orvi::ReadImageFileFrameInterface>;

  int probe(Bytes const& bytes) {
    writeFile(path_, bytes);
    return codec_.isDecodableFile(file_, nullptr);
  }

  /// Opens the file anew; it stays open until the next call.
  Frame frame(int index = 0) {
    opened_.reset(codec_.openImage(&file_));
    return Frame(opened_->getFrame(index));
  }

  Frame frameOf(Bytes const& bytes, int index = 0) {
    writeFile(path_, bytes);
    return frame(index);
  }

  /// Null when the frame's rows are of another kind.
  template <typename Iterator = Orvi::RowIteratorInterface>
  static std::unique_ptr<Iterator> rowsOf(Frame const& frame) {
    std::unique_ptr<Orvi::RowIteratorInterface> rows(frame ? frame->getRowIterator()
                                                           : nullptr);
    if (!dynamic_cast<Iterator*>(rows.get())) return nullptr;
    return std::unique_ptr<Iterator>(static_cast<Iterator*>(rows.release()));
  }

  /// All that `rows` delivers, into rows with no byte to spare.
  template <typename Sample = std::uint8_t>
  static std::vector<Sample> samplesOf(Frame const& frame,
                                       Orvi::RowIteratorInterface& rows) {
    if (!rows.beginReadingRows()) return {};
    Orvi::DataBuffer row(rows.numColumns() *
                         (Orvi::DataModel::bitsPerPixel(frame->bitsPerPixel()) / 8));
    std::size_t const count = row.numBytes() / sizeof(Sample);
    std::vector<Sample> samples(count * rows.numRows());
    for (int i = 0; i < rows.numRows(); ++i) {
      if (i > 0) rows.incrementRowPointer();
      rows.getRow(&row);
      std::memcpy(static_cast<void*>(&samples[i * count]), row.dataPtr(), row.numBytes());
    }
    rows.doneReadingRows();
    return samples;
  }

  /// None without a frame or rows.
  template <typename Sample = std::uint8_t>
  static std::vector<Sample> samplesOf(Frame const& frame) {
    auto const rows = rowsOf(frame);
    return rows ? samplesOf<Sample>(frame, *rows) : std::vector<Sample>();
  }

  /// Cuts the file at every length and flips a bit of every byte. An error or a picture
  /// are both fine; the sanitizers and the test's time limit judge the rest.
  void readDamaged(Bytes const& whole) {
    auto const read = [&](Bytes const& bytes) {
      probe(bytes);
      thrownBy([&] {
        samplesOf(frame());
        for (int i = 1; i < opened_->numFrames(); ++i) samplesOf(frame(i));
      });
    };
    for (std::size_t i = 0; i < whole.size(); ++i) {
      read(Bytes(whole.begin(), whole.begin() + i));
      for (int const bit : {static_cast<int>(i % 7), 7}) {
        Bytes flipped = whole;
        flipped[i] ^= 1 << bit;
        read(flipped);
      }
    }
  }

  Codec const codec_;
  std::filesystem::path const path_ = folder_ / "picture";
  Orvi::FileSpecifier const file_ = specifier(path_);
  std::unique_ptr<Orvi::ReadImageFileInterface> opened_;
};

}  // namespace testsupport
