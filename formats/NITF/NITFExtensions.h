#pragma once

#include <array>

/// The rational polynomials that take a point on the ground to its place in the image.
/// The fields are named as in the extension.
struct NITFRPC00BInfo {
  using Coefficients = std::array<double, 20>;

  int SUCCESS = 0;
  double ERR_BIAS = 0, ERR_RAND = 0;
  double LINE_OFF = 0, SAMP_OFF = 0, LAT_OFF = 0, LONG_OFF = 0, HEIGHT_OFF = 0;
  double LINE_SCALE = 0, SAMP_SCALE = 0, LAT_SCALE = 0, LONG_SCALE = 0, HEIGHT_SCALE = 0;
  Coefficients LINE_NUM_COEFF{}, LINE_DEN_COEFF{}, SAMP_NUM_COEFF{}, SAMP_DEN_COEFF{};
};

/// Where the corners of a chip (OP) lie in the full image (FI) that it was cut from.
struct NITFICHIPBInfo {
  int XFRM_FLAG = 0;
  double SCALE_FACTOR = 0;
  int ANAMRPH_CORR = 0, SCANBLK_NUM = 0;
  double OP_ROW_11 = 0, OP_COL_11 = 0, OP_ROW_12 = 0, OP_COL_12 = 0;
  double OP_ROW_21 = 0, OP_COL_21 = 0, OP_ROW_22 = 0, OP_COL_22 = 0;
  double FI_ROW_11 = 0, FI_COL_11 = 0, FI_ROW_12 = 0, FI_COL_12 = 0;
  double FI_ROW_21 = 0, FI_COL_21 = 0, FI_ROW_22 = 0, FI_COL_22 = 0;
  int FI_ROW = 0, FI_COL = 0;
};
