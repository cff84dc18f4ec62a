#include "formats/JPEG2000/Jp2View.h"

#include <algorithm>
#include <cmath>

#include "formats/common/CodecSupport.h"

Jp2View::Reach::Reach(int output, Side const& side)
    : firstWeight(1), lastWeight(1), total(1) {
  auto const [pixels, outputs, step, lead, samples, endsWithImage] = side;
  // Of the output's edges, counted in samples from the first one's pixel on.
  auto const place = [&](double edge) {
    return (edge * double(pixels) / double(outputs) - double(lead)) / double(step);
  };
  auto const within = [&](double index) {
    return std::clamp<std::int64_t>(std::int64_t(std::floor(index)), 0, samples - 1);
  };
  if (2 * pixels <= (2 * outputs + 1) * step) {
    // The nearest one to the middle, of reductions to half a pixel of the image before
    // it: hosts round the edges of what they show. None is skipped, or letters in the
    // middle of a page would lose a stroke.
    double const nearest = place(output + 0.5) + std::max(0.0, 0.5 - 1.0 / double(step));
    first = last = within(std::min(double(output), nearest));
    // The one left over can be all of a frame. Elsewhere what follows shows it.
    if (endsWithImage && output == outputs - 1 && first < samples - 1) {
      first = samples - 2;
      last = samples - 1;
      firstWeight = lastWeight = 0.5;
    }
    return;
  }
  // A sample reaches half a step to both sides of its pixel.
  double const half = 0.5 - 0.5 / double(step);
  double const start = place(output) + half, end = place(output + 1.0) + half;
  first = within(start);
  last = within(std::ceil(end) - 1);
  total = float(end - start);
  // Those at the ends take over the weight of what lies outside.
  firstWeight = first == last ? total : float(double(first + 1) - start);
  lastWeight = float(end - double(last));
}

std::unique_ptr<Jp2View> Jp2View::open(std::unique_ptr<Jp2Source> source,
                                       Jp2Embedding const& embedding) {
  auto image = Jp2Image::open(std::move(source), embedding);
  return image ? std::make_unique<Jp2View>(std::move(image)) : nullptr;
}

Jp2View::Jp2View(std::shared_ptr<Jp2Image const> image)
    : image_(std::move(image)),
      rows_(image_->codeStream(), image_->bands(), image_->convertsYcc(),
            image_->samples()) {}

bool Jp2View::setView(std::span<int const> bands, Area const& area, Orvi::Size output) {
  nextLine_ = 0;
  if (!bands.empty() && std::ranges::equal(bands, viewBands_) && area == area_ &&
      output == output_)
    return true;
  viewBands_.clear();
  auto const isKnown = [this](int band) { return band >= 0 && band < numBands(); };
  if (bands.empty() || !std::ranges::all_of(bands, isKnown) || area.left < 0 ||
      area.top < 0 || area.right < area.left || area.bottom < area.top ||
      area.right >= size().width || area.bottom >= size().height || output.width < 1 ||
      output.height < 1)
    return false;
  viewBands_.assign(bands.begin(), bands.end());
  area_ = area;
  output_ = output;
  chooseWindow();
  return true;
}

