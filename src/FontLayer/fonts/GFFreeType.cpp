#include "FontLayer/fonts/GFFreeType.h"

#include FT_BBOX_H
#include FT_MODULE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <ctime>
#include <new>

#include "FontLayer/GFException.h"

namespace {

// Where memory runs out, FreeType often goes on with less: without a format of fonts, say. So its blocks come from
// here.
thread_local bool hasRunOut = false;

void* Keep(void* block) {
  if (!block) hasRunOut = true;
  return block;
}

FT_MemoryRec_ memory{
    nullptr, [](FT_Memory, long size) { return Keep(std::malloc(static_cast<std::size_t>(size))); },
    [](FT_Memory, void* block) { std::free(block); },
    [](FT_Memory, long, long size, void* block) { return Keep(std::realloc(block, static_cast<std::size_t>(size))); }};

// Takes a step that can be repeated. As for operator new, room is made where memory runs out, and it is tried again.
template <class Step>
FT_Error Take(Step&& step) {
  for (const bool isLast : {false, true}) {
    hasRunOut = false;
    const FT_Error error = step();
    if (!hasRunOut && error != FT_Err_Out_Of_Memory) return error;
    const std::new_handler makeRoom = std::get_new_handler();
    if (isLast || !makeRoom) break;
    makeRoom();
  }
  throw GMemoryException();
}

FT_Library GetLibrary() {
  static const auto library = [] {
    std::unique_ptr<std::remove_pointer_t<FT_Library>, decltype(&FT_Done_Library)> made(nullptr, FT_Done_Library);
    const FT_Error error = Take([&made] {
      FT_Library started = nullptr;
      const FT_Error failure = FT_New_Library(&memory, &started);
      made.reset(started);
      if (!failure) FT_Add_Default_Modules(started);
      return failure;
    });
    if (error) throw GFFreeTypeException(error);
    return made.release();
  }();
  return library;
}

// Of this thread, in microseconds: waiting for others doesn't count.
std::int64_t GetProcessorTime() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return std::int64_t{time.tv_sec} * 1'000'000 + time.tv_nsec / 1000;
}

// The microseconds that the glyphs of a font took beyond what they were allowed.
constexpr std::int64_t kMostDebt = 300'000;
std::int64_t GetDebt(FT_Face face) { return reinterpret_cast<std::intptr_t>(face->generic.data); }

struct PathBuilder {
  GPathData& path;
  double scale;
  GPoint current;
  bool isOpen = false;

  GPoint Map(const FT_Vector* point) const { return {point->x * scale, point->y * scale}; }
  void Close() {
    if (isOpen) path.ClosePath();
    isOpen = false;
  }
};

PathBuilder& Get(void* user) { return *static_cast<PathBuilder*>(user); }

int MoveTo(const FT_Vector* to, void* user) {
  PathBuilder& builder = Get(user);
  builder.Close();
  builder.current = builder.Map(to);
  builder.path.MoveTo(builder.current);
  builder.isOpen = true;
  return 0;
}

int LineTo(const FT_Vector* to, void* user) {
  PathBuilder& builder = Get(user);
  builder.current = builder.Map(to);
  builder.path.LineTo(builder.current);
  return 0;
}

// The cubic curve of the same shape.
int ConicTo(const FT_Vector* control, const FT_Vector* to, void* user) {
  PathBuilder& builder = Get(user);
  const GPoint start = builder.current, middle = builder.Map(control), end = builder.Map(to);
  const auto mix = [&](const GPoint& a) { return GPoint{(a.x + 2 * middle.x) / 3, (a.y + 2 * middle.y) / 3}; };
  builder.path.CurveTo(mix(start), mix(end), end);
  builder.current = end;
  return 0;
}

int CubicTo(const FT_Vector* control1, const FT_Vector* control2, const FT_Vector* to, void* user) {
  PathBuilder& builder = Get(user);
  builder.current = builder.Map(to);
  builder.path.CurveTo(builder.Map(control1), builder.Map(control2), builder.current);
  return 0;
}

}  // namespace

GFFreeType::Face GFFreeType::Open(const void* data, std::size_t length, int fontInCollection) {
  const FT_Library library = GetLibrary();
  Face face;
  Take([&] {
    face.reset();
    FT_Face opened = nullptr;
    const FT_Error failure = FT_New_Memory_Face(library, static_cast<const FT_Byte*>(data),
                                                static_cast<FT_Long>(length), fontInCollection, &opened);
    if (!failure) face.reset(opened);
    return failure;
  });
  return face;
}

// Large programs may owe more: those numbered by CID have far fewer, and so larger, glyphs than their count says.
bool GFFreeType::IsGivenUp(FT_Face face) {
  return GetDebt(face) >= kMostDebt + static_cast<std::int64_t>(face->stream->size) / 2;
}

// Subroutines that call each other can keep a glyph busy thousands of times as long as an honest one of its size. Each
// load is allowed many times what that needs, and the sum counts, so that neither a coarse clock nor one stall of the
// machine ends a good font.
bool GFFreeType::LoadGlyph(FT_Face face, unsigned glyph) {
  if (IsGivenUp(face)) return false;
  const std::int64_t allowed = 50 + static_cast<std::int64_t>(face->stream->size) / face->num_glyphs;
  const std::int64_t start = GetProcessorTime();
  const FT_Error error =
      Take([=] { return FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP); });
  const std::int64_t taken = std::min(GetProcessorTime() - start, kMostDebt / 3);
  const std::int64_t debt = std::max<std::int64_t>(GetDebt(face) + taken - std::min(allowed, kMostDebt / 30), 0);
  face->generic.data = reinterpret_cast<void*>(static_cast<std::intptr_t>(debt));
  return error == 0 && face->glyph->format == FT_GLYPH_FORMAT_OUTLINE;
}

void GFFreeType::AppendOutline(FT_Outline& outline, double scale, GPathData& path) {
  PathBuilder builder{path, scale, {}};
  const FT_Outline_Funcs functions{MoveTo, LineTo, ConicTo, CubicTo, 0, 0};
  FT_Outline_Decompose(&outline, &functions, &builder);
  builder.Close();
}

GRect GFFreeType::GetBounds(FT_Outline& outline, double scale) {
  FT_BBox box;
  if (outline.n_points == 0 || FT_Outline_Get_BBox(&outline, &box) != 0) return {};
  return {box.xMin * scale, box.yMin * scale, box.xMax * scale, box.yMax * scale};
}
