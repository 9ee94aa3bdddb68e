#pragma once

#include <algorithm>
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

// More help little.
inline int GetThreadCount() { return std::min(opj_get_num_cpus(), 4); }

}  // namespace OpenJPEG
