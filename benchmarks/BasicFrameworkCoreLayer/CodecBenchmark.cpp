/*
 * Times the JPEG, fax and cipher streams on a picture or drawing computed at the start. Input for
 * the decoders is coded once, before the timed loop; Compare then rewinds and drains one stream in
 * each iteration. For JPEG it takes turns with bare libjpeg and reports the ratio of the two
 * times, while fax and ciphers go through ReadOnly, which keeps the speed alone.
 */
#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>
#include <string>
#include <vector>

#include <cstdio>
#include <jpeglib.h>

#include "BasicFrameworkCoreLayer/codecs/GCCITTStream.h"
#include "BasicFrameworkCoreLayer/codecs/GCipherStream.h"
#include "BasicFrameworkCoreLayer/codecs/GDCTStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

namespace {

constexpr std::int32_t kWidth = 2480, kHeight = 1754;  // half an A4 page at 300 dpi
// Bytes of 8-bit RGB: 2480 * 1754 * 3 = 13,049,760, which fits the 32-bit counters and stream
// lengths.
constexpr std::int32_t kSize = kWidth * kHeight * 3;

// Waves with a little noise, as a photograph has them.
std::string MakePicture() {
  std::string pixels(kSize, 0);
  std::uint32_t seed = 1;
  for (std::int32_t i = 0; i < kSize; ++i) {
    seed = seed * 1664525 + 1013904223;
    const int x = i / 3 % kWidth, y = i / 3 / kWidth;
    // The waves stay between 128 - 110 = 18 and 128 + 110 = 238, and the top three bits of the
    // seed add at most 7, so no byte passes 245 and wraps. The divisors 90, 110 and 130 put the
    // three colours out of step.
    pixels[static_cast<std::size_t>(i)] = static_cast<char>(
        128 + std::lround(60 * std::sin(x / (90.0 + i % 3 * 20)) + 50 * std::cos(y / 70.0)) + (seed >> 29));
  }
  return pixels;
}

// Stops at a negative count, so an empty part alone doesn't end the reading.
std::string ReadAll(GInStream& stream) {
  std::string all;
  GBuffer part;
  while (stream.Read(part, 1 << 20) >= 0) all += part.View();
  return all;
}

GMemoryInStream Over(const std::string& data) {
  return GMemoryInStream(data.data(), static_cast<std::int32_t>(data.size()));
}

// Reads `ours` in blocks and runs `bare`, turn by turn; tells how many times as long ours took, and its speed in plain
// data.
template <class Bare>
void Compare(benchmark::State& state, GInStream& ours, Bare bare) {
  using Clock = std::chrono::steady_clock;
  // Must also hold a full scanline that the bare decoder writes: 2480 * 3 = 7440 bytes.
  constexpr std::int32_t kBlock = 1 << 16;
  std::vector<std::uint8_t> block(kBlock);
  Clock::duration oursTime{}, bareTime{};
  for (auto _ : state) {
    const Clock::time_point start = Clock::now();
    // The last turn left the stream at its end; without this, later turns would time an empty
    // read.
    ours.Rewind();
    while (ours.ReadInto(block.data(), kBlock) > 0) {
    }
    const Clock::time_point middle = Clock::now();
    bare(block.data(), kBlock);
    bareTime += Clock::now() - middle;
    oursTime += middle - start;
  }
  state.counters["libjpeg <= 1.1"] = static_cast<double>(oursTime.count()) / static_cast<double>(bareTime.count());
  state.counters["MB/s"] =
      static_cast<double>(state.iterations()) * kSize / 1e6 / std::chrono::duration<double>(oursTime).count();
}

void ReadJPEG(benchmark::State& state) {
  const std::string picture = MakePicture();
  GMemoryInStream plain = Over(picture);
  GDCTEncode encode(plain, kWidth, kHeight, 3, -1, 90);
  const std::string coded = ReadAll(encode);
  GMemoryInStream source = Over(coded);
  GDCTDecode decode(source);
  Compare(state, decode, [&](std::uint8_t* block, std::int32_t) {
    jpeg_error_mgr errors;
    jpeg_decompress_struct jpeg;
    // Has to be set before the create call, which may already report errors. This handler ends the
    // process on a fatal error.
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(coded.data()), coded.size());
    jpeg_read_header(&jpeg, TRUE);
    jpeg_start_decompress(&jpeg);
    while (jpeg.output_scanline < jpeg.output_height) jpeg_read_scanlines(&jpeg, &block, 1);
    jpeg_finish_decompress(&jpeg);
    jpeg_destroy_decompress(&jpeg);
  });
}
BENCHMARK(ReadJPEG)->Unit(benchmark::kMillisecond);

