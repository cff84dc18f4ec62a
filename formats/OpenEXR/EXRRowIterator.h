#pragma once

#include <ImathVec.h>
#include <ImfForward.h>
#include <ImfRgbaFile.h>
#include <ImfTiledRgbaFile.h>

#include <memory>
#include <optional>
#include <string>

#include "core/codec/SubSamplingRowIteratorInterface.h"
#include "formats/common/RowIteratorBase.h"

// All of them read their whole picture when they begin, and throw there when it is
// damaged.

/// Half colours. Rows are always those of the whole frame, whatever the region.
class EXRRowIteratorRGBA
    : public CodecSupport::RegionRowIteratorBase<Orvi::SubSamplingRowIteratorInterface> {
 public:
  /// Opens the file once more. `tiles` may be null.
  EXRRowIteratorRGBA(std::shared_ptr<Imf::InputFile> input,
                     Imf::TiledInputFile const* tiles, int rows, int columns);

  int rowBytes() override;
  void getRow(Orvi::DataBuffer* row) override;
  int numRows() override { return size_.height; }
  int numColumns() override { return size_.width; }
  bool beginReadingRows() override;
  /// Counts when a side is shorter than the frame's. Pixels are picked from the smallest
  /// level that is large enough.
  void setScaledSize(Orvi::Size const& size) override;
  void resetScaleFactor() override;
  virtual int scaledRowBytes();

 private:
  std::unique_ptr<Imf::Rgba[]> readScanLines();
  std::unique_ptr<Imf::Rgba[]> readTiles();
  std::unique_ptr<Imf::Rgba[]> readAsFloats();

  std::shared_ptr<Imf::InputFile> input_;
  // One of the two, or none where the library would misread the channels.
  std::unique_ptr<Imf::RgbaInputFile> lines_;
  std::unique_ptr<Imf::TiledRgbaInputFile> tiles_;
  Orvi::Size size_;
  Orvi::Size levelSize_;
  std::unique_ptr<Imf::Rgba[]> level_;
};

struct Rgba32f {
  float r, g, b, a;
};

/// Float colours, also from luminance and chroma.
class EXRRowIteratorRGBA32f : public CodecSupport::RowIteratorBase {
 public:
  EXRRowIteratorRGBA32f(std::shared_ptr<Imf::InputFile> input, int rows, int columns);

  void getRow(Orvi::DataBuffer* row) override;
  bool beginReadingRows() override;

 private:
  std::shared_ptr<Imf::InputFile> input_;
  std::unique_ptr<float[]> samples_;  // four a pixel
  /// Of red, green and blue, when the samples are RY, Y, BY and alpha.
  std::optional<Imath::V3f> luminanceWeights_;
};

/// One channel of unsigned int, half or float.
template <typename Sample>
class EXRChannelRowIterator : public CodecSupport::RowIteratorBase {
 public:
  EXRChannelRowIterator(std::shared_ptr<Imf::InputFile> input, std::string channel,
                        int rows, int columns);

  void getRow(Orvi::DataBuffer* row) override;
  bool beginReadingRows() override;

 private:
  std::shared_ptr<Imf::InputFile> input_;
  std::string channel_;
  std::unique_ptr<Sample[]> samples_;
};
