/*
 * Turns an image, or rows that a client hands over, into rows of the view's output size. A call of
 * `getViewedImageData` builds a short-lived `Rendering`, which goes one of two ways: skewed axes,
 * huge magnification and some other cases are mapped pixel by pixel, while otherwise
 * `ViewGeometry` finds the part in view and its rows are read, resized, turned and aligned to the
 * output, in that order. The fill colour and the placement travel along with the rows, since a
 * step can change the model or move the corner. A null result means that nothing is in view or
 * that the data can't be shown.
 */
#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <utility>

#include "core/image/Image.h"
#include "core/image/ImageContext.h"
#include "core/image/Ink.h"
#include "core/image/Internal.h"
#include "core/image/TiledImage.h"
#include "core/model/ConvertRows.h"
#include "core/model/KnownModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbPaletteModel.h"
#include "core/pipeline/BlankSource.h"
#include "core/pipeline/Filtered.h"
#include "core/transform/AlignToBox.h"
#include "core/transform/ApplyAffine.h"
#include "core/transform/FillColor.h"
#include "core/transform/FillWholly.h"
#include "core/transform/ImageView.h"
#include "core/transform/Orient.h"
#include "core/transform/PixelMixer.h"
#include "core/transform/ReadReduced.h"
#include "core/transform/RepeatedEdges.h"
#include "core/transform/ResampleFilter.h"
#include "core/transform/Rotate.h"
#include "core/transform/Scale.h"
#include "core/transform/ShearFilter.h"
#include "core/transform/ShearParts.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;
using Rows = std::unique_ptr<RowProviderInterface>;

/// Spots of a pixel or two are none.
bool isElongated(Size const& output) {
  // Raising both sides to `leastAcross` first keeps tiny outputs out: 36 x 1 counts as 36 x 3 and
  // isn't elongated, as 36 / 12 is not above 3, but 37 x 1 is.
  int const width = std::max(output.width, leastAcross),
            height = std::max(output.height, leastAcross);
  return width / 12.0 > height || height / 12.0 > width;
}

/// Whether the axes are so far from a right angle that it shows.
bool isSlanted(ViewFrame const& frame) {
  // The y axis as it would be at a right angle, with its own length. A mirrored image has it on
  // the other side, so it's negated there; otherwise mirroring would pass for a slant.
  Vector2d upright = frame.xAxis.perpVector().normal() * frame.yAxis.length();
  if (upright.dotProduct(frame.yAxis) < 0) upright.negate();
  double const angle = frame.xAxis.angleTo(frame.yAxis);
  // Both limits have to be passed, the angle in radians and the shift in output pixels. A y axis
  // 50 pixels long that is 0.01 off ends only about half a pixel aside and counts as upright; one
  // of 400 pixels ends about 4 aside and is slanted.
  return std::fabs(angle - std::numbers::pi / 2) > 0.0087222 &&
         (upright - frame.yAxis).length() > 1.0;
}

/// Whether a strip turned by the angle ends nearly where it would without.
bool isAlmostStraight(double angle, Size const& strip) {
  // Asked only for elongated outputs, whose longer side is at least 37, so the division by
  // `length` below never meets a zero.
  int const length = std::max(strip.width, strip.height) - 1;
  Vector2d const end = Vector2d(length, 0).rotate(-angle);
  return (end - Vector2d(length, 0)).length() < 5.0 && end.y / length < 0.001;
}

/// The type, or none where the model has no such kernel: data that the kernels take for
/// grey can't become grey, and only drawings have a flat one.
Resample::FilterTypes kernelFor(DataModel const& model, Resample::FilterTypes type) {
  bool const isBareByte = model.dataModelType() == Attributes::TypeData &&
                          model.bitsPerPixel() <= Attributes::Bits8 &&
                          !canConvertRows(model, RgbGrayModel());
  // This relies on the order of the enum: types declared after Mitchell are left to bitonal
  // models.
  bool const isKernel =
      type <= Resample::Mitchell || model.dataModelType() == Attributes::TypeBitonal;
  return isKernel && !isBareByte ? type : Resample::NearestNeighbor;
}

