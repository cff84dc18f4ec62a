#pragma once

#include <openjpeg.h>

#include <memory>

#include "formats/common/CodecSupport.h"

namespace OpenJpeg {

template <auto destroy>
struct Destroyer {
  void operator()(auto* handle) const noexcept { destroy(handle); }
};

using Codec = std::unique_ptr<opj_codec_t, Destroyer<opj_destroy_codec>>;
using Stream = std::unique_ptr<opj_stream_t, Destroyer<opj_stream_destroy>>;
using Image = std::unique_ptr<opj_image_t, Destroyer<opj_image_destroy>>;

/// What a stream's read and write functions answer when they fail.
constexpr OPJ_SIZE_T streamFailure = static_cast<OPJ_SIZE_T>(-1);

inline void require(bool succeeded) {
  if (!succeeded) CodecSupport::failCorrupt();
}

/// OpenJPEG starts as many as the environment asks for.
inline void useNoThreads(Codec const& codec) { opj_codec_set_threads(codec.get(), 0); }

}  // namespace OpenJpeg
