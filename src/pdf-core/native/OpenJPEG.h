#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>

#include <openjpeg.h>

// Owners of OpenJPEG's objects.
namespace OpenJPEG {

// Codecs and streams are the same type to the library.
struct DestroyCodec {
  void operator()(opj_codec_t* codec) const { opj_destroy_codec(codec); }
};
struct DestroyStream {
  void operator()(opj_stream_t* stream) const { opj_stream_destroy(stream); }
};
struct DestroyImage {
  void operator()(opj_image_t* image) const { opj_image_destroy(image); }
};
using Codec = std::unique_ptr<opj_codec_t, DestroyCodec>;
using Stream = std::unique_ptr<opj_stream_t, DestroyStream>;
using Image = std::unique_ptr<opj_image_t, DestroyImage>;

// Threads to help with so many samples; starting them takes longer than a small image. More help little.
inline int GetThreadCount(std::int64_t samples) { return samples < 1 << 20 ? 0 : std::min(opj_get_num_cpus(), 4); }

// The library's own size would take longer to clear than most images to decode.
inline Stream CreateStream(bool isInput) { return Stream(opj_stream_create(1 << 16, isInput)); }

}  // namespace OpenJPEG
