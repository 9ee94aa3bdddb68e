#include "BasicFrameworkCoreLayer/codecs/GJBIG2Decode.h"

#include <cstdlib>

#ifdef LUMARIN_JBIG2
#include <jbig2.h>
#include <malloc.h>
#endif

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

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
    if (jbig2_data_in(decoder.get(), block, static_cast<std::size_t>(have)) < 0) break;
    input.Advance(have);
  }
  return decoder;
}

GBuffer DecodePage(GInStream& source, GInStream* globalsSource) {
  Memory memory;
  Globals globals;
  if (globalsSource) {
    globals.reset(jbig2_make_global_ctx(ReadSegments(memory, nullptr, *globalsSource).release()));
  }
  const Decoder decoder = ReadSegments(memory, globals.get(), source);
  jbig2_complete_page(decoder.get());
  GBuffer page;
  if (Jbig2Image* image = jbig2_page_out(decoder.get())) {
    const std::int32_t length = static_cast<std::int32_t>(image->stride * image->height);
    page.SetLength(length);
    std::uint8_t* out = page.GetWritable();
    for (std::int32_t i = 0; i < length; ++i) out[i] = static_cast<std::uint8_t>(~image->data[i]);
    jbig2_release_page(decoder.get(), image);
  }
  return page;
}

#else

GBuffer DecodePage(GInStream&, GInStream*) { throw GSimpleException(GErrorCode::kInvalidData); }

#endif

}  // namespace

GJBIG2Decode::GJBIG2Decode(GInStreamRef source) : GJBIG2Decode(std::move(source), std::unique_ptr<GInStream>()) {}

GJBIG2Decode::GJBIG2Decode(GInStreamRef source, GInStreamRef globals)
    : page_(std::make_unique<GMemoryInStream>(DecodePage(*source, globals.Get()))) {}

std::unique_ptr<GInStream> GJBIG2Decode::Clone() const {
  std::unique_ptr<GJBIG2Decode> copy(new GJBIG2Decode);
  copy->page_ = page_->Clone();
  return copy;
}

std::int32_t GJBIG2Decode::ReadInto(std::uint8_t* out, std::int32_t count) { return page_->ReadInto(out, count); }

std::int64_t GJBIG2Decode::Skip(std::int64_t count) { return page_->Skip(count); }

void GJBIG2Decode::Rewind() { page_->Rewind(); }

const std::uint8_t* GJBIG2Decode::Peek(std::int32_t& have) { return page_->Peek(have); }

void GJBIG2Decode::Consume(std::int32_t count) { page_->Consume(count); }
