#include "formats/JPEG2000/Jp2View.h"

#include <algorithm>

#include "formats/common/CodecSupport.h"

Jp2View::Reach::Reach(std::int64_t index, std::int64_t samples, std::int64_t outputs) {
  if (samples <= outputs) {
    first = last = (2 * index + 1) * samples / (2 * outputs);
    firstWeight = lastWeight = total = 1;
    return;
  }
  // In steps of which a sample has `outputs`.
  std::int64_t const start = index * samples, end = start + samples;
  first = start / outputs;
  last = (end - 1) / outputs;
  auto const share = [outputs](std::int64_t steps) {
    return static_cast<float>(steps) / static_cast<float>(outputs);
  };
  firstWeight = share((first + 1) * outputs - start);
  lastWeight = share(end - last * outputs);
  total = share(samples);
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

  columns_.clear();
  if (samples_ != output)
    for (int x = 0; x < output.width; ++x)
      columns_.emplace_back(x, samples_.width, output.width);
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
  // The wavelet mixes neighbours, which is no way to treat indices.
  bool const hasPalette = std::ranges::any_of(
      image_->bands(), [](Jp2Boxes::Band const& band) { return !band.palette.empty(); });
  int reduction = hasPalette ? 0 : codeStream.strongestReduction();
  while (reduction > 0 && !isEnough(reduction)) --reduction;

  std::int64_t const step = std::int64_t{1} << reduction;
  auto const numSamples = [step](std::int64_t pixels, std::int64_t outputs) {
    return static_cast<int>(
        std::clamp(outputs, (pixels + step / 2) / step, (pixels + step - 1) / step));
  };
  samples_ = {numSamples(size.width(), output_.width),
              numSamples(size.height(), output_.height)};
  // A sample is centred on the first of the pixels that it stands for. One that is
  // centred beside the area shows what lies there, as the collar of a map.
  Jp2Rect const image = codeStream.image();
  window_ = Jp2Rect{image.left + area_.left, image.top + area_.top,
                    image.left + area_.right + 1, image.top + area_.bottom + 1}
                .reduced(reduction);
  window_.right = std::min(window_.right, window_.left + samples_.width);
  window_.bottom = std::min(window_.bottom, window_.top + samples_.height);
  rows_.setWindow(viewBands_, reduction, window_);
}

void Jp2View::copyRow(std::int64_t number, int band, std::uint8_t* line) {
  rows_.copyRow(std::min(window_.top + number, window_.bottom - 1), band, line);
  std::fill(line + window_.width(), line + samples_.width, line[window_.width() - 1]);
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
        copyRow(line, viewBands_[i], lines[i]);
    return true;
  } catch (Orvi::ORVIException* damage) {
    delete damage;
    for (std::uint8_t* const cleared : lines) std::fill_n(cleared, output_.width, 0);
    return false;
  }
}

void Jp2View::scaleLine(int line, std::span<std::uint8_t* const> lines) {
  std::size_t const width = samples_.width;
  sampleRow_.resize(width);
  sums_.assign(width * lines.size(), 0);
  Reach const rows(line, samples_.height, output_.height);
  for (std::int64_t y = rows.first; y <= rows.last; ++y)
    for (std::size_t i = 0; i < lines.size(); ++i) {
      copyRow(y, viewBands_[i], sampleRow_.data());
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
