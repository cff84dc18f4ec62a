// Until the conversions stand.
#include "core/model/BitonalModel.h"
#include "core/model/ChannelExchange.h"
#include "core/model/ConvertHDRtoDisplay.h"
#include "core/model/ConvertModel.h"
#include "core/model/Gamma.h"
#include "core/model/JoinBitonal.h"
#include "core/model/RgbColor16f.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "core/model/RgbPaletteModel.h"
namespace Orvi {
// The target isn't looked at, so null gets the same answer as a model. RgbPaletteModel overrides
// this pair, so a change here doesn't reach it.
bool RgbModel::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbModel::canConvertFrom(ColorModelInterface const*) const { return false; }
// Hands back the very provider it was given, so the rows keep the pixel layout they had. Result
// and input are one object with one lifetime: a caller must not release both.
RowProviderInterface* RgbModel::getModelConversionTo(ColorModelInterface const*,
                                                     RowProviderInterface* input) const {
  return input;
}
// The source isn't consulted. A caller that needs rows in this model has to ask canConvertFrom()
// first, as the returned pointer doesn't tell whether anything was converted.
RowProviderInterface* RgbModel::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
bool RgbGrayModel::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbGrayModel::canConvertFrom(ColorModelInterface const*) const { return false; }
// A null input comes back as null, since nothing here looks into it.
RowProviderInterface* RgbGrayModel::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
RowProviderInterface* RgbGrayModel::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
// The table isn't consulted for the answer, so neither the number of entries nor their colours
// matter.
bool RgbPaletteModel::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbPaletteModel::canConvertFrom(ColorModelInterface const*) const { return false; }
// Indices stay indices: no entry is looked up, so a byte of 7 goes out as 7 and not as the colour
// of entry 7.
RowProviderInterface* RgbPaletteModel::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
// Pixels aren't matched with the table by nearestColorIndex(); they come out as they went in.
RowProviderInterface* RgbPaletteModel::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
// Even a target equal to this model gets false, as the two aren't compared. Who wants to let equal
// models pass has to compare them before asking.
bool BitonalModel::canConvertTo(ColorModelInterface const*) const { return false; }
bool BitonalModel::canConvertFrom(ColorModelInterface const*) const { return false; }
// No row is pulled from the input here, so the caller gets it back at the row where it stood.
RowProviderInterface* BitonalModel::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
RowProviderInterface* BitonalModel::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
bool RgbModel5b::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbModel5b::canConvertFrom(ColorModelInterface const*) const { return false; }
RowProviderInterface* RgbModel5b::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
RowProviderInterface* RgbModel5b::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
bool RgbModel10::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbModel10::canConvertFrom(ColorModelInterface const*) const { return false; }
RowProviderInterface* RgbModel10::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
RowProviderInterface* RgbModel10::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
bool RgbModel16i::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbModel16i::canConvertFrom(ColorModelInterface const*) const { return false; }
// Nothing is rescaled to the target's range: a sample of 65535 leaves as 65535.
RowProviderInterface* RgbModel16i::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
RowProviderInterface* RgbModel16i::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
bool RgbModel16f::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbModel16f::canConvertFrom(ColorModelInterface const*) const { return false; }
RowProviderInterface* RgbModel16f::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
RowProviderInterface* RgbModel16f::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
bool RgbModel32f::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbModel32f::canConvertFrom(ColorModelInterface const*) const { return false; }
// Nothing is clamped or tone mapped: a sample of 4.0 leaves as 4.0.
RowProviderInterface* RgbModel32f::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
RowProviderInterface* RgbModel32f::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
bool RgbGrayModel16i::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbGrayModel16i::canConvertFrom(ColorModelInterface const*) const { return false; }
// The number of samples per pixel stays what the input delivers, whatever the target has.
RowProviderInterface* RgbGrayModel16i::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
RowProviderInterface* RgbGrayModel16i::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
bool RgbGrayModel16f::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbGrayModel16f::canConvertFrom(ColorModelInterface const*) const { return false; }
RowProviderInterface* RgbGrayModel16f::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
RowProviderInterface* RgbGrayModel16f::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
bool RgbGrayModel32f::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbGrayModel32f::canConvertFrom(ColorModelInterface const*) const { return false; }
RowProviderInterface* RgbGrayModel32f::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
RowProviderInterface* RgbGrayModel32f::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
bool RgbGrayModel32i::canConvertTo(ColorModelInterface const*) const { return false; }
bool RgbGrayModel32i::canConvertFrom(ColorModelInterface const*) const { return false; }
RowProviderInterface* RgbGrayModel32i::getModelConversionTo(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
RowProviderInterface* RgbGrayModel32i::getModelConversionFrom(
    ColorModelInterface const*, RowProviderInterface* input) const {
  return input;
}
// No alpha is added: the rows have as many channels as before, so a caller must go by the input's
// own layout.
RowProviderInterface* RgbModel::convertToRgba(RowProviderInterface* input) {
  return input;
}
// The model isn't used, and the rows pass without any joining of pixels.
RowProviderInterface* joinBitonal(RowProviderInterface* input, DataModel const&) {
  return input;
}
// Takes the sample at index 1 whatever the order, without weighting: 0.25, 0.5 and 1.0 give 0.5.
// Swapping the outer two of three samples makes no difference.
half RgbColor16f::asGray(DataModelAttributes::ChannelOrder) const { return samples[1]; }
// Passes the input's rows through unchanged. The input must not be null, as its size is asked for
// at once; the flag has no influence.
ConvertModel::ConvertModel(RowProviderInterface* input, bool) {
  connectInput(input);
  init(input->size());
  // Both methods below go through this pointer, so the input has to live as long as rows are asked
  // for here.
  connected_ = input;
}
// Pulls one row for each row asked for, straight into the caller's buffer, which therefore has to
// suit the input's rows. Nothing is held back between calls.
void ConvertModel::getNextRow(DataBuffer& row) { connected_->getNextRow(row); }
// Asks the input each time instead of counting here, so the answer also follows rows that somebody
// takes from the input directly.
int ConvertModel::rowsRemaining() { return connected_->rowsRemaining(); }
RowProviderInterface* inChannelOrderOf(ColorModelInterface const*,
                                       RowProviderInterface* input) {
  return input;
}
// Has to agree with exchangeChannels() and inChannelOrderOf(): as neither moves a sample, another
// type returned here would mislabel the pixels.
DataModelAttributes::PixelType otherChannelOrder(DataModelAttributes::PixelType type) {
  return type;
}
// The pixel comes by reference and keeps its value, so a caller may go on using it as it was
// before the call.
void exchangeChannels(ImagePixel&, DataModelAttributes::BitFields) {}
}  // namespace Orvi
