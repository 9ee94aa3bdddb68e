#include "PDFObjectLayer/resources/GOBorrowedNames.h"

#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "PDFObjectLayer/content/GOContentLexer.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// The null object when the holder has no such entry, or no entries at all.
GAObject EntryOfHolder(const GAObject& holder, const GInternedName& key) {
  if (holder.Is(kGAStream)) return GAStream::FromObject(holder).GetDict().Get(key);
  return holder.Is(kGADict) ? GADict::FromObject(holder).Get(key) : GANull();
}

template <class F>
void ForEachCategory(const GAObject& resources, F&& visit) {
  for (std::int32_t category = 0; category < GOResourceManager::kCategoryCount; ++category) {
    const GAObject entries = EntryOfHolder(resources, GOResourceManager::GetCategoryKey(category));
    if (entries.Is(kGADict)) visit(GADict::FromObject(entries));
  }
}

bool BorrowsResources(const GAObject& holder) {
  bool hasOwn = false;
  ForEachCategory(EntryOfHolder(holder, "Resources"_name), [&](const GADict&) { hasOwn = true; });
  return !hasOwn;
}

// False when they don't end. An "EI" inside the data leads to unknown tokens, and so to keeping everything.
bool SkipInlineImageData(GOContentLexer& lexer) {
  constexpr std::string_view kDelimiters = "/[(<%";
  for (int byte; (byte = lexer.ReadByte()) != GOContentLexer::kNoByte;) {
    if (byte != 'E' || lexer.PeekByte() != 'I') continue;
    lexer.ReadByte();
    if (const int next = lexer.PeekByte(); next <= ' ' || kDelimiters.find(static_cast<char>(next)) != kDelimiters.npos)
      return true;
  }
  return false;
}

// The names in streams, each of which is read once: thousands of forms may hold the same fonts with drawn glyphs.
class StreamNames {
 public:
  // Null when it can't be read.
  const GTable<GInternedName>* Get(const GAObject& stream) {
    const auto [known, isNew] = known_.try_emplace(stream);
    if (isNew) known->second.isReadable = Read(GAStream::FromObject(stream), known->second.names);
    return known->second.isReadable ? &known->second.names : nullptr;
  }

 private:
  struct Names {
    GTable<GInternedName> names;
    bool isReadable = false;
  };

  static bool Read(const GAStream& stream, GTable<GInternedName>& names) {
    using enum GOContentTokenKind;
    const GTable<GAStream> streams{stream};
    GOContentLexer lexer(streams);
    GSet<GInternedName> seen;
    GInternedName name;
    for (GOContentTokenKind token; (token = lexer.NextToken()) != kEnd;) {
      if (token == kUnknown || (token == kImageData && !SkipInlineImageData(lexer))) return false;
      if (token != kName) continue;
      name.Assign(lexer.GetTokenText());
      if (seen.Add(name)) names.Append(name);
    }
    return !lexer.GetSyntaxIssues().Contains(GOContentSyntaxIssue::kUnterminatedString);
  }

  std::unordered_map<GAObject, Names> known_;
};

// Looks for each name where it stands, and then in the resources around that, as content is read.
class BorrowedNameSearch {
 public:
  BorrowedNameSearch(const GADict& resources, GSet<GInternedName>& names) : names_(names) {
    page_.resources = resources;
    for (const auto& slot : names) Ask(slot.key, page_);
  }

  BorrowedNameSearch& From(const GAStream& borrower) {
    Read(borrower, page_);
    return *this;
  }

  bool Run() {
    while (isReadable_ && !waiting_.empty()) {
      const GInternedName name = waiting_.back().first;
      Place* const place = waiting_.back().second;
      waiting_.pop_back();
      bool isListed = false;
      ForEachCategory(place->resources, [&](const GADict& entries) { isListed |= entries.Contains(name); });
      if (isListed) {
        Follow(name, *place);
      } else {
        place->missing.push_back(name);
        for (Place* const around : place->around) Ask(name, *around);
      }
    }
    for (const auto& slot : page_.names) names_.Add(slot.key);
    return isReadable_;
  }

