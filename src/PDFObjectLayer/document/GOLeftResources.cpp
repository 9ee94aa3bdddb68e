#include "PDFObjectLayer/document/GOLeftResources.h"

#include <algorithm>
#include <utility>
#include <vector>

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
    if (const auto entries = GAFind<GADict>(resources, GOResourceManager::GetCategoryKey(category))) visit(*entries);
  }
}

// Walks through all that the document uses. Of the dictionaries that were left, this is what contents name.
class LeftResourcesSearch final : public GAVisitor, public GAProcessingStrategy {
 public:
  explicit LeftResourcesSearch(std::unordered_set<GAObjectKey> left) : left_(std::move(left)) {
    for (const GInternedName& space : {"DefaultGray"_name, "DefaultRGB"_name, "DefaultCMYK"_name}) used_.Add(space);
  }

  void Run(const GADoc& doc) {
    doc.GetRoot().Traverse(*this, *this);
    while (isKnown_ && !holders_.IsEmpty()) {
      if (!contents_.empty()) {
        const GAObjectKey holder = std::move(contents_.back());
        contents_.pop_back();
        Read(holder.GetObject());
      } else if (!waiting_.IsEmpty()) {
        const GInternedName name = waiting_.GetLast();
        waiting_.RemoveLast();
        Follow(name);
      } else {
        break;
      }
    }
    if (!isKnown_) return;
    for (const auto& unused : holders_) {
      for (const GADict& entries : unused.value) entries.Remove(unused.key);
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
    if (dict.Contains("Contents"_name) || dict.Contains("CharProcs"_name)) contents_.emplace_back(dict);
    const auto defaults = GAFind<GADict>(dict, "DR"_name);
    const auto fonts = defaults ? GAFind<GADict>(*defaults, "Font"_name) : std::nullopt;
    if (!fonts) return;
    GInternedName name;
    for (GADictIterator i(*fonts); i.NextKey(name);) Use(name);  // fields name them in strings
  }

  bool ShouldEnter(const GAObject& object) override { return !IsLeft(object) || (isKnown_ = false); }

  bool ShouldEnterEntry(const GInternedName& key, const GAObject& value) override {
    if (!IsLeft(value)) return true;
    const GADict dict = GADict::FromObject(value);
    for (std::int32_t category = 0; category < GOResourceManager::kCategoryCount; ++category) {
      if (key == GOResourceManager::GetCategoryKey(category)) {
        Meet(dict);
        return false;
      }
    }
    MarkVisited(dict);
    ForEachCategory(dict, [&](const GADict& entries) { Meet(entries); });
    if (key != "Resources"_name && key != "DR"_name) isKnown_ = false;  // somebody has it for other purposes
    return false;
  }

 private:
  bool IsLeft(const GAObject& object) const { return object.Is(kGADict) && left_.contains(GAObjectKey(object)); }

  void Meet(const GADict& entries) {
    if (IsProcessed(entries)) return;
    MarkVisited(entries);
    GInternedName name;
    for (GADictIterator i(entries); i.NextKey(name);) {
      holders_[name].Append(entries);
      if (used_.Contains(name)) waiting_.Append(name);
    }
  }

  void Use(const GInternedName& name) {
    if (used_.Add(name)) waiting_.Append(name);
  }

  void Follow(const GInternedName& name) {
    const GTable<GADict>* const known = holders_.Find(name);
    if (!known) return;
    const GTable<GADict> holders = *known;
    holders_.Remove(name);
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

    std::vector<GADict> own;
    const auto resources = GAFind<GADict>(dict, "Resources"_name);
    if (resources && !IsLeft(*resources)) {
      ForEachCategory(*resources, [&](const GADict& entries) {
        if (!IsLeft(entries)) own.push_back(entries);
      });
    }
    GSet<GInternedName> names;
    for (const GAStream& stream : streams)
      isKnown_ = isKnown_ && GOAddNamesInBorrower(GADict(dict.GetDoc()), stream, names);
    for (const auto& slot : names) {
      const GInternedName& name = slot.key;
      if (std::ranges::none_of(own, [&](const GADict& entries) { return entries.Contains(name); })) Use(name);
    }
  }

  const std::unordered_set<GAObjectKey> left_;
  std::vector<GAObjectKey> contents_;             // not read yet
  GSet<GInternedName> used_;                      // by contents
  GTable<GInternedName> waiting_;                 // those of them whose resources weren't visited yet
  GDict<GInternedName, GTable<GADict>> holders_;  // left categories, by the names in them that nobody used yet
  bool isKnown_ = true;
};

}  // namespace

void GOLeftResources::Note(const GADict& resources, bool alsoDirect) {
  if (alsoDirect || resources.IsIndirect()) left_.emplace(resources);
  ForEachCategory(resources, [&](const GADict& entries) {
    if (entries.IsIndirect()) left_.emplace(entries);
  });
}

void GOLeftResources::Settle(const GADoc& doc) {
  if (left_.empty()) return;
  try {
    LeftResourcesSearch(std::exchange(left_, {})).Run(doc);
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {
    // Entries too many are no reason to fail.
  }
}
