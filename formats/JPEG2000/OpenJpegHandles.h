#pragma once

#include <openjpeg.h>

#include <memory>

#include "formats/common/CodecSupport.h"
#include "formats/JPEG2000/Jp2Cores.h"

namespace OpenJpeg {

template <auto destroy>
struct Destroyer {
  void operator()(auto* handle) const noexcept { destroy(handle); }
};

/// Waits for the codec's threads. A forked process has none of them, and leaves it alone.
struct CodecDestroyer {
  int threads = 0;
  int forksBefore = 0;

  bool hasLostThreads() const {
    return threads > 0 && forksBefore != Jp2Cores::timesForked();
  }
  void operator()(opj_codec_t* codec) const noexcept {
    if (!hasLostThreads()) opj_destroy_codec(codec);
  }
};

using Codec = std::unique_ptr<opj_codec_t, CodecDestroyer>;
using Stream = std::unique_ptr<opj_stream_t, Destroyer<opj_stream_destroy>>;
using Image = std::unique_ptr<opj_image_t, Destroyer<opj_image_destroy>>;

/// What a stream's read and write functions answer when they fail.
constexpr OPJ_SIZE_T streamFailure = static_cast<OPJ_SIZE_T>(-1);

inline void require(bool succeeded) {
  if (!succeeded) CodecSupport::failCorrupt();
}

/// The most that are of use for so many samples. Each needs some, and to start them takes
/// longer than a small picture.
inline int worthwhileThreads(std::int64_t samples) {
  return samples < 1 << 20 ? 1 : static_cast<int>(samples >> 17);
}

/// Before the codec reads or writes a header. Its caller only waits for them.
inline void useThreads(Codec& codec, int threads) {
  if (threads < 2) threads = 0;
  codec.get_deleter() = {threads, Jp2Cores::timesForked()};
  Jp2SignalsHeldBack const held;
  // Also for none: the environment can ask for some.
  opj_codec_set_threads(codec.get(), threads);
}

}  // namespace OpenJpeg
