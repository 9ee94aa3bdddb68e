#include "FontLayer/subsetting/GFSubsetterCFF.h"

#include <algorithm>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "FontLayer/fonts/GFFontImp.h"
#include "FontLayer/subsetting/GFCFFFromType1.h"
#include "FontLayer/subsetting/GFCFFToCFF.h"
#include "FontLayer/subsetting/GFCharStringScanner.h"

namespace {

constexpr std::string_view kEmptyGlyph = "\x0e", kEmptySubr = "\x0b";

// Whether each glyph of the program, by its place in it, is wanted. Those of CID-keyed programs are asked for by CID.
std::vector<bool> GetKeptGlyphs(const GFCFF& program, const std::set<std::int32_t>& glyphs) {
  std::vector<bool> kept(program.glyphs.size());
  for (std::size_t i = 0; i < kept.size(); ++i) {
    kept[i] = i == 0 || glyphs.contains(program.IsCIDKeyed() ? program.charset[i] : static_cast<std::int32_t>(i));
  }
  return kept;
}

// The glyph that a standard code stands for; 0 when the program has none.
std::size_t FindStandardGlyph(const GFCFF& program, std::uint8_t code) {
  GBuffer name;
  if (!GStandardEncoding::GetInstance()->GetGlyphName(GCharCode(code), name)) return 0;
  for (std::size_t i = 1; i < program.charset.size(); ++i) {
    if (program.GetString(program.charset[i]) == name.View()) return i;
  }
  return 0;
}

void EmptyUnused(std::vector<std::string_view>& subrs, const std::vector<bool>& used) {
  // The number of subroutines is part of how they are numbered, so all stay in their places.
  if (std::find(used.begin(), used.end(), true) == used.end()) {
    subrs.clear();
    return;
  }
  for (std::size_t i = 0; i < subrs.size(); ++i) {
    if (!used[i]) subrs[i] = kEmptySubr;
  }
}

void RemoveGlyphs(GFCFF& program, const std::vector<bool>& kept) {
  std::size_t end = 0;
  for (std::size_t i = 0; i < kept.size(); ++i) {
    if (program.IsCIDKeyed()) {  // found by their CIDs, so they can move together
      if (!kept[i]) continue;
      program.glyphs[end] = program.glyphs[i];
      program.charset[end] = program.charset[i];
      if (!program.groups.empty()) program.groups[end] = program.groups[i];
      ++end;
    } else if (kept[i]) {
      end = i + 1;
    } else {
      program.glyphs[i] = kEmptyGlyph;
      program.charset[i] = 0;
    }
  }
  program.glyphs.resize(end);
  program.charset.resize(end);
  if (!program.groups.empty()) program.groups.resize(end);
  std::erase_if(program.moreCodes, [&](const auto& code) {
    return std::find(program.charset.begin(), program.charset.end(), code.second) == program.charset.end();
  });
}

}  // namespace

bool GFSubsetterCFF::Write(std::set<std::int32_t>& glyphs, GBuffer& out, GFReport& report) const {
  GFCFF program;
  if (GFFontType1::CanHold(font_)) {
    const auto isWanted = [&](std::int32_t gid) { return glyphs.contains(gid); };
    std::unique_ptr<GFCFF> converted = GFCFFFromType1(GFFontType1(font_)).Convert(report, isWanted);
    if (!converted) return false;
    program = std::move(*converted);
  } else {
    program = GFCFF::Read(static_cast<const GFFontImp&>(*font_.GetImp()).GetCFF());
  }
  std::vector<bool> kept = GetKeptGlyphs(program, glyphs);
  GFCharStringScanner scanner(program);
  for (std::size_t i = 0; i < kept.size(); ++i) {
    if (kept[i]) scanner.Scan(i);
  }
  const std::bitset<256> parts = scanner.GetParts();
  for (std::size_t code = 0; code < parts.size() && !program.IsCIDKeyed(); ++code) {
    const std::size_t part = parts[code] ? FindStandardGlyph(program, static_cast<std::uint8_t>(code)) : 0;
    if (part > 0 && !kept[part]) {
      kept[part] = true;
      glyphs.insert(static_cast<std::int32_t>(part));
      scanner.Scan(part);
    }
  }
  if (scanner.IsComplete()) {
    EmptyUnused(program.globalSubrs, scanner.GetUsedGlobalSubrs());
    for (std::size_t i = 0; i < program.privates.size(); ++i) {
      EmptyUnused(program.privates[i].subrs, scanner.GetUsedSubrs(i));
    }
  }
  RemoveGlyphs(program, kept);
  program.name = name_;
  // Printers keep glyphs under these numbers, and would take the subset for the whole font or another subset of it.
  for (const std::uint16_t op : {kCFFUniqueID, kCFFXUID, kCFFUIDBase}) program.top.Remove(op);
  return GFCFFToCFF(program).Write(out, report);
}