/// A client's rows, whose filters leave the colour of the view's fill alone. Only a pixel
/// of the model that they started from becomes one of theirs.
class GivenRows : public ImageFilter {
 public:
  explicit GivenRows(RowProviderInterface* input) {
    connectInput(input);
    init(input->size());
  }
  void getNextRow(DataBuffer& row) override { input(0)->getNextRow(row); }
  int rowsRemaining() override { return input(0)->rowsRemaining(); }
  void convertColor(ImagePixel& color) const override {
    if (color.pixelType != Attributes::PixelRgb &&
        color.pixelType != dataModel()->pixelType())
      ImageFilter::convertColor(color);
  }
};

}  // namespace

/// One call of `getViewedImageData`.
struct ImageView::Rendering {
  // A reference is enough because a `Rendering` is a temporary within one call on that view.
  ImageView const& view;
  Resample::FilterTypes type;
  bool fast;
  RotationMethod method;
  // Null when the caller named no such pixel. Otherwise it points to a parameter of
  // `getViewedImageData` that ends with the call, so what outlives the call must not keep the
  // pointer.
  ImagePixel const* noData;
  ImageRep* drawn;  // null for a client's rows

  // The caller owns the rows that come back from this and from `ofRows`.
  RowProviderInterface* ofImage() const;
  RowProviderInterface* ofRows(RowProviderInterface* input) const;

 private:
  std::unique_ptr<DataModel const> knownModel(DataModel const& model) const;
  bool canTurn(DataModel const& model) const;
  bool needsMapping(DataModel const& model, ViewFrame const& frame,
                    ViewGeometry const& geometry) const;
  RowProviderInterface* mapped(Image const& image, BoundingBox const& region) const;
  RowProviderInterface* mappedCopy(ImageRep const& image, BoundingBox const& part,
                                   bool needsAlpha) const;
  RowProviderInterface* inOneColor(ImageRep& image, Offset const& pixel) const;
  Rows resized(Rows rows, Size const& target) const;
  // `fill` and `placement` go in and out: afterwards they hold the fill in the model of the
  // returned rows and the output's first pixel within them, which `placed` needs for aligning.
  Rows turned(Rows rows, Orientation orientation, double angle, ImagePixel& fill,
              Point2d& placement) const;
  Rows placed(Rows rows, Orientation orientation, ViewGeometry const& geometry) const;
};

/// What `resized` makes of a client's own colours, or null.
std::unique_ptr<DataModel const> ImageView::Rendering::knownModel(
    DataModel const& model) const {
  return view.returnRawData_ ? nullptr : knownModelFor(model);
}

bool ImageView::Rendering::canTurn(DataModel const& model) const {
  // Rows reach the shears only after `resized`, so the model that it converts to decides, not the
  // client's own.
  auto const known = knownModel(model);
  return canShear(known ? *known : model, view.returnRawData_);
}

/// Whether only a mapping pixel by pixel can show the view.
bool ImageView::Rendering::needsMapping(DataModel const& model, ViewFrame const& frame,
                                        ViewGeometry const& geometry) const {
  // An orientation and a small turn can't express a skew. Data that the shears refuse is mapped
  // too, whereas the callers give up on other types that can't be turned.
  return isSlanted(frame) ||
         (geometry.smallAngle != 0 && model.dataModelType() == Attributes::TypeData &&
          !canTurn(model));
}

RowProviderInterface* ImageView::Rendering::mapped(Image const& image,
                                                   BoundingBox const& region) const {
  ImageRep const& rep = *Internal::getRep(&image);
  // The frame is set to the whole image and then narrowed by `of`, which records the region's
  // first pixel. So `part` comes out in coordinates of the whole image, as `mappedCopy` expects
  // it.
  ViewFrame frame = view.frame();
  frame.image = rep.size();
  BoundingBox part;
  // Set only when `partInView` succeeds, hence the return before it is read.
  bool fillsOutput;
  if (!partInView(frame.of(region), part, fillsOutput)) return nullptr;
  ImagePixel const& fill = view.fillColor_;
  bool const needsAlpha = !view.returnRawData_ && !fillsOutput && canBeSeenThrough(fill);
  if (auto* const rows = mappedCopy(rep, part, needsAlpha)) return rows;
  return applyAffine(&image, region, fill, view.output_, view.origin_, view.xAxis_,
                     view.yAxis_, view.returnRawData_, needsAlpha);
}

