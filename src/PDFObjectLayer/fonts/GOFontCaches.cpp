/*
 * Remembers what fonts have read, in two ways: a list of fonts in order of use, and maps from
 * stream objects to parsed streams, each stamped from a running counter. A listed font points back
 * at its list through `recentList_`, and both sides have to change together, as Touch, Remove and
 * the destructor do. Dropping a document goes through the fonts, then the programs, then the
 * CMaps.
 */
#include "PDFObjectLayer/fonts/GOFontCaches.h"

#include <algorithm>

#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "pdf-core/objects/GADoc.h"

GORecentFontList::~GORecentFontList() {
  for (GOFontResource* font : fonts_) font->recentList_ = nullptr;
}

// Removing and appending moves a listed font to the end. A 51st font pushes out the front one,
// whose caches are reset.
void GORecentFontList::Touch(GOFontResource& font) {
  constexpr std::size_t kMostFonts = 50;
  if (font.recentList_) font.recentList_->Remove(font);
  fonts_.push_back(&font);
  font.recentList_ = this;
  if (fonts_.size() > kMostFonts) Release(*fonts_.front());
}

bool GORecentFontList::Contains(const GOObject& object) const {
  return std::find(fonts_.begin(), fonts_.end(), &object) != fonts_.end();
}

void GORecentFontList::Release(GOObject& object) {
  if (!object.IsKind(GOObjectKind::kFontResource)) return;
  GOFontResource& font = static_cast<GOFontResource&>(object);
  Remove(font);
  font.ResetCaches();
}

void GORecentFontList::ReleaseAll() {
  while (!fonts_.empty()) Release(*fonts_.back());
}

void GORecentFontList::Remove(const GOFontResource& font) {
  if (std::erase(fonts_, &font) > 0) font.recentList_ = nullptr;
}

void GORecentFontList::ForgetDocument(const GADoc& doc) {
  // Walks a copy, because Release erases from `fonts_`.
  for (GOFontResource* font : std::vector(fonts_)) {
    if (font->GetObject().GetDoc() == doc) Release(*font);
  }
}

bool GOFontEngineCache::Lookup(const GAObject& key, GFParsedStream& parsed) {
  const auto found = entries_.find(key);
  if (found == entries_.end()) return false;
  found->second.lastUse = uses_++;
  parsed = found->second.parsed;
  return true;
}

void GOFontEngineCache::Insert(const GAObject& key, const GFParsedStream& parsed) {
  constexpr std::size_t kMostIdle = 10;
  std::vector<std::uint64_t> idle;
  for (const auto& [object, entry] : entries_) {
    if (entry.IsIdle()) idle.push_back(entry.lastUse);
  }
  // With 12 idle entries the two smallest stamps stay in `idle`, and their entries go. No two
  // entries share a stamp, so the search can't hit one in use. The new entry is not counted yet.
  if (idle.size() > kMostIdle) {
    std::sort(idle.begin(), idle.end());
    idle.resize(idle.size() - kMostIdle);
    std::erase_if(entries_, [&](const auto& entry) {
      return std::binary_search(idle.begin(), idle.end(), entry.second.lastUse);
    });
  }
  entries_.insert_or_assign(key, Entry{parsed, uses_++});
}

bool GOFontEngineCache::ForgetDocument(const GADoc& doc) {
  return std::erase_if(entries_, [&](const auto& entry) { return entry.first.GetDoc() == doc; }) > 0;
}

bool GOFontEngineCache::ForgetIdleOfDocument(const GADoc& doc) {
  return std::erase_if(entries_,
                       [&](const auto& entry) { return entry.second.IsIdle() && entry.first.GetDoc() == doc; }) > 0;
}

void GOFontCaches::ForgetDocument(const GADoc& doc) {
  recent.ForgetDocument(doc);
  programs.ForgetDocument(doc);
  cmaps.ForgetDocument(doc);
}
