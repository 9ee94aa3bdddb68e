/*
 * Takes out of resource dictionaries the entries that no content uses any more. Note gathers the
 * dictionaries in question, and Settle hands them to one search over the whole document. The
 * search holds these back when it meets them, reads contents for the names they use, and follows a
 * left entry once its name is used, which may bring up further contents. What is unused when
 * nothing is waiting gets removed, unless isKnown_ has become false; then all entries stay.
 */
#include "PDFObjectLayer/document/GOLeftResources.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectLayer/resources/GOBorrowedNames.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

template <class F>
void ForEachCategory(const GADict& resources, F&& visit) {
  for (std::int32_t category = 0; category < GOResourceManager::kCategoryCount; ++category) {
    if (const auto entries = GAFind<GADict>(resources, GOResourceManager::GetCategoryKey(category)))
      visit(*entries, category);
  }
}

// Walks through all that the document uses. Of the dictionaries that were left, this is what contents name.
class LeftResourcesSearch final : public GAVisitor, public GAProcessingStrategy {
 public:
  explicit LeftResourcesSearch(std::unordered_set<GAObjectKey> left) : left_(std::move(left)) {
    // These colour spaces take effect without being named in a content, so they count as used from
    // the start.
    for (const GInternedName& space : {"DefaultGray"_name, "DefaultRGB"_name, "DefaultCMYK"_name})
      Use(space, GOResourceManager::kColorSpace);
  }

  void Run(const GADoc& doc) {
    doc.GetRoot().Traverse(*this, *this);
    // The search ends early once no left entry is unused, as then there is nothing to remove.
    while (isKnown_ && std::ranges::any_of(holders_, [](const auto& holders) { return !holders.IsEmpty(); })) {
      if (!contents_.empty()) {
        const GAObjectKey holder = std::move(contents_.back());
        contents_.pop_back();
        Read(holder.GetObject());
      } else if (!waiting_.empty()) {
        const auto [name, category] = waiting_.back();
        waiting_.pop_back();
        Follow(name, category);
      } else {
        break;
      }
    }
    // Removal is all or nothing and comes last, so a doubt or an exception during the search
    // leaves the dictionaries as they were.
    if (!isKnown_) return;
    for (const auto& holders : holders_) {
      for (const auto& unused : holders) {
        for (const GADict& entries : unused.value) entries.Remove(unused.key);
      }
    }
  }

  void VisitStream(const GAStream& stream) override {
    const GADict dict = stream.GetDict();
    // Some programs leave out the type of appearances.
    if (GAIsName(dict.Get("Subtype"_name), "Form"_name) || dict.Contains("PatternType"_name) ||
        dict.Contains("BBox"_name))
      contents_.emplace_back(stream);
  }

  void VisitDict(const GADict& dict) override {
    // Contents may also be a string, as in annotations; Read takes streams alone and then finds no
    // names.
    if (dict.Contains("Contents"_name) || dict.Contains("CharProcs"_name)) contents_.emplace_back(dict);
    const auto defaults = GAFind<GADict>(dict, "DR"_name);
    const auto fonts = defaults ? GAFind<GADict>(*defaults, "Font"_name) : std::nullopt;
    if (!fonts) return;
    GInternedName name;
    for (GADictIterator i(*fonts); i.NextKey(name);)
      Use(name, GOResourceManager::kFont);  // fields name them in strings
  }

  // The assignment is intended: a left dictionary that comes by this way has an unknown use, so
  // isKnown_ becomes false, and that false is also the answer not to enter.
  bool ShouldEnter(const GAObject& object) override { return !IsLeft(object) || (isKnown_ = false); }

  bool ShouldEnterEntry(const GInternedName& key, const GAObject& value) override {
    if (!IsLeft(value)) return true;
    const GADict dict = GADict::FromObject(value);
    for (std::int32_t category = 0; category < GOResourceManager::kCategoryCount; ++category) {
      if (key == GOResourceManager::GetCategoryKey(category)) {
        Meet(dict, category);
        return false;
      }
    }
    MarkVisited(dict);
    ForEachCategory(dict, [&](const GADict& entries, std::int32_t category) { Meet(entries, category); });
    if (key != "Resources"_name && key != "DR"_name) isKnown_ = false;  // somebody has it for other purposes
    return false;
  }

 private:
  bool IsLeft(const GAObject& object) const { return object.Is(kGADict) && left_.contains(GAObjectKey(object)); }

