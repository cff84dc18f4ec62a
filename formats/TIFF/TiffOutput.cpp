/*
 * Lets libtiff write through callbacks into a file whose position and size are tracked here. A
 * page goes through beginPage(), tags and pixels by way of handle(), finishPage() and keepPage();
 * keptSize_ moves up only in the last of these, so what lies beyond it can be cut off again.
 * libtiff also alters earlier bytes to link a new page to the one before, and link_ remembers that
 * place so that the change can be undone.
 */
#include "formats/TIFF/TiffOutput.h"

#include <unistd.h>
#include <xtiffio.h>

#include <cerrno>
#include <cstdio>

namespace {

TiffOutput& outputOf(thandle_t data) { return *static_cast<TiffOutput*>(data); }

tmsize_t readOutput(thandle_t data, void* bytes, tmsize_t count) {
  return outputOf(data).read(bytes, count);
}

tmsize_t writeOutput(thandle_t data, void* bytes, tmsize_t count) {
  return outputOf(data).write(bytes, count);
}

toff_t seekOutput(thandle_t data, toff_t offset, int base) {
  return static_cast<toff_t>(
      outputOf(data).seek(static_cast<std::int64_t>(offset), base));
}

// The descriptor has to outlive libtiff's handle: dropPage() still repairs and shortens the file
// after closing it.
int closeOutput(thandle_t) { return 0; }

toff_t sizeOfOutput(thandle_t data) { return static_cast<toff_t>(outputOf(data).size()); }

/// Calls again until all is moved, or answers how much was.
template <typename Transfer>
std::int64_t transferAll(std::int64_t count, Transfer transfer) {
  std::int64_t done = 0;
  while (done < count) {
    auto const moved = transfer(done);
    if (moved < 0 && errno == EINTR) continue;
    if (moved <= 0) break;
    done += moved;
  }
  return done;
}

}  // namespace

std::shared_ptr<TiffOutput> TiffOutput::create(Orvi::FileSpecifier const& file) {
  std::shared_ptr<TiffOutput> output(new TiffOutput);
  if (!output->file_.create(file.path()) || !output->openHandle()) return nullptr;
  return output;
}

TiffOutput::~TiffOutput() { dropPage(); }

bool TiffOutput::openHandle() {
  position_ = 0;
  hasFailed_ = false;
  // Mode "w" would start the file anew, so once a page was kept it is opened for appending.
  handle_ =
      XTIFFClientOpen("output", keptSize_ == 0 ? "w" : "a", this, readOutput, writeOutput,
                      seekOutput, closeOutput, sizeOfOutput, nullptr, nullptr);
  return handle_ != nullptr;
}

void TiffOutput::dropPage() {
  isOpen_ = false;
  if (handle_) {
    // libtiff writes a page that is complete in its eyes when it closes.
    isClosing_ = true;
    XTIFFClose(handle_);
    handle_ = nullptr;
    isClosing_ = false;
  }
  if (size_ == keptSize_ && link_ == 0) return;
  if (link_ != 0) {
    position_ = link_;
    std::uint32_t const none = 0;
    // This write lies before keptSize_ and so sets link_ again, which is why link_ is cleared only
    // afterwards.
    write(&none, sizeof none);
    link_ = 0;
  }
  // If this fails, size_ still differs from keptSize_, and the next drop tries again.
  if (::ftruncate(file_.descriptor(), keptSize_) == 0) size_ = keptSize_;
}

int TiffOutput::beginPage() {
  if (isOpen_) dropPage();
  if (!handle_ && !openHandle()) return 0;
  isOpen_ = true;
  return ++page_;
}

bool TiffOutput::finishPage() {
  // hasFailed_ stays set until the handle is opened anew, so an earlier short write still spoils
  // the page here.
  return TIFFFlushData(handle_) == 1 && TIFFWriteDirectory(handle_) == 1 && !hasFailed_;
}

bool TiffOutput::keepPage() {
  if (!file_.takePlace()) return false;
  isOpen_ = false;
  keptSize_ = size_;
  // The link now leads to a page that stays, so a later drop must not clear it.
  link_ = 0;
  return true;
}

std::int64_t TiffOutput::read(void* bytes, std::int64_t count) {
  std::int64_t const got = transferAll(count, [&](std::int64_t done) {
    return ::pread(file_.descriptor(), static_cast<char*>(bytes) + done,
                   static_cast<std::size_t>(count - done), position_ + done);
  });
  position_ += got;
  return got;
}

std::int64_t TiffOutput::write(void const* bytes, std::int64_t count) {
  // Claims success without touching the file, so that closing the handle adds nothing to it.
  if (isClosing_) return count;
  if (position_ < keptSize_) link_ = position_;
  std::int64_t const put = transferAll(count, [&](std::int64_t done) {
    return ::pwrite(file_.descriptor(), static_cast<char const*>(bytes) + done,
                    static_cast<std::size_t>(count - done), position_ + done);
  });
  position_ += put;
  if (position_ > size_) size_ = position_;
  hasFailed_ = hasFailed_ || put < count;
  return put;
}

std::int64_t TiffOutput::seek(std::int64_t offset, int base) {
  position_ = offset + (base == SEEK_END ? size_ : base == SEEK_CUR ? position_ : 0);
  return position_;
}
