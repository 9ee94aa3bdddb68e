/*
 * Times codecs, buffered file reading and tokenizing, each beside a peer: zlib, plain read calls
 * or a memcpy of the test picture. Compare runs both sides in turn within an iteration and reports
 * the speed of the first and the ratio of their processor times. Codec builds a new source and
 * stream in each turn and drains them through ReadToEnd; Through runs an encoder beforehand where
 * a decoder needs coded input. The picture is made once and shared, and the scratch blocks are
 * static, so the benchmarks must run on one thread.
 */
#include <benchmark/benchmark.h>

#include <cstdio>
#include <cstring>
#include <ctime>
#include <functional>
#include <string>

#include <fcntl.h>
#include <unistd.h>
#include <zlib.h>

#include "BasicFrameworkCoreLayer/codecs/GASCII85Stream.h"
#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"
#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/codecs/GLZWDecode.h"
#include "BasicFrameworkCoreLayer/codecs/GPNGPredictor.h"
#include "BasicFrameworkCoreLayer/codecs/GRunLengthStream.h"
#include "BasicFrameworkCoreLayer/codecs/GTIFFPredictor.h"
#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "BasicFrameworkCoreLayer/streams/GTokenizer.h"
#include "tests/BasicFrameworkCoreLayer/codecs/LZWCoder.h"

