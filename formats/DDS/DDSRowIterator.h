#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "core/codec/SubSamplingRowIteratorInterface.h"
#include "formats/common/RowIteratorBase.h"
#include "formats/DDS/DDSFilter/DDSFilter.h"

/// Decodes no more than the region, a row of blocks at a time.
class DDSRowIterator
    : public CodecSupport::RegionRowIteratorBase<Orvi::SubSamplingRowIteratorInterface> {
 public:
  DDSRowIterator(std::shared_ptr<DDS::DDSFilter const> filter, int rows, int columns,
                 int level);

  int rowBytes() override;
  void getRow(Orvi::DataBuffer* row) override;
  int numRows() override;
  int numColumns() override;
  /// Throws when the file is too short for the level.
  bool beginReadingRows() override;
  void doneReadingRows() override;
  /// That of a later level's frame, which is then delivered whole.
  void setScaledSize(Orvi::Size const& size) override;
  void resetScaleFactor() override;

 private:
  /// The one to read; MipLevels() when none has the scaled size.
  int wantedLevel() const;
  void readBand();

  std::shared_ptr<DDS::DDSFilter const> filter_;
  int const frameLevel_;
  std::optional<Orvi::Size> scaledSize_;

  int level_;
  DDS::DDSFilter::Region wanted_{};  // of the level's stacked surfaces
  std::vector<std::uint8_t> band_;   // rows bandStart_ to bandEnd_ - 1
  int bandStart_ = 0;
  int bandEnd_ = 0;
};