 private:
  // What has resources of its own. It may still hold a borrower that finds no name there: Ghostscript writes emoji so
  // that lie in a group.
  struct Place {
    GAObject resources;
    GSet<GInternedName> names;           // that are looked for in these
    std::vector<GInternedName> missing;  // and aren't there
    std::vector<Place*> around;
  };

  void Ask(const GInternedName& name, Place& place) {
    if (place.names.Add(name)) waiting_.emplace_back(name, &place);
  }

  void Follow(const GInternedName& name, Place& place) {
    const auto find = [&](const GInternedName& category) {
      return EntryOfHolder(EntryOfHolder(place.resources, category), name);
    };
    const GAObject xObject = find("XObject"_name);
    if (GAIsName(EntryOfHolder(xObject, "Subtype"_name), "Form"_name)) Draw(xObject, place);
    Draw(find("Pattern"_name), place);
    Draw(EntryOfHolder(EntryOfHolder(find("ExtGState"_name), "SMask"_name), "G"_name), place);
    const GAObject font = find("Font"_name), glyphs = EntryOfHolder(font, "CharProcs"_name);
    if (!glyphs.Is(kGADict)) return;
    if (!BorrowsResources(font)) return Enter(EntryOfHolder(font, "Resources"_name), place);
    GAObject glyph;
    for (GADictIterator i(GADict::FromObject(glyphs)); i.NextValue(glyph);) Draw(glyph, place);
  }

  void Draw(const GAObject& stream, Place& place) {
    if (stream.Is(kGAStream)) BorrowsResources(stream) ? Read(stream, place) : Enter(stream, place);
  }

  void Enter(const GAObject& streamOrResources, Place& around) {
    const auto [found, isNew] = places_.try_emplace(streamOrResources);
    Place& place = found->second;
    if (isNew) {
      const bool isStream = streamOrResources.Is(kGAStream);
      place.resources = isStream ? EntryOfHolder(streamOrResources, "Resources"_name) : streamOrResources;
      // Scribus lists all that a page has so far in each of its groups, so only what a stream names is looked at.
      if (const GTable<GInternedName>* const named = isStream ? streams_.Get(streamOrResources) : nullptr) {
        for (const GInternedName& name : *named) Ask(name, place);
      } else {
        GInternedName name;
        ForEachCategory(place.resources, [&](const GADict& entries) {
          for (GADictIterator i(entries); i.NextKey(name);) Ask(name, place);
        });
      }
    }
    place.around.push_back(&around);
    for (const GInternedName& name : place.missing) Ask(name, around);
  }

  void Read(const GAObject& stream, Place& place) {
    const GTable<GInternedName>* const found = isReadable_ ? streams_.Get(stream) : nullptr;
    isReadable_ = found != nullptr;
    if (!found) return;
    for (const GInternedName& name : *found) Ask(name, place);
  }

  GSet<GInternedName>& names_;
  StreamNames streams_;
  Place page_;
  std::unordered_map<GAObject, Place> places_;  // streams with resources, and resources of fonts
  std::vector<std::pair<GInternedName, Place*>> waiting_;
  bool isReadable_ = true;
};

template <class F>
bool TrueUnlessItFails(F&& search) {
  try {
    return search();
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {
    return false;
  }
}

}  // namespace

bool GOAddBorrowedNames(const GADict& resources, GSet<GInternedName>& names) {
  return TrueUnlessItFails([&] { return BorrowedNameSearch(resources, names).Run(); });
}

bool GOAddNamesInBorrower(const GADict& resources, const GAStream& borrower, GSet<GInternedName>& names) {
  return TrueUnlessItFails([&] { return BorrowedNameSearch(resources, names).From(borrower).Run(); });
}
