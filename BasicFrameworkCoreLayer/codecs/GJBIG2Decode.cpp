/*
 * Decodes one whole JBIG2 page when the stream is constructed and then serves its rows as plain
 * bytes with every bit inverted. The constructors hand the source and the optional globals to
 * DecodePage, which uses jbig2dec or JBIG2Stream depending on LUMARIN_JBIG2. Globals are read
 * before the page because its segments may refer to them. Clones share the finished bitmap, while
 * each stream keeps its own position_.
 */
#include "BasicFrameworkCoreLayer/codecs/GJBIG2Decode.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <limits>

#ifdef LUMARIN_JBIG2
#include <jbig2.h>
#include <malloc.h>
#endif

#include "BasicFrameworkCoreLayer/codecs/JBIG2Bitmap.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#ifndef LUMARIN_JBIG2
#include "BasicFrameworkCoreLayer/codecs/JBIG2Stream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#endif

namespace {

#ifdef LUMARIN_JBIG2

// A few bytes can ask for a page of any size. This is enough for an A0 sheet at 1,200 dpi and a region that fills it.
constexpr std::size_t kMaxMemory = std::size_t{1} << 30;

struct Memory : Jbig2Allocator {
  std::size_t used = 0;

  Memory() {
    alloc = [](Jbig2Allocator* self, std::size_t size) { return Resize(self, nullptr, size); };
    free = [](Jbig2Allocator* self, void* block) {
      static_cast<Memory*>(self)->used -= malloc_usable_size(block);
      std::free(block);
    };
    realloc = Resize;
  }
  static void* Resize(Jbig2Allocator* self, void* block, std::size_t size) {
    std::size_t& used = static_cast<Memory*>(self)->used;
    // malloc_usable_size gives 0 for null, so a plain allocation goes through the same sum. Taking
    // out the block's old size first matters for growth: with 600 MB in use, 500 of them in this
    // block, a resize to 800 MB is measured against 1024 - 100 = 924 and passes.
    const std::size_t old = malloc_usable_size(block);
    if (size > kMaxMemory - (used - old)) return nullptr;
    void* resized = std::realloc(block, size);
    if (resized) used += malloc_usable_size(resized) - old;
    return resized;
  }
};

struct Free {
  void operator()(Jbig2Ctx* decoder) const { jbig2_ctx_free(decoder); }
  void operator()(Jbig2GlobalCtx* globals) const { jbig2_global_ctx_free(globals); }
};
using Decoder = std::unique_ptr<Jbig2Ctx, Free>;
using Globals = std::unique_ptr<Jbig2GlobalCtx, Free>;

Decoder ReadSegments(Memory& memory, Jbig2GlobalCtx* globals, GInStream& source) {
  Decoder decoder(jbig2_ctx_new(
      &memory, JBIG2_OPTIONS_EMBEDDED, globals, [](void*, const char*, Jbig2Severity, std::uint32_t) {}, nullptr));
  if (!decoder) throw GMemoryException();
  GByteSource input(source);
  std::int32_t have;
  for (const std::uint8_t* block = input.GetBlock(have); have > 0; block = input.GetBlock(have)) {
    // An error ends the reading without an exception; what was decoded up to there can still give
    // a page.
    if (jbig2_data_in(decoder.get(), block, static_cast<std::size_t>(have)) < 0) break;
    input.Advance(have);
  }
  return decoder;
}

JBIG2Bitmap DecodePage(GInStream& source, GInStream* globalsSource) {
  // Declared first so that it is destroyed last: both contexts free their blocks through it.
  Memory memory;
  Globals globals;
  if (globalsSource) {
    globals.reset(jbig2_make_global_ctx(ReadSegments(memory, nullptr, *globalsSource).release()));
  }
  const Decoder decoder = ReadSegments(memory, globals.get(), source);
  // Embedded streams may lack an end-of-page segment; this closes the page so that jbig2_page_out
  // can hand it over.
  jbig2_complete_page(decoder.get());
  Jbig2Image* image = jbig2_page_out(decoder.get());
  if (!image) return {};
  JBIG2Bitmap page(image->width, image->height);
  // One copy for all rows, which requires both bitmaps to pad a row to the same number of bytes.
  std::memcpy(page.GetRow(0), image->data, std::size_t{image->stride} * image->height);
  jbig2_release_page(decoder.get(), image);
  return page;
}

#else

std::span<const std::uint8_t> ReadAll(GInStream& source, GBuffer& data) {
  ReadFully(source, data, std::numeric_limits<std::int32_t>::max() - 2);
  return {data.GetData(), static_cast<std::size_t>(data.GetLength())};
}

JBIG2Bitmap DecodePage(GInStream& source, GInStream* globals) {
  JBIG2Stream decoder;
  GBuffer data;
  // Both reads share `data`, so the span of the globals holds only until the page is read.
  if (globals) decoder.ReadGlobals(ReadAll(*globals, data));
  return decoder.ReadPage(ReadAll(source, data));
}

#endif

}  // namespace

GJBIG2Decode::GJBIG2Decode(GInStreamRef source) : GJBIG2Decode(std::move(source), std::unique_ptr<GInStream>()) {}

GJBIG2Decode::GJBIG2Decode(GInStreamRef source, GInStreamRef globals)
    : page_(std::make_shared<JBIG2Bitmap>(DecodePage(*source, globals.Get()))) {}

std::unique_ptr<GInStream> GJBIG2Decode::Clone() const {
  std::unique_ptr<GJBIG2Decode> copy(new GJBIG2Decode);
  copy->page_ = page_;
  copy->position_ = position_;
  return copy;
}

std::int32_t GJBIG2Decode::ReadInto(std::uint8_t* out, std::int32_t count) {
  const std::int64_t left = std::int64_t{page_->GetRowBytes()} * page_->GetHeight() - position_;
  const std::int32_t read = static_cast<std::int32_t>(std::min<std::int64_t>(count, left));
  if (read < 1) return -1;
  const std::uint8_t* from = page_->GetRow(0) + position_;
  // JBIG2 stores black as 1 and the reader gets it as 0, so 0xF0 leaves as 0x0F.
  std::transform(from, from + read, out, [](std::uint8_t byte) { return static_cast<std::uint8_t>(~byte); });
  position_ += read;
  return read;
}

std::int64_t GJBIG2Decode::Skip(std::int64_t count) {
  const std::int64_t left = std::int64_t{page_->GetRowBytes()} * page_->GetHeight() - position_;
  // A negative count becomes 0, so the position cannot move back.
  const std::int64_t skipped = std::clamp<std::int64_t>(count, 0, left);
  position_ += skipped;
  return skipped;
}
