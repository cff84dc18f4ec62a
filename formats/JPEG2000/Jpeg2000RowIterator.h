/*
 * Declares the row iterators for grey and colour, which differ in the bands they ask for and in
 * how they store a line. The base class keeps the shared view on the right region.
 */
#pragma once

#include <vector>

#include "formats/common/read/ScaledReadBase.h"
#include "formats/JPEG2000/Jp2View.h"

/// Rows through the frame's view, which must outlive them.
class Jpeg2000RowIteratorUC : public CodecSupport::ScaledRowIteratorBase {
 public:
  bool beginReadingRows() override;
  void doneReadingRows() override { view_.rest(); }

 protected:
  Jpeg2000RowIteratorUC(Jp2View& view, std::vector<int> bands);

  /// The next line, with the view standing at it.
  Line seekNextLine(Orvi::DataBuffer* row);

  Jp2View& view_;

 private:
  std::vector<int> const bands_;
  // Set by beginReadingRows, which therefore has to come before the first getRow.
  Jp2View::Area area_;
};

class Jpeg2000RowIteratorUC_8_8 : public Jpeg2000RowIteratorUC {
 public:
  explicit Jpeg2000RowIteratorUC_8_8(Jp2View& view) : Jpeg2000RowIteratorUC(view, {0}) {}

  void getRow(Orvi::DataBuffer* row) override;
};

class Jpeg2000RowIteratorUC_24_32 : public Jpeg2000RowIteratorUC {
 public:
  // A fourth band isn't asked for, even if the image has one.
  explicit Jpeg2000RowIteratorUC_24_32(Jp2View& view)
      : Jpeg2000RowIteratorUC(view, {0, 1, 2}) {}

  void getRow(Orvi::DataBuffer* row) override;
};
