// Text conversions against iconv and ICU, each over 64 KB of text.
#include <cstdint>
#include <string>
#include <string_view>

#include <benchmark/benchmark.h>
#include <iconv.h>
#include <unicode/ustring.h>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

// The values index kSentences and are passed as the second benchmark argument, so the order of
// both lists must agree.
enum Language { kEnglish, kFrench, kJapanese };

// Adds whole sentences, so no multi-byte character is cut at the end and the text may run a little
// over: 1873 English sentences of 35 bytes make 65,555.
std::string SampleUTF8(std::int64_t language) {
  constexpr std::string_view kSentences[] = {
      "Overprint is on for white objects. ", "La s\u00E9lection d\u00E9j\u00E0 vue, tr\u00E8s bien \u00E7a. ",
      "\u5370\u5237\u7528\u306E\u6587\u66F8\u3092\u78BA\u8A8D\u3057\u307E\u3059\u3002"};
  std::string text;
  while (text.size() < 65536) text += kSentences[language];
  return text;
}

struct Pair {
  const GEncoding* encoding;
  const char* name;
};

// The index is the first benchmark argument; the argument lists below must keep it from 0 to 2.
Pair Get(std::int64_t index) {
  const Pair pairs[] = {{GUTF8Encoding::GetInstance(), "UTF-8"},
                        {GWinAnsiEncoding::GetInstance(), "CP1252"},
                        {GPlatformEncoding::GetMacJapaneseEncoding(), "CP932"}};
  return pairs[index];
}

// Both directions count UTF-16 units rather than bytes, which makes reading and writing comparable
// across encodings.
void Report(benchmark::State& state, std::int32_t units) {
  state.SetItemsProcessed(state.iterations() * units);
  state.SetLabel(Get(state.range(0)).name);
}

void ReadOurs(benchmark::State& state) {
  const GEncoding* encoding = Get(state.range(0)).encoding;
  const GString text = GString::FromUTF8(SampleUTF8(state.range(1)));
  const GBuffer bytes = text.ToBuffer(encoding);
  GBuffer units;
  for (auto _ : state) encoding->ToUnicode(bytes, units);
  Report(state, units.GetUnitCount());
}

void WriteOurs(benchmark::State& state) {
  const GEncoding* encoding = Get(state.range(0)).encoding;
  // Prepared before the loop, so that only the conversion out of Unicode is timed.
  const GBuffer units = GString::FromUTF8(SampleUTF8(state.range(1))).ToUnicodeBuffer();
  GBuffer bytes;
  for (auto _ : state) encoding->ConvertFrom(units, *GUnicodeEncoding::GetInstance(), bytes);
  Report(state, units.GetUnitCount());
}

void RunIconv(benchmark::State& state, const char* to, const char* from, const GBuffer& source, std::int32_t units) {
  const iconv_t converter = iconv_open(to, from);
  // Enough for both directions: 65,555 English characters take 131,110 bytes as UTF-16, and the
  // room is 196,864.
  std::string out(3 * 65536 + 256, '\0');
  for (auto _ : state) {
    // iconv moves the pointers and lowers the counts as it goes, so they start afresh in each
    // turn; otherwise the second turn would have nothing left to convert.
    char *at = reinterpret_cast<char*>(const_cast<std::uint8_t*>(source.GetData())), *target = out.data();
    std::size_t left = source.View().size(), room = out.size();
    if (iconv(converter, &at, &left, &target, &room) == static_cast<std::size_t>(-1)) state.SkipWithError("iconv");
  }
  iconv_close(converter);
  Report(state, units);
}

void ReadIconv(benchmark::State& state) {
  const Pair pair = Get(state.range(0));
  const GString text = GString::FromUTF8(SampleUTF8(state.range(1)));
  // The temporary buffers live until RunIconv returns, so its reference to the source holds.
  // Naming the byte order keeps iconv from writing a byte order mark.
  RunIconv(state, "UTF-16LE", pair.name, text.ToBuffer(pair.encoding), text.ToUnicodeBuffer().GetUnitCount());
}

void WriteIconv(benchmark::State& state) {
  const GBuffer units = GString::FromUTF8(SampleUTF8(state.range(1))).ToUnicodeBuffer();
  RunIconv(state, Get(state.range(0)).name, "UTF-16LE", units, units.GetUnitCount());
}

void ReadICU(benchmark::State& state) {
  const std::string text = SampleUTF8(state.range(1));
  // UTF-8 never yields more UTF-16 units than it has bytes: two bytes give one unit, four give
  // two.
  std::u16string units(text.size(), u'\0');
  std::int32_t length = 0;
  for (auto _ : state) {
    // ICU functions return at once when the status already holds a failure, so it is reset in each
    // turn.
    UErrorCode status = U_ZERO_ERROR;
    u_strFromUTF8(units.data(), static_cast<std::int32_t>(units.size()), &length, text.data(),
                  static_cast<std::int32_t>(text.size()), &status);
  }
  Report(state, length);
}

void WriteICU(benchmark::State& state) {
  const GBuffer units = GString::FromUTF8(SampleUTF8(state.range(1))).ToUnicodeBuffer();
  // A UTF-16 unit takes at most three bytes in UTF-8.
  std::string text(3 * 65536 + 256, '\0');
  for (auto _ : state) {
    UErrorCode status = U_ZERO_ERROR;
    std::int32_t length = 0;
    u_strToUTF8(text.data(), static_cast<std::int32_t>(text.size()), &length,
                reinterpret_cast<const UChar*>(units.GetData()), units.GetUnitCount(), &status);
  }
  Report(state, units.GetUnitCount());
}

// UTF-8 gets all three languages, the other two encodings just the one whose characters they can
// hold.
void AllPairs(benchmark::internal::Benchmark* benchmark) {
  benchmark->Args({0, kEnglish})->Args({0, kFrench})->Args({0, kJapanese})->Args({1, kFrench})->Args({2, kJapanese});
}
void UTF8Only(benchmark::internal::Benchmark* benchmark) {
  benchmark->Args({0, kEnglish})->Args({0, kFrench})->Args({0, kJapanese});
}
BENCHMARK(ReadOurs)->Apply(AllPairs);
BENCHMARK(ReadIconv)->Apply(AllPairs);
BENCHMARK(ReadICU)->Apply(UTF8Only);
BENCHMARK(WriteOurs)->Apply(AllPairs);
BENCHMARK(WriteIconv)->Apply(AllPairs);
BENCHMARK(WriteICU)->Apply(UTF8Only);

// One short text at a time, as object trees hold them.
void ShortText(benchmark::State& state) {
  const GBuffer bytes("Overprint");
  for (auto _ : state) {
    // Built anew in each turn, so the cost of making the text counts and nothing kept from an
    // earlier turn can help.
    const GString text(bytes, Get(state.range(0)).encoding);
    benchmark::DoNotOptimize(text.ToUnicodeBuffer());
  }
  state.SetLabel(Get(state.range(0)).name);
}
// Both ends are included, which covers the three entries of Get.
BENCHMARK(ShortText)->DenseRange(0, 2);

}  // namespace