/// Maps a copy of the part in view. Picking a few pixels of a large image would lose thin
/// lines: it is brought to about the size of the view before. And it gets colours when
/// the fill has one, or when its own are to be shown as in other views. Null when neither
/// is needed.
RowProviderInterface* ImageView::Rendering::mappedCopy(ImageRep const& image,
                                                       BoundingBox const& part,
                                                       bool needsAlpha) const {
  ViewFrame frame = view.frame();
  frame.image = image.size();
  // Output pixels to a pixel of the image: 4000 pixels shown across 500 give 0.125, which is below
  // the limit, so the copy is reduced.
  double const across = frame.xAxis.length() / frame.image.width;
  double const down = frame.yAxis.length() / frame.image.height;
  bool const reduces = std::min(across, down) < 0.25;
  DataModel const& model = *image.dataModel();
  auto const type = model.dataModelType();
  bool const colors = !view.returnRawData_ && type != Attributes::TypeRgb &&
                      canConvertRows(model, RgbModel()) &&
                      (view.fillColor_.pixelType == Attributes::PixelRgb ||
                       type == Attributes::TypeData || type == Attributes::TypeRgb16f ||
                       type == Attributes::TypeRgb32f);
  if (!reduces && !colors) return nullptr;

  Size const size = sizeOf(part);
  // The cap at 1 means that the copy never grows. At 0.125 a part 1000 pixels wide becomes 125; at
  // 2 it stays at 1000, and only the colours change.
  Size const reduced(toPixel(std::ceil(size.width * std::min(across, 1.0))),
                     toPixel(std::ceil(size.height * std::min(down, 1.0))));
  Rows rows = readReduced(image, size, part.minimum, reduced);
  // Without a reduced version the part is read in full, and `resized` does all of the reduction.
  // It also makes up the difference when the reduced rows have another size than asked for.
  if (!rows) rows.reset(image.read(size, part.minimum));
  rows = resized(std::move(rows), reduced);
  // `mapped` takes this null like the one above and maps the image itself.
  if (!rows) return nullptr;
  ImagePixel fill = view.fillColor_;
  if (colors) {
    fill = rgbaOf(model, fill);
    if (Rows rgba = convertRows(rows, RgbModel())) rows = std::move(rgba);
  } else {
    convertFill(*rows, fill);
  }

  auto const copy = wholeImageOf(std::move(rows), DataModel::TileAutomatic);
  // The copy holds only the part, so the axes have to shrink with it. With 4000 pixels across 500,
  // a part from 1000 on that is 1000 wide begins 125 further right and has an x axis of 125.
  frame = frame.of(part);
  return applyAffine(copy.get(), boxOf(reduced), fill, frame.output, frame.origin,
                     frame.xAxis, frame.yAxis, view.returnRawData_, needsAlpha);
}

RowProviderInterface* ImageView::Rendering::inOneColor(ImageRep& image,
                                                       Offset const& pixel) const {
  // The context spans the whole image from (0, 0), so `pixel` is given in the image's own
  // coordinates.
  std::unique_ptr<ImageContext> const context(Internal::makeContext(
      image.createContext(ImageContext::ReadOnly, image.size(), Offset(0, 0), 1)));
  auto* const rows = new BlankSource(view.output_, context->getPixel(pixel.x, pixel.y),
                                     *image.dataModel());
  return view.returnRawData_ ? rows : convertIfNeeded(rows);
}