void WriteJPEG(benchmark::State& state) {
  const std::string picture = MakePicture();
  GMemoryInStream source = Over(picture);
  GDCTEncode encode(source, kWidth, kHeight, 3, -1, 90);
  Compare(state, encode, [&](std::uint8_t*, std::int32_t) {
    jpeg_error_mgr errors;
    jpeg_compress_struct jpeg;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    // Null makes jpeg_mem_dest allocate the buffer itself and enlarge it as needed; freeing it is
    // left to the caller.
    unsigned char* out = nullptr;
    unsigned long length = 0;
    jpeg_mem_dest(&jpeg, &out, &length);
    jpeg.image_width = kWidth;
    jpeg.image_height = kHeight;
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    // Needs the input colour space set, and overwrites quality and sampling, so those two follow
    // it.
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, 90, TRUE);
    jpeg.comp_info[0].h_samp_factor = jpeg.comp_info[0].v_samp_factor = 1;  // colours in full resolution, as ours
    jpeg_start_compress(&jpeg, TRUE);
    while (jpeg.next_scanline < jpeg.image_height) {
      JSAMPROW row =
          reinterpret_cast<JSAMPROW>(const_cast<char*>(picture.data())) + std::size_t{jpeg.next_scanline} * kWidth * 3;
      jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    free(out);
  });
}
BENCHMARK(WriteJPEG)->Unit(benchmark::kMillisecond);

// No bare library beside these: MB/s tell.
void ReadOnly(benchmark::State& state, GInStream& stream) {
  Compare(state, stream, [](std::uint8_t*, std::int32_t) {});
  // The ratio was taken against an empty call and means nothing. The key must match the one in
  // Compare.
  state.counters.erase("libjpeg <= 1.1");
}

std::string MakeDrawing() {
  std::string pixels(kSize, '\xFF');
  // Taken as one bit a pixel, 2480 columns fill 310 bytes, so i / 310 is the row and i % 310 the
  // byte in it. Marks fill the first 40 bytes of rows 0 to 19 in each 40 rows; the rest stays
  // 0xFF.
  for (std::int32_t i = 0; i < kSize; ++i) {
    if (i % 310 < 40 && i / 310 % 40 < 20) pixels[static_cast<std::size_t>(i)] = static_cast<char>(i / 310 * (i % 7));
  }
  return pixels;
}

void Fax(benchmark::State& state) {
  const GCCITTParameters parameters{.k = static_cast<std::int32_t>(state.range(0)), .columns = kWidth};
  const std::string drawing = MakeDrawing();
  GMemoryInStream plain = Over(drawing);
  GCCITTEncode encode(plain, parameters);
  // Drains the encoder even when it is the one to be timed; Compare rewinds it first.
  const std::string coded = ReadAll(encode);
  GMemoryInStream source = Over(coded);
  GCCITTDecode decode(source, parameters);
  if (state.range(1)) {
    ReadOnly(state, encode);
  } else {
    ReadOnly(state, decode);
  }
}
BENCHMARK(Fax)->ArgNames({"k", "encode"})->ArgsProduct({{-1, 0}, {0, 1}})->Unit(benchmark::kMillisecond);

void Decrypt(benchmark::State& state) {
  const std::string picture = MakePicture();
  const GBuffer key("0123456789abcdef");
  GMemoryInStream plain = Over(picture);
  GAESEnDeCrypt encrypt(plain, key, GAESEnDeCrypt::kEncrypt, GAESEnDeCrypt::kChained);
  const std::string coded = ReadAll(encrypt);
  GMemoryInStream source = Over(coded);
  GAESEnDeCrypt aes(source, key, GAESEnDeCrypt::kDecrypt, GAESEnDeCrypt::kChained);
  // RC4 takes any bytes, so the AES output serves as its input too; only the speed matters, not
  // what comes out.
  GRC4EnDeCrypt rc4(std::make_unique<GMemoryInStream>(coded.data(), static_cast<std::int32_t>(coded.size())), key);
  if (state.range(0)) {
    ReadOnly(state, rc4);
  } else {
    ReadOnly(state, aes);
  }
}
BENCHMARK(Decrypt)->ArgName("rc4")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
