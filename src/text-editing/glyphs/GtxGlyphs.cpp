/*
 * Stores the glyphs of an editable text and answers searches for content, words and lines, nearly
 * all of which rest on one scan by kind. Each glyph has its own allocation, so references to it
 * survive insertions, removals of others and reordering, while indices do not.
 */
#include "text-editing/glyphs/GtxGlyphs.h"

#include <algorithm>

std::int32_t GtxGlyphs::IndexOf(const GtxGlyph* glyph) const {
  const auto found = std::find_if(glyphs_.begin(), glyphs_.end(), [&](const auto& own) { return own.get() == glyph; });
  return found == glyphs_.end() ? kNone : static_cast<std::int32_t>(found - glyphs_.begin());
}

std::int32_t GtxGlyphs::CountKinds(std::uint32_t kinds) const {
  return static_cast<std::int32_t>(
      std::count_if(glyphs_.begin(), glyphs_.end(), [&](const auto& glyph) { return glyph->Is(kinds); }));
}

GtxGlyph& GtxGlyphs::Insert(std::int32_t index, const GtxGlyph& glyph) {
  return **glyphs_.insert(glyphs_.begin() + index, std::make_unique<GtxGlyph>(glyph));
}

void GtxGlyphs::Remove(std::int32_t index) { glyphs_.erase(glyphs_.begin() + index); }

void GtxGlyphs::RemoveKinds(std::uint32_t kinds) {
  std::erase_if(glyphs_, [&](const auto& glyph) { return glyph->Is(kinds); });
}

// Needs each index from 1 to the one before the last exactly once, since moved slots are null
// until they are written back. The start glyph keeps slot 0: with the order 3, 1, 2 the third
// glyph comes to stand at 1.
void GtxGlyphs::Reorder(const std::vector<std::int32_t>& order) {
  std::vector<std::unique_ptr<GtxGlyph>> sorted;
  for (const std::int32_t index : order) sorted.push_back(std::move(glyphs_[static_cast<std::size_t>(index)]));
  std::move(sorted.begin(), sorted.end(), glyphs_.begin() + 1);
}

// The glyph at `from` is not tested itself. So kNone searches forward from index 0, and the count
// searches backward from the last glyph.
std::int32_t GtxGlyphs::FindKind(std::uint32_t kinds, std::int32_t from, bool forward) const {
  for (std::int32_t i = from + (forward ? 1 : -1); i >= 0 && i < GetCount(); i += forward ? 1 : -1) {
    if ((*this)[i].Is(kinds)) return i;
  }
  return kNone;
}

std::int32_t GtxGlyphs::GetFirstContent() const {
  const std::int32_t first = FindKind(kGtxContent, kNone, true);
  return first == kNone ? GetLast() : first;
}

std::int32_t GtxGlyphs::StepContent(std::int32_t from, bool forward) const {
  const std::int32_t next = FindKind(kGtxContent, from, forward);
  return next != kNone ? next : forward ? GetLast() : GetFirstContent();
}

std::int32_t GtxGlyphs::FindWordStart(std::int32_t from, bool forward) const {
  for (std::int32_t i = FindKind(kGtxCharacter, from, forward); i != kNone; i = FindKind(kGtxCharacter, i, forward)) {
    // Looking for content passes over line breaks, so a word that is broken across lines stays one
    // word. With a, b, space, c at 1 to 4, going forward from 1 skips b and answers 4.
    const std::int32_t before = FindKind(kGtxContent, i, false);
    if (before == kNone || !(*this)[before].Is(kGtxCharacter)) return i;
  }
  return forward ? GetLast() : GetFirstContent();
}

std::int32_t GtxGlyphs::FindLastVisible(std::int32_t first, std::int32_t last) const {
  // Starting at `last` + 1 includes `last` itself. When nothing is found, kNone is less than
  // `first`, which is then the answer even if it is not visible.
  return std::max(first, FindKind(kGtxVisible, last + 1, false));
}

GtxGlyphs::Line GtxGlyphs::GetLineAt(std::int32_t index) const {
  const std::int32_t before = FindKind(kGtxLineBreak, index, false), after = FindKind(kGtxLineBreak, index, true);
  // The last line has no break behind it and reaches to the end glyph, so a caret can stand behind
  // the text.
  return {StepContent(before, true), after == kNone ? GetLast() : StepContent(after, false)};
}

std::vector<GtxGlyphs::Line> GtxGlyphs::SplitIntoLines(std::int32_t first, std::int32_t last) const {
  std::vector<Line> lines;
  bool isOpen = false;
  for (std::int32_t i = first; i <= last; ++i) {
    // Only a break closes a line; start and end glyphs are merely passed over. With a, b, break, c
    // at 1 to 4 the lines are 1 to 2 and 4 to 4, and a line without flowing glyphs gets no entry.
    if ((*this)[i].Is(kGtxLineBreak)) isOpen = false;
    if (!(*this)[i].Is(kGtxFlowing)) continue;
    if (!std::exchange(isOpen, true)) lines.push_back({i, i});
    lines.back().second = i;
  }
  return lines;
}
