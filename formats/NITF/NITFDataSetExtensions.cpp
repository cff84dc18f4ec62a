// The data set's readers of tagged record extensions.

#include <cstdio>
#include <span>
#include <utility>

#include "formats/common/CodecSupport.h"
#include "formats/NITF/NITFDataSet.h"

namespace {

// The widths below add up to exactly this size. Entries without a name keep their width in the
// list, as otherwise the fields after them would be read from the wrong place.
constexpr int use00aBytes = 107;
constexpr NITFField use00aFields[] = {
    {3, "NITF_USE00A_ANGLE_TO_NORTH"},
    {5, "NITF_USE00A_MEAN_GSD"},
    {1, nullptr},
    {5, "NITF_USE00A_DYNAMIC_RANGE"},
    {7, nullptr},
    {5, "NITF_USE00A_OBL_ANG"},
    {6, "NITF_USE00A_ROLL_ANG"},
    {37, nullptr},
    {2, "NITF_USE00A_N_REF"},
    {5, "NITF_USE00A_REV_NUM"},
    {3, "NITF_USE00A_N_SEG"},
    {6, "NITF_USE00A_MAX_LP_SEG"},
    {12, nullptr},
    {5, "NITF_USE00A_SUN_EL"},
    {5, "NITF_USE00A_SUN_AZ"},
};

// The fields listed below cover the first 76 of these bytes.
constexpr int stdidcBytes = 89;
constexpr NITFField stdidcFields[] = {
    {14, "NITF_STDIDC_ACQUISITION_DATE"},
    {14, "NITF_STDIDC_MISSION"},
    {2, "NITF_STDIDC_PASS"},
    {3, "NITF_STDIDC_OP_NUM"},
    {2, "NITF_STDIDC_START_SEGMENT"},
    {2, "NITF_STDIDC_REPRO_NUM"},
    {3, "NITF_STDIDC_REPLAY_REGEN"},
    {1, nullptr},
    {3, "NITF_STDIDC_START_COLUMN"},
    {5, "NITF_STDIDC_START_ROW"},
    {2, "NITF_STDIDC_END_SEGMENT"},
    {3, "NITF_STDIDC_END_COLUMN"},
    {5, "NITF_STDIDC_END_ROW"},
    {2, "NITF_STDIDC_COUNTRY"},
    {4, "NITF_STDIDC_WAC"},
    {11, "NITF_STDIDC_LOCATION"},
};

// One digit of success, 80 characters of errors, offsets and scales, and 4 polynomials of 20
// coefficients: 1 + 80 + 80 * 12 = 1041.
constexpr int rpc00bBytes = 1041;
// 2 + 10 + 2 + 2 before the corners, 16 * 12 for them and 2 * 8 after: 224.
constexpr int ichipbBytes = 224;
constexpr int numberWidth = 12;  // of coefficients and of corners

using Bytes = std::span<std::uint8_t const>;

/// Empty when neither area has it whole.
Bytes findExtension(NITFImageHeader const* header, char const* tag, int leastBytes) {
  // The first area wins when both have the tag. The result points into the image header and is
  // valid as long as that is.
  if (!header) return {};
  for (std::string_view const area :
       {std::string_view(header->getTRE(), header->getTREBytes()),
        std::string_view(header->getTREExt(), header->getTREBytesExt())})
    if (auto const data = NITFUtil::findWholeTRE(area, tag, leastBytes))
      return {reinterpret_cast<std::uint8_t const*>(data->data()), data->size()};
  return {};
}

char** describe(NITFImageHeader const* header, char const* tag, int bytes,
                std::span<NITFField const> fields) {
  Bytes const data = findExtension(header, tag, bytes);
  // Stricter than the readers of numbers, which accept a longer record: here the size must match
  // exactly. This also catches the empty result of a missing one.
  if (std::ssize(data) != bytes) return nullptr;
  NITFUtil::StringList list;
  NITFFieldReader(data).describe(list, fields);
  return list.release();
}

// Moves the reader on by `width`, so the order of the calls has to follow the layout of the
// record.
double takeReal(NITFFieldReader& fields, int width) {
  return CodecSupport::doubleOf(fields.text(width));
}

}  // namespace

