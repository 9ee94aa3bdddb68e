#include "PDFObjectLayer/resources/GOBorrowedNames.h"

#include <string_view>
#include <unordered_map>
#include <unordered_set>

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

class BorrowedNameSearch {
 public:
  BorrowedNameSearch(const GADict& resources, GSet<GInternedName>& names, StreamNames& streams)
      : resources_(resources), names_(names), streams_(streams) {
    for (const auto& slot : names) waiting_.Append(slot.key);
  }

  BorrowedNameSearch& From(const GAStream& borrower) {
    Read(borrower);
    return *this;
  }

  bool Run() {
    for (LookAtWaiting(); readable_ && !within_.IsEmpty(); LookAtWaiting()) LookWithin();
    return readable_;
  }

 private:
  GAObject Find(const GInternedName& category, const GInternedName& name) const {
    return EntryOfHolder(resources_.Get(category), name);
  }

  void LookAtWaiting() {
    while (readable_ && !waiting_.IsEmpty()) {
      const GInternedName name = waiting_.GetLast();
      waiting_.RemoveLast();
      const GAObject xObject = Find("XObject"_name, name);
      if (GAIsName(EntryOfHolder(xObject, "Subtype"_name), "Form"_name)) ReadIfBorrowing(xObject);
      ReadIfBorrowing(Find("Pattern"_name, name));
      ReadIfBorrowing(EntryOfHolder(EntryOfHolder(Find("ExtGState"_name, name), "SMask"_name), "G"_name));
      ReadGlyphsIfBorrowing(Find("Font"_name, name));
    }
  }

  void ReadIfBorrowing(const GAObject& stream) {
    if (stream.Is(kGAStream)) BorrowsResources(stream) ? Read(stream) : Enter(stream);
  }

  // What has resources of its own may still hold a borrower that finds no name there, and looks on here: Ghostscript
  // writes emoji so that lie in a group.
  void Enter(const GAObject& streamOrResources) {
    if (entered_.insert(streamOrResources).second) within_.Append(streamOrResources);
  }

  void LookWithin() {
    const GAObject holder = within_.GetLast();
    within_.RemoveLast();
    const bool isStream = holder.Is(kGAStream);
    const GADict resources = GADict::FromObject(isStream ? EntryOfHolder(holder, "Resources"_name) : holder);
    const auto isOwn = [&](const GInternedName& name) {
      bool found = false;
      ForEachCategory(resources, [&](const GADict& entries) { found = found || entries.Contains(name); });
      return found;
    };
    GSet<GInternedName> all;
    // Scribus lists all that a page has so far in each of its groups, so only what a stream names is looked at.
    if (const GTable<GInternedName>* const named = isStream ? streams_.Get(holder) : nullptr) {
      for (const GInternedName& name : *named) {
        if (isOwn(name)) all.Add(name);
      }
    } else {
      GInternedName name;
      ForEachCategory(resources, [&](const GADict& entries) {
        for (GADictIterator i(entries); i.NextKey(name);) all.Add(name);
      });
    }
    BorrowedNameSearch search(resources, all, streams_);
    search.LookAtWaiting();
    readable_ = search.readable_;
    for (const GAObject& further : search.within_) Enter(further);
    for (const auto& slot : all) {
      if (!isOwn(slot.key) && names_.Add(slot.key)) waiting_.Append(slot.key);
    }
  }

  void ReadGlyphsIfBorrowing(const GAObject& font) {
    const GAObject glyphs = EntryOfHolder(font, "CharProcs"_name);
    if (!glyphs.Is(kGADict)) return;
    if (!BorrowsResources(font)) return Enter(EntryOfHolder(font, "Resources"_name));
    GAObject glyph;
    for (GADictIterator i(GADict::FromObject(glyphs)); i.NextValue(glyph);) ReadIfBorrowing(glyph);
  }

  void Read(const GAObject& stream) {
    if (!readable_ || !read_.insert(stream).second) return;
    const GTable<GInternedName>* const found = streams_.Get(stream);
    readable_ = found != nullptr;
    if (!found) return;
    for (const GInternedName& name : *found) {
      if (names_.Add(name)) waiting_.Append(name);
    }
  }

  const GADict& resources_;
  GSet<GInternedName>& names_;
  StreamNames& streams_;
  GTable<GInternedName> waiting_;
  GTable<GAObject> within_;  // streams with resources, and resources of fonts, that are drawn here
  std::unordered_set<GAObject> read_;
  std::unordered_set<GAObject> entered_;
  bool readable_ = true;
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
  StreamNames streams;
  return TrueUnlessItFails([&] { return BorrowedNameSearch(resources, names, streams).Run(); });
}

bool GOAddNamesInBorrower(const GADict& resources, const GAStream& borrower, GSet<GInternedName>& names) {
  StreamNames streams;
  return TrueUnlessItFails([&] { return BorrowedNameSearch(resources, names, streams).From(borrower).Run(); });
}