namespace {

constexpr int kColumns = 2000;
constexpr std::int32_t kBlock = 1 << 16;  // what a reader asks for

// A picture of 8-bit RGB: slow changes, some noise and flat areas.
const GBuffer& Picture() {
  // Built on the first call and never destroyed, so the reference holds until the process ends. It
  // has 2000 * 2000 * 3 = 12,000,000 bytes.
  static const GBuffer& picture = []() -> const GBuffer& {
    auto& data = *new GBuffer;
    std::uint32_t random = 1;
    for (int y = 0; y < 2000; ++y) {
      for (int x = 0; x < kColumns; ++x) {
        random = random * 1664525 + 1013904223;
        // Tiles of 250 pixels: where the tile numbers add up to a multiple of 3 the tile has no
        // noise, elsewhere it gets 0 to 7. At x = 300, y = 500 the sum is 1 + 2, so that tile is
        // flat.
        const int noise = (x / 250 + y / 250) % 3 == 0 ? 0 : static_cast<int>(random >> 29);
        // No value wraps in a byte: 1999 / 9 + 7 = 229 and 3998 / 17 = 235 are the highest.
        for (const int value : {x / 9 + noise, y / 9 + noise, (x + y) / 17})
          data.AppendByte(static_cast<std::uint8_t>(value));
      }
    }
    return data;
  }();
  return picture;
}

// Lines and texts as pages have them.
std::string PageContent() {
  std::string content;
  std::uint32_t random = 1;
  while (content.size() < 10000000) {
    char line[100];
    random = random * 1664525 + 1013904223;
    // Shifts bind tighter than the masks, so each number comes from its own group of bits. The
    // longest line, such as "511.7 511 m 255 63 l S", is far below the 100 bytes of the array.
    std::snprintf(line, sizeof line, "%u.%u %u m %u %u l S\n", random >> 23, random >> 5 & 7, random >> 12 & 511,
                  random >> 20 & 255, random >> 10 & 63);
    content += line;
    // True when the top two bits are zero, for about a quarter of the lines.
    if (random >> 30 == 0) content += "BT /F1 12 Tf 1 0 0 1 72 720 Tm [(Wor) -20 (ld of col) 15 (our)] TJ ET\n";
  }
  return content;
}

// The extra arguments follow the source in the constructor of the stream, as they do in Codec.
template <class Stream, class... Arguments>
GBuffer Through(const GBuffer& data, Arguments... arguments) {
  GMemoryInStream source(data);
  Stream stream(source, arguments...);
  GBuffer result;
  GInStreamReadAll(stream, result);
  return result;
}

std::int64_t ReadToEnd(GInStream& stream) {
  static std::uint8_t block[kBlock];
  std::int64_t total = 0;
  // Zero and negative counts both end the reading. The block is overwritten each time, as only the
  // total is wanted.
  for (std::int32_t read; (read = stream.ReadInto(block, kBlock)) > 0;) total += read;
  return total;
}

// Processor time of this thread: what else the machine does counts for little.
double Now() {
  timespec time;
  // Includes the time that the kernel spends on behalf of this thread, so file reads count, but
  // not time spent waiting.
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// Runs both in turn. Shows the speed of the first, by the bytes that it answers, and its time as a multiple of the
// second's.
void Compare(benchmark::State& state, const char* peer, const std::function<std::int64_t()>& ours,
             const std::function<void()>& bare) {
  // The library's own time covers both sides, so each side gets its own sum. If ours takes 0.03 s
  // and the peer 0.02 s, the ratio shown is 1.5.
  double our = 0, their = 0;
  std::int64_t bytes = 0;
  for (auto _ : state) {
    const double start = Now();
    bytes += ours();
    const double middle = Now();
    bare();
    their += Now() - middle;
    our += middle - start;
  }
  state.counters["MB_s"] = static_cast<double>(bytes) / 1e6 / our;
  state.counters[peer] = our / their;
}

void CopyPicture() {
  static GBuffer copy = Picture();
  std::memcpy(copy.GetWritable(), Picture().GetData(), static_cast<std::size_t>(copy.GetLength()));
  // Makes the compiler assume that the copy is read, so it can't drop the memcpy.
  benchmark::ClobberMemory();
}

// A codec over `data`, beside a plain copy of the picture.
template <class Stream, class... Arguments>
void Codec(benchmark::State& state, const GBuffer& data, Arguments... arguments) {
  // Setting up the streams is part of the timed work. The bytes counted are those that come out,
  // so an encoder's speed is in coded data.
  Compare(
      state, "copying",
      [&] {
        GMemoryInStream source(data);
        Stream stream(source, arguments...);
        return ReadToEnd(stream);
      },
      CopyPicture);
}

void FlateDecode(benchmark::State& state) {
  const GBuffer coded = Through<GFlateEncode>(Picture());
  Compare(
      state, "inflate <= 1.05",
      [&] {
        GMemoryInStream source(coded);
        GFlateDecode decode(source);
        return ReadToEnd(decode);
      },
      [&] {
        static std::uint8_t block[kBlock];
        // Zeroed fields make zlib use its default allocator; inflateInit reads them.
        z_stream zip{};
        inflateInit(&zip);
        zip.next_in = const_cast<Bytef*>(coded.GetData());
        zip.avail_in = static_cast<uInt>(coded.GetLength());
        // Each call gets the full block again. Z_OK means that there is more to come; Z_STREAM_END
        // leaves the loop.
        do {
          zip.next_out = block;
          zip.avail_out = kBlock;
        } while (inflate(&zip, Z_NO_FLUSH) == Z_OK);
        inflateEnd(&zip);
      });
}
BENCHMARK(FlateDecode)->Unit(benchmark::kMillisecond);

void FlateEncode(benchmark::State& state) {
  Compare(
      state, "deflate <= 1.05",
      [] {
        GMemoryInStream source(Picture());
        GFlateEncode encode(source);
        ReadToEnd(encode);
        // Answers the plain length instead of the coded one, so the speed compares with that of
        // FlateDecode.
        return std::int64_t{Picture().GetLength()};
      },
      [] {
        static std::uint8_t block[kBlock];
        z_stream zip{};
        // The stream above is given no level, so its default is used here too; other levels would
        // make the ratio meaningless.
        deflateInit(&zip, GFlateEncode::kDefaultLevel);
        zip.next_in = const_cast<Bytef*>(Picture().GetData());
        zip.avail_in = static_cast<uInt>(Picture().GetLength());
        do {
          zip.next_out = block;
          zip.avail_out = kBlock;
        } while (deflate(&zip, Z_FINISH) == Z_OK);
        deflateEnd(&zip);
      });
}
BENCHMARK(FlateEncode)->Unit(benchmark::kMillisecond);

void HexDecode(benchmark::State& state) { Codec<GHexDecode>(state, Through<GHexEncode>(Picture(), true)); }
void HexEncode(benchmark::State& state) { Codec<GHexEncode>(state, Picture(), true); }
void ASCII85Decode(benchmark::State& state) { Codec<GASCII85Decode>(state, Through<GASCII85Encode>(Picture())); }
void ASCII85Encode(benchmark::State& state) { Codec<GASCII85Encode>(state, Picture()); }
void ASCII85DecodeLines(benchmark::State& state) {
  const GBuffer text = Through<GASCII85Encode>(Picture());
  GBuffer lines;
  // Breaks the text into lines of 72 characters, so that beside ASCII85Decode the cost of skipping
  // line ends shows. substr shortens the last piece by itself.
  for (std::int32_t at = 0; at < text.GetLength(); at += 72) {
    lines.AppendView(text.View().substr(static_cast<std::size_t>(at), 72));
    lines.AppendByte('\n');
  }
  Codec<GASCII85Decode>(state, lines);
}
void RunLengthDecode(benchmark::State& state) { Codec<GRunLengthDecode>(state, Through<GRunLengthEncode>(Picture())); }
void RunLengthEncode(benchmark::State& state) { Codec<GRunLengthEncode>(state, Picture()); }
// The flag goes to the coder and the decoder alike, and both must agree.
void LZWDecode(benchmark::State& state) { Codec<GLZWDecode>(state, GBuffer(CompressLZW(PageContent(), true)), true); }
BENCHMARK(HexDecode);
BENCHMARK(HexEncode);
BENCHMARK(ASCII85Decode);
BENCHMARK(ASCII85DecodeLines);
BENCHMARK(ASCII85Encode);
BENCHMARK(RunLengthDecode);
BENCHMARK(RunLengthEncode);
BENCHMARK(LZWDecode);

// The argument is the number of bytes a pixel.
template <class Encode>
void PNGDecode(benchmark::State& state) {
  const int colors = static_cast<int>(state.range(0));
  // Keeps rows at 6000 bytes whatever the pixel size: 6000 columns of one byte, 2000 of three or
  // 1500 of four.
  const int columns = 3 * kColumns / colors;
  Codec<GPNGOptiDecode>(state, Through<Encode>(Picture(), columns, colors, 8), columns, colors, 8);
}
template <class Encode>
void PNGEncode(benchmark::State& state) {
  Codec<Encode>(state, Picture(), kColumns, 3, 8);
}
BENCHMARK(PNGDecode<GPNGNoneEncode>)->Arg(3);
BENCHMARK(PNGDecode<GPNGSubEncode>)->Arg(1)->Arg(3)->Arg(4);
BENCHMARK(PNGDecode<GPNGUpEncode>)->Arg(3);
BENCHMARK(PNGDecode<GPNGAvgEncode>)->Arg(1)->Arg(3)->Arg(4);
BENCHMARK(PNGDecode<GPNGPaethEncode>)->Arg(1)->Arg(3)->Arg(4);
BENCHMARK(PNGEncode<GPNGSubEncode>);
BENCHMARK(PNGEncode<GPNGUpEncode>);
BENCHMARK(PNGEncode<GPNGAvgEncode>);
BENCHMARK(PNGEncode<GPNGPaethEncode>);

// Bits a sample.
void TIFFDecode(benchmark::State& state) {
  const int bits = static_cast<int>(state.range(0));
  // The picture serves as differences without being encoded first, as any bytes can be summed.
  // Rows stay at 6000 bytes: 16000 columns at 1 bit, 1000 at 16 bits.
  Codec<GTIFFPred2Decode>(state, Picture(), kColumns * 8 / bits, 3, bits);
}
BENCHMARK(TIFFDecode)->Arg(1)->Arg(4)->Arg(8)->Arg(16);

void BitExpand(benchmark::State& state) { Codec<GBitExpander>(state, Picture(), static_cast<int>(state.range(0))); }
void BitCompress(benchmark::State& state) {
  Codec<GBitCompressor>(state, Picture(), static_cast<int>(state.range(0)), 1001);
}
BENCHMARK(BitExpand)->Arg(1)->Arg(4);
BENCHMARK(BitCompress)->Arg(1)->Arg(4);

// A file in the page cache, as a parser reads it and as the system gives it.
void BufferedFile(benchmark::State& state) {
  char name[] = "/tmp/streams-benchmark-XXXXXX";
  // mkstemp writes the final name into the array, which is why it can't be a constant string.
  const int file = mkstemp(name);
  for (int i = 0; i < 84; ++i) {  // a gigabyte
    if (write(file, Picture().GetData(), static_cast<std::size_t>(Picture().GetLength())) < 0)
      state.SkipWithError("no room");
  }
  const auto readPlainly = [&] {
    // As large as the buffer given to the decorator below, for a fair comparison.
    static char block[102400];
    // The descriptor stays open across turns and was left at the end of the file.
    lseek(file, 0, SEEK_SET);
    while (read(file, block, sizeof block) > 0) {
    }
  };
  readPlainly();  // the first to read what was just written also moves its pages in the system's lists
  Compare(
      state, "read <= 1.1",
      [&] {
        GBufferedInStreamDecorator stream(std::make_unique<GFileInStream>(GPathName(name)), 102400);
        std::int64_t total = 0;
        // Takes what the buffer has at hand and passes over it, with no copy into a block of its
        // own.
        for (std::int32_t have; stream.Peek(have); total += have) stream.Consume(have);
        return total;
      },
      readPlainly);
  close(file);
  std::remove(name);
}
BENCHMARK(BufferedFile)->Unit(benchmark::kMillisecond);

void Tokens(benchmark::State& state) {
  GBuffer text;
  // 23 bytes with six tokens, repeated to 6,900,000 bytes.
  for (int i = 0; i < 300000; ++i) text.AppendView("12 0 obj\n612.5 -7 word\n");
  GTokenizer::KeywordTable keywords;
  // "obj" is in the table and "word" isn't, so lookups that hit and that miss are both timed.
  keywords.Put(GBuffer("obj"), 1);
  Compare(
      state, "copying",
      [&] {
        const GMemoryInStream source(text);
        GTokenizer tokenizer(source, keywords, GTokenizer::GetDefaultDelimiters());
        while (tokenizer.NextToken() != GTokenizer::kEnd) {
        }
        // The offset at the end serves as the number of bytes read.
        return tokenizer.GetOffset();
      },
      CopyPicture);
}
BENCHMARK(Tokens)->Unit(benchmark::kMillisecond);

}  // namespace