Rows ImageView::Rendering::resized(Rows rows, Size const& target) const {
  // Even rows that already fit go through the conversion, unless raw data is wanted, so that later
  // steps needn't care whether any resampling took place.
  if (rows->size() == target)
    return view.returnRawData_ ? std::move(rows) : Rows(convertIfNeeded(rows.release()));
  Ink const ink =
      drawn && !view.returnRawData_ ? inkFor(*drawn, rows->size(), target) : Ink::Dark;
  // This can run twice, so `rows` has to stay usable after a first try that gave no filter.
  auto const resampled = [&](Resample::FilterTypes kernel, ImagePixel const* missing) {
    return filtered(rows, [&](RowProviderInterface* input) {
      return newResampleFilter(input, target, kernel, fast, view.transparency_,
                               view.returnRawData_, missing, ink, view.imageSize_);
    });
  };
  DataModel const& model = *rows->dataModel();
  auto const known = knownModel(model);
  // Pixels that can't be mixed can still be picked.
  Rows result = resampled(kernelFor(known ? *known : model, type), noData);
  // The second try also drops the missing pixel: picking mixes nothing, so no missing sample can
  // bleed into its neighbours.
  if (!result) result = resampled(Resample::NearestNeighbor, nullptr);
  return result;
}

/// The fill becomes a pixel of the result.
Rows ImageView::Rendering::turned(Rows rows, Orientation orientation, double angle,
                                  ImagePixel& fill, Point2d& placement) const {
  // The shears know missing samples by the fill.
  int const bytes = DataModel::bitsPerPixel(rows->dataModel()->bitsPerPixel()) / 8;
  // Mixing with a missing pixel is possible only if the fill has the same bytes. With a white fill
  // and black as the missing pixel, the turn falls back to `Rounded`. Models of less than a byte
  // compare no bytes at all and count as equal.
  bool const mixes =
      method == Interpolated &&
      (!noData || std::equal(fill.value, fill.value + bytes, noData->value));
  rows.reset(orient(rows.release(), orientation, fill));
  // Without an angle, `placement` stays as it was, since it already refers to the oriented rows.
  if (angle == 0) {
    convertFill(*rows, fill);
    return rows;
  }

  ImagePixel const beside = colorIn(*rows->dataModel(), fill);
  // The repeated edges put a border around the rows, so the placement moves one pixel each way to
  // go on naming the same spot: (10.3, 4) becomes (11.3, 5).
  if (mixes && bytes > 0 && (noData || !coversGround(*rows->dataModel(), beside.value))) {
    rows = std::make_unique<RepeatedEdges>(rows.release(), beside);
    placement += Vector2d(1, 1);
  }
  // Neighbouring views lie exactly side by side.
  return filtered(rows, [&](RowProviderInterface* input) {
    auto* const rotate =
        new Rotate(input, angle, fill, mixes ? Rotate::Interpolated : Rotate::Rounded,
                   view.transparency_, view.returnRawData_, placement);
    // Only now may the placement change: the constructor above needs it as it was before the turn.
    // The fill is fetched back as well, since the area around the turned rows is filled with it
    // later.
    rotate->transform(placement);
    fill = rotate->fill();
    return rotate;
  });
}