void Jp2View::chooseWindow() {
  image_->findTiles();
  Jp2CodeStream const& codeStream = image_->codeStream();
  Jp2Rect const size{0, 0, area_.right - area_.left + 1, area_.bottom - area_.top + 1};
  auto const isEnough = [&](int reduction) {
    Jp2Rect const samples = size.reduced(reduction);
    // One of them has to lie in the area, wherever that begins.
    return std::int64_t{1} << reduction <= std::min(size.width(), size.height()) &&
           samples.width() >= output_.width && samples.height() >= output_.height;
  };
  // The wavelet mixes neighbours, which is no way to treat indices, and rounds to the
  // bits that there are: a few leave little of thin lines, and one leaves nothing.
  bool const isCoarse = std::ranges::any_of(viewBands_, [&](int number) {
    Jp2Boxes::Band const& band = image_->bands()[number];
    return !band.palette.empty() ||
           codeStream.components()[band.component].depth.bits < 4;
  });
  int reduction = isCoarse ? 0 : codeStream.strongestReduction();
  while (reduction > 0 && !isEnough(reduction)) --reduction;

  // A sample is centred on the first of the pixels that it stands for. One that is
  // centred beside the area shows what lies there, as the collar of a map.
  Jp2Rect const image = codeStream.image();
  std::int64_t const left = image.left + area_.left, top = image.top + area_.top;
  window_ =
      Jp2Rect{left, top, left + size.width(), top + size.height()}.reduced(reduction);
  rows_.setWindow(viewBands_, reduction, window_);

  std::int64_t const step = std::int64_t{1} << reduction;
  Side const width{size.width(),
                   output_.width,
                   step,
                   window_.left * step - left,
                   window_.width(),
                   left + size.width() == image.right};
  height_ = {size.height(),
             output_.height,
             step,
             window_.top * step - top,
             window_.height(),
             top + size.height() == image.bottom};
  columns_.clear();
  if (!width.isExact() || !height_.isExact())
    for (int x = 0; x < output_.width; ++x) columns_.emplace_back(x, width);
}

bool Jp2View::readLine(std::span<std::uint8_t* const> lines) {
  if (viewBands_.empty() || lines.size() != viewBands_.size() || nextLine_ < 0 ||
      nextLine_ >= output_.height)
    return false;
  int const line = nextLine_++;
  try {
    if (!columns_.empty())
      scaleLine(line, lines);
    else
      for (std::size_t i = 0; i < lines.size(); ++i)
        rows_.copyRow(window_.top + line, viewBands_[i], lines[i]);
    return true;
  } catch (Orvi::ORVIException* damage) {
    delete damage;
    for (std::uint8_t* const cleared : lines) std::fill_n(cleared, output_.width, 0);
    return false;
  }
}

void Jp2View::scaleLine(int line, std::span<std::uint8_t* const> lines) {
  std::size_t const width = window_.width();
  sampleRow_.resize(width);
  sums_.assign(width * lines.size(), 0);
  Reach const rows(line, height_);
  for (std::int64_t y = rows.first; y <= rows.last; ++y)
    for (std::size_t i = 0; i < lines.size(); ++i) {
      rows_.copyRow(window_.top + y, viewBands_[i], sampleRow_.data());
      float const weight = rows.weightOf(y);
      float* const sums = &sums_[i * width];
      std::transform(
          sampleRow_.begin(), sampleRow_.end(), sums, sums,
          [weight](std::uint8_t sample, float sum) { return sum + weight * sample; });
    }

  float const scale = 1 / (rows.total * columns_.front().total);
  for (std::size_t i = 0; i < lines.size(); ++i) {
    float const* const sums = &sums_[i * width];
    std::ranges::transform(columns_, lines[i], [=](Reach const& reach) {
      float sum = 0;
      for (std::int64_t x = reach.first; x <= reach.last; ++x)
        sum += reach.weightOf(x) * sums[x];
      return static_cast<std::uint8_t>(std::min(sum * scale + 0.5f, 255.0f));
    });
  }
}

bool Jp2View::readLineRgba(std::uint8_t* pixels) {
  if (viewBands_.size() != 3) return false;
  std::size_t const width = output_.width;
  colourLines_.resize(3 * width);
  std::uint8_t* const lines[] = {&colourLines_[0], &colourLines_[width],
                                 &colourLines_[2 * width]};
  if (!readLine(lines)) {
    std::fill_n(pixels, 4 * width, 0);
    return false;
  }
  auto const [red, green, blue] = lines;
  for (std::size_t x = 0; x < width; ++x)
    CodecSupport::storeLittle<std::uint32_t>(
        pixels + 4 * x, red[x] | green[x] << 8 | blue[x] << 16 | 0xff000000);
  return true;
}
