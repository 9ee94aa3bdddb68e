/*
 * Encodes a smooth made-up picture once, then in each round decodes it through the project's
 * stream and with bare OpenJPEG calls, and reports the ratio of the two wall times. The project's
 * side starts from the whole file and delivers bytes in blocks, while the bare side gets a code
 * stream already taken out of its boxes and leaves the samples in the library's image.
 */
#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>
#include <cstring>
#include <vector>

#include "BasicFrameworkCoreLayer/codecs/GJPXParser.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "pdf-core/native/GANativeJPXDecodeStream.h"
#include "pdf-core/native/GANativeJPXEncodeStream.h"
#include "pdf-core/native/OpenJPEG.h"

namespace {

constexpr std::int32_t kWidth = 1240, kHeight = 877, kSize = kWidth * kHeight * 3;  // half an A4 page at 150 dpi

GBuffer MakeFile() {
  GBuffer pixels;
  pixels.SetLength(kSize);
  std::uint8_t* pixel = pixels.GetWritable();
  for (std::int32_t i = 0; i < kSize; ++i) {
    // Samples are interleaved by three: 3721 is component 1 of the pixel at x 0, y 1. The waves
    // add up to 110 at most, so values stay within 18 and 238 and fit a byte.
    const int x = i / 3 % kWidth, y = i / 3 / kWidth;
    pixel[i] =
        static_cast<std::uint8_t>(128 + std::lround(60 * std::sin(x / (90.0 + i % 3 * 20)) + 50 * std::cos(y / 70.0)));
  }
  GOImageInfo info;
  info.width = kWidth, info.height = kHeight, info.components = 3, info.bitsPerComponent = 8;
  GANativeJPXEncodeStream encode(std::make_unique<GMemoryInStream>(std::move(pixels)), info, GJPXEncodeSettings(0.8));
  GBuffer file;
  GInStreamReadAll(encode, file);
  return file;
}

// The read callback moves the position on, so it must go back to 0 before each decoding.
struct Input {
  GBuffer bytes;
  OPJ_SIZE_T position = 0;
};

// The library alone, to samples of its own kind.
void DecodeBare(Input& input) {
  input.position = 0;
  const OpenJPEG::Stream stream(opj_stream_default_create(OPJ_TRUE));
  // Without a function to free it, the input stays the caller's and can serve the next round.
  opj_stream_set_user_data(stream.get(), &input, nullptr);
  opj_stream_set_user_data_length(stream.get(), static_cast<OPJ_UINT64>(input.bytes.GetLength()));
  opj_stream_set_read_function(stream.get(), [](void* out, OPJ_SIZE_T count, void* self) -> OPJ_SIZE_T {
    Input& from = *static_cast<Input*>(self);
    // Cuts the request to what is left: at 900 of 1000 bytes, a request for 512 gets 100. After
    // that OpenJPEG expects -1 for the end, not 0.
    count = std::min(count, static_cast<OPJ_SIZE_T>(from.bytes.GetLength()) - from.position);
    if (count == 0) return static_cast<OPJ_SIZE_T>(-1);
    std::memcpy(out, from.bytes.GetData() + from.position, count);
    from.position += count;
    return count;
  });
  const OpenJPEG::Codec codec(opj_create_decompress(OPJ_CODEC_J2K));
  opj_dparameters_t parameters;
  opj_set_default_decoder_parameters(&parameters);
  opj_setup_decoder(codec.get(), &parameters);
  // Has to stand between setting up the decoder and reading the header.
  opj_codec_set_threads(codec.get(), OpenJPEG::GetThreadCount(kSize));
  opj_image_t* image = nullptr;
  opj_read_header(stream.get(), codec.get(), &image);
  // Owns the image from here on, so it is freed on return, before the codec and the stream.
  const OpenJPEG::Image owner(image);
  opj_decode(codec.get(), stream.get(), image);
}

void ReadJPX(benchmark::State& state) {
  const GBuffer file = MakeFile();
  GMemoryInStream boxes(file);
  GJPXParser parser(boxes);
  Input input;
  GInStreamReadAll(*parser.TakeCodeStream(), input.bytes);
  std::vector<std::uint8_t> block(1 << 16);
  using Clock = std::chrono::steady_clock;
  Clock::duration ours{}, bare{};
  for (auto _ : state) {
    const Clock::time_point start = Clock::now();
    GMemoryInStream source(file);
    GANativeJPXDecodeStream decode(source);
    // The reading is all in the condition; it ends at the first result that is not positive.
    while (decode.ReadInto(block.data(), static_cast<std::int32_t>(block.size())) > 0) {
    }
    const Clock::time_point middle = Clock::now();
    DecodeBare(input);
    bare += Clock::now() - middle;
    ours += middle - start;
  }
  state.counters["OpenJPEG <= 1.1"] = static_cast<double>(ours.count()) / static_cast<double>(bare.count());
}
BENCHMARK(ReadJPX)->Unit(benchmark::kMillisecond);

}  // namespace