/// The output, from rows of the part in view that are still to be turned by the
/// orientation.
Rows ImageView::Rendering::placed(Rows rows, Orientation orientation,
                                  ViewGeometry const& geometry) const {
  DataModel const& model = *rows->dataModel();
  bool const isTurned = geometry.smallAngle != 0;
  bool const keepsModel = view.returnRawData_ || !canConvertRows(model, RgbModel());
  ImagePixel fill = view.fillColor_;
  // Made from the model before resizing, because the rows may have another one afterwards.
  if (isTurned && !keepsModel) fill = rgbaOf(model, fill);

  rows = resized(std::move(rows), geometry.renderedSize(orientation));
  if (!rows) return nullptr;
  if (!keepsModel && !geometry.fillsOutput()) rows = besideFill(std::move(rows), fill);
  // Colours of few bits and palettes are turned as RGBA.
  DataModel const& sized = *rows->dataModel();
  // Rows that keep their model need the fill as one of their own pixels. The exception is RGB that
  // is about to be turned: there a fill that already has the rows' pixel type stays, and another
  // becomes RGBA.
  if (keepsModel) {
    bool const becomesRgba = isTurned && pixelKindOf(sized) == PixelKind::Rgb;
    if (!becomesRgba)
      fill = colorIn(sized, fill);
    else if (fill.pixelType != sized.pixelType())
      fill = rgbaOf(model, fill);
  }
  // `turned` changes `corner`, so it can be rounded only after that call.
  Point2d corner = geometry.placement();
  rows = turned(std::move(rows), orientation, geometry.smallAngle, fill, corner);
  // Many views lie at half a pixel: neighbouring ones have to go the same way.
  double const bias = isTurned ? 0 : 0.04;
  // The bias sends edges at and just below the half the same way: 10.5 and 10.48 become 10.54 and
  // 10.52, and both go to 11. Without it the second would go to 10 and leave neighbours a pixel
  // apart.
  Offset const placement(nearestPixel(corner.x + bias), nearestPixel(corner.y + bias));
  if (placement == Offset(0, 0) && rows->size() == view.output_) return rows;
  return filtered(rows, [&](RowProviderInterface* input) {
    return new AlignToBox(input, placement, view.output_, fill, keepsModel);
  });
}

RowProviderInterface* ImageView::Rendering::ofImage() const {
  // The extent is checked before `of` is called, which divides by the image's width and height.
  if (!drawn || !drawn->isValid() || !view.frame().hasExtent()) return nullptr;

  DataModel const& model = *drawn->dataModel();
  // Sheets that are cut out of their collars lie side by side like whole images.
  BoundingBox const& readable = view.regionOfInterest_;
  ViewFrame const frame = view.frame().of(readable);
  ViewGeometry geometry(frame);
  bool const elongated = isElongated(view.output_);
  auto const* const tiled = dynamic_cast<TiledImage const*>(drawn);
  bool const readsFromFile = tiled && tiled->readsFromFile();
  // Decided on the untouched frame, before a strip is straightened below. For example, an output
  // of 600 x 20 read from a file at an angle of 0.01 is mapped.
  if (needsMapping(model, frame, geometry) || frame.image.width < 4 ||
      frame.image.height < 4 ||
      (readsFromFile && elongated && std::fabs(geometry.smallAngle) > 0.008))
    return mapped(*view.image_, readable);
  if (elongated && isAlmostStraight(geometry.smallAngle, view.output_)) {
    // The frame is turned back about the middle of the output, which spreads the error over both
    // ends of the strip. The angle is then set to exactly 0, because a tiny remainder from the
    // calculation would fail the comparisons with 0 in `ViewGeometry` and here.
    geometry = ViewGeometry(frame.turned(-geometry.smallAngle));
    geometry.smallAngle = 0;
  }
  if (geometry.smallAngle != 0 && !canTurn(model)) return nullptr;

  if (!geometry.find()) return nullptr;
  // Measured before `addMargin`, which can add three or more pixels on each side and would hide
  // that only one or two are in view.
  Size const part = sizeOf(geometry.imageRegion());
  // Spots and strips are parts of a window, and look like it.
  if (part.width <= 2 && part.height <= 2 && geometry.fillsOutput() &&
      std::min(view.output_.width, view.output_.height) > leastAcross)
    return inOneColor(*drawn, geometry.firstPixel());
  if (geometry.isExtremelyMagnified()) return mapped(*view.image_, readable);

  // This changes the part, so the region and the wanted size have to be taken after it.
  geometry.addMargin();
  BoundingBox const region = geometry.imageRegion();
  Size const size = sizeOf(region);
  Orientation orientation = geometry.orientation;
  // The size before turning: a transposed view of 300 x 200 wants rows of 200 x 300.
  Size const wanted = geometry.renderedSize(orientation);
  Rows rows = readReduced(*drawn, size, region.minimum, wanted);
  if (!rows) {
    // Turning is cheapest where there are the fewest pixels.
    bool const turnLater =
        geometry.isTransposed() && std::int64_t(size.width) * size.height / 2 >
                                       std::int64_t(wanted.width) * wanted.height;
    // A transposed region of 4000 x 3000 shown at 800 x 600 has 6 million as half its pixels
    // against 480,000, so it is read as it lies, resized and turned last. The products are 64-bit
    // since 50000 x 50000 exceeds an int.
    Orientation const read = turnLater ? OrientationTopDown : orientation;
    rows.reset(drawn->read(size, region.minimum, read));
    // Reading has turned the rows already, so nothing of the orientation may be left for `placed`,
    // or they would be turned twice.
    if (!turnLater) orientation = OrientationTopDown;
  }
  return placed(std::move(rows), orientation, geometry).release();
}