  void Meet(const GADict& entries, std::int32_t category) {
    if (IsProcessed(entries)) return;
    MarkVisited(entries);
    GInternedName name;
    for (GADictIterator i(entries); i.NextKey(name);) {
      holders_[category][name].Append(entries);
      // Follow may have dealt with this name before this dictionary was met, so it is queued
      // again.
      if (used_[category].Contains(name)) waiting_.emplace_back(name, category);
    }
  }

  void Use(const GInternedName& name, std::int32_t category) {
    if (used_[category].Add(name)) waiting_.emplace_back(name, category);
  }

  void Follow(const GInternedName& name, std::int32_t category) {
    const GTable<GADict>* const known = holders_[category].Find(name);
    if (!known) return;
    // This is a copy, since Remove drops the table and the traversal below may change holders_ by
    // meeting more dictionaries. Being taken out of holders_ is what saves the entry from the
    // removal in Run.
    const GTable<GADict> holders = *known;
    holders_[category].Remove(name);
    for (const GADict& entries : holders) {
      if (const GAObject value = entries.Get(name); !IsProcessed(value)) value.Traverse(*this, *this);
    }
  }

  // What a content doesn't find among its own resources, viewers look up in those around it.
  void Read(const GAObject& holder) {
    GTable<GAStream> streams;
    const auto add = [&](const GAObject& object) {
      if (const auto stream = GAFind<GAStream>(object)) streams.Append(*stream);
    };
    add(holder);
    const GADict dict = streams.IsEmpty() ? GADict::FromObject(holder) : streams[0].GetDict();
    add(dict.Get("Contents"_name));
    const auto parts = GAFind<GAArray>(dict, "Contents"_name);
    for (std::int32_t i = 0; parts && i < parts->GetCount(); ++i) add(parts->GetAt(i));
    if (const auto glyphs = GAFind<GADict>(dict, "CharProcs"_name)) {
      GAObject glyph;
      for (GADictIterator i(*glyphs); i.NextValue(glyph);) add(glyph);
    }

    std::optional<GADict> own[GOResourceManager::kCategoryCount];
    const auto resources = GAFind<GADict>(dict, "Resources"_name);
    // Left dictionaries don't count as own resources here: a name found in one must be recorded as
    // a use of it.
    if (resources && !IsLeft(*resources)) {
      ForEachCategory(*resources, [&](const GADict& entries, std::int32_t category) {
        if (!IsLeft(entries)) own[category] = entries;
      });
    }
    // Names of all streams are pooled, as the parts of a page share its resources. After one
    // failure isKnown_ stays false and the rest isn't read.
    GSet<GInternedName> names;
    for (const GAStream& stream : streams)
      isKnown_ = isKnown_ && GOAddNamesInBorrower(GADict(dict.GetDoc()), stream, names);
    // A font and an image may have the same name.
    for (const auto& slot : names) {
      // Names come without a category. If a content names F1 and has its own font F1, F1 still
      // counts as used in the other categories that lack it, but not among fonts.
      for (std::int32_t category = 0; category < GOResourceManager::kCategoryCount; ++category) {
        if (!own[category] || own[category]->Get(slot.key).IsNull()) Use(slot.key, category);
      }
    }
  }

  const std::unordered_set<GAObjectKey> left_;
  std::vector<GAObjectKey> contents_;                            // not read yet
  GSet<GInternedName> used_[GOResourceManager::kCategoryCount];  // by contents
  std::vector<std::pair<GInternedName, std::int32_t>> waiting_;  // those of them whose resources weren't visited yet
  // Left categories, by the names in them that nobody used yet.
  GDict<GInternedName, GTable<GADict>> holders_[GOResourceManager::kCategoryCount];
  bool isKnown_ = true;
};

}  // namespace

void GOLeftResources::Note(const GADict& resources, bool alsoDirect) {
  if (alsoDirect || resources.IsIndirect()) left_.emplace(resources);
  ForEachCategory(resources, [&](const GADict& entries, std::int32_t) {
    // Indirect categories are noted by themselves because they may be reached by another way than
    // through these resources.
    if (entries.IsIndirect()) left_.emplace(entries);
  });
}

void GOLeftResources::Settle(const GADoc& doc) {
  if (left_.empty()) return;
  try {
    // left_ is emptied before the search, so a failed one isn't repeated with the same
    // dictionaries.
    LeftResourcesSearch(std::exchange(left_, {})).Run(doc);
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {
    // Entries too many are no reason to fail.
  }
}
