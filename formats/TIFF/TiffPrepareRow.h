#pragma once

/// Brings a delivered row into the layout of the file, in place.
class TiffPrepareRow {
 public:
  virtual ~TiffPrepareRow() = default;
  virtual void prepareRow(unsigned char* row) = 0;
};

/// Drops the fourth byte of every pixel.
class TiffCompress32to24 : public TiffPrepareRow {
 public:
  explicit TiffCompress32to24(int width) : width_(width) {}
  void prepareRow(unsigned char* row) override;

 private:
  int width_;
};

/// Packs the low four bits of two pixels into a byte, the left one high.
class TiffCompress8to4 : public TiffPrepareRow {
 public:
  explicit TiffCompress8to4(int width) : width_(width) {}
  void prepareRow(unsigned char* row) override;

 private:
  int width_;
};

/// Packs the low two bits of four pixels into a byte, the leftmost one highest.
class TiffCompress8to2 : public TiffPrepareRow {
 public:
  explicit TiffCompress8to2(int width) : width_(width) {}
  void prepareRow(unsigned char* row) override;

 private:
  int width_;
};

/// Exchanges black and white.
class TiffInvertRow : public TiffPrepareRow {
 public:
  /// Pixels of 1, 8 or 16 bits, the greatest of which is 2^bitsUsed - 1.
  TiffInvertRow(int width, int bitsPerPixel, int bitsUsed);
  void prepareRow(unsigned char* row) override;

 private:
  int width_;
  int bitsPerPixel_;
  unsigned int greatest_;
};