RowProviderInterface* ImageView::Rendering::ofRows(RowProviderInterface* input) const {
  if (!input || !input->isValid()) return nullptr;
  ViewFrame frame = view.frame();
  frame.image = input->size();
  if (!frame.hasExtent()) return nullptr;

  DataModel const& model = *input->dataModel();
  BoundingBox const all = boxOf(frame.image);
  ViewGeometry geometry(frame);
  bool const isTurned = geometry.smallAngle != 0;
  bool const isRawData =
      view.returnRawData_ && model.dataModelType() == Attributes::TypeData;
  // Raw data is mapped whenever it's turned, even if the shears would take it.
  bool maps = needsMapping(model, frame, geometry) || (isRawData && isTurned);
  // All that can be refused is refused before the rows are touched.
  if (!maps) {
    if (isTurned && !canTurn(model)) return nullptr;
    // `isExtremelyMagnified` needs the scale that `find` works out, so it comes second. Views that
    // are mapped anyway skip both.
    if (!geometry.find()) return nullptr;
    maps = geometry.isExtremelyMagnified();
  }
  if (maps) {
    BoundingBox part;
    bool fillsOutput;
    // `mapped` makes the same test, but by then the input is taken over. The results are not used
    // here.
    if (!partInView(frame, part, fillsOutput)) return nullptr;
    // From here on the rows belong to the image. The null returns above leave them with the
    // caller.
    auto const image = wholeImageOf(Rows(input), DataModel::TileAutomatic);
    return mapped(*image, all);
  }

  geometry.addMargin();
  BoundingBox const region = geometry.imageRegion();
  Size const size = sizeOf(region);
  Rows rows(new GivenRows(input));
  // Rows come only from the top and in full width, so the region is cut out of them. It never
  // reaches beyond the image, as `addMargin` stops at the edges, so the colour given here doesn't
  // show.
  if (region != all)
    rows.reset(new AlignToBox(rows.release(), region.minimum, size,
                              ImagePixel(model.pixelType())));
  return placed(std::move(rows), geometry.orientation, geometry).release();
}

RowProviderInterface* ImageView::getViewedImageData(Resample::FilterTypes type, bool fast,
                                                    RotationMethod method) {
  // The braces fill the fields in the order of their declaration, so a change to that order
  // affects all four overloads.
  return Rendering{*this, type, fast, method, nullptr, imageRep()}.ofImage();
}

RowProviderInterface* ImageView::getViewedImageData(ImagePixel noData,
                                                    Resample::FilterTypes type, bool fast,
                                                    RotationMethod method) {
  return Rendering{*this, type, fast, method, &noData, imageRep()}.ofImage();
}

RowProviderInterface* ImageView::getViewedImageData(RowProviderInterface* input,
                                                    Resample::FilterTypes type, bool fast,
                                                    RotationMethod method) {
  // The last null marks the rows as a client's: `resized` then has no image to choose the ink by
  // and takes the dark one.
  return Rendering{*this, type, fast, method, nullptr, nullptr}.ofRows(input);
}

RowProviderInterface* ImageView::getViewedImageData(RowProviderInterface* input,
                                                    ImagePixel noData,
                                                    Resample::FilterTypes type, bool fast,
                                                    RotationMethod method) {
  return Rendering{*this, type, fast, method, &noData, nullptr}.ofRows(input);
}

}  // namespace Orvi