char** NITFDataSet::ReadUSE00A(int frame) const {
  return describe(getFrame(frame), "USE00A", use00aBytes, use00aFields);
}

char** NITFDataSet::ReadSTDIDC(int frame) const {
  return describe(getFrame(frame), "STDIDC", stdidcBytes, stdidcFields);
}

bool NITFDataSet::ReadRPC00B(int frame, NITFRPC00BInfo* info) const {
  if (!info || !getFrame(frame)) return false;
  // Cleared before the search, so that a caller who overlooks the result doesn't find an old
  // success in `info`.
  info->SUCCESS = 0;
  Bytes const data = findExtension(getFrame(frame), "RPC00B", rpc00bBytes);
  if (data.empty()) return false;

  NITFFieldReader fields(data);
  // A record that says 0 is still read to the end and answered with true. Callers who need usable
  // polynomials have to look at SUCCESS as well.
  info->SUCCESS = fields.number(1);
  if (info->SUCCESS == 0) std::puts("RPC Extension not Populated!");
  std::pair<double*, int> const numbers[] = {
      {&info->ERR_BIAS, 7},   {&info->ERR_RAND, 7},   {&info->LINE_OFF, 6},
      {&info->SAMP_OFF, 5},   {&info->LAT_OFF, 8},    {&info->LONG_OFF, 9},
      {&info->HEIGHT_OFF, 5}, {&info->LINE_SCALE, 6}, {&info->SAMP_SCALE, 5},
      {&info->LAT_SCALE, 8},  {&info->LONG_SCALE, 9}, {&info->HEIGHT_SCALE, 5}};
  for (auto const& [number, width] : numbers) *number = takeReal(fields, width);
  // All coefficients of one polynomial come before the next, numerator before denominator and line
  // before sample.
  for (auto* const polynomial : {&info->LINE_NUM_COEFF, &info->LINE_DEN_COEFF,
                                 &info->SAMP_NUM_COEFF, &info->SAMP_DEN_COEFF})
    for (double& coefficient : *polynomial) coefficient = takeReal(fields, numberWidth);
  return true;
}

bool NITFDataSet::ReadICHIPB(int frame, NITFICHIPBInfo* info) const {
  Bytes const data = findExtension(getFrame(frame), "ICHIPB", ichipbBytes);
  // Tested before the first write, so `info` stays untouched on false.
  if (!info || data.empty()) return false;

  NITFFieldReader fields(data);
  info->XFRM_FLAG = fields.number(2);
  // With a flag other than 0 the result is true, but the other members keep what they held before.
  // Check XFRM_FLAG before using them.
  if (info->XFRM_FLAG != 0) {
    std::puts("Chip is already de-warpped?");
    return true;
  }
  info->SCALE_FACTOR = takeReal(fields, 10);
  info->ANAMRPH_CORR = fields.number(2);
  info->SCANBLK_NUM = fields.number(2);
  // The four OP corners come first, then the four FI corners, row before column in each pair.
  // Changing this order would silently swap coordinates, as all have the same width.
  for (double* const coordinate :
       {&info->OP_ROW_11, &info->OP_COL_11, &info->OP_ROW_12, &info->OP_COL_12,
        &info->OP_ROW_21, &info->OP_COL_21, &info->OP_ROW_22, &info->OP_COL_22,
        &info->FI_ROW_11, &info->FI_COL_11, &info->FI_ROW_12, &info->FI_COL_12,
        &info->FI_ROW_21, &info->FI_COL_21, &info->FI_ROW_22, &info->FI_COL_22})
    *coordinate = takeReal(fields, numberWidth);
  info->FI_ROW = fields.number(8);
  info->FI_COL = fields.number(8);
  return true;
}
