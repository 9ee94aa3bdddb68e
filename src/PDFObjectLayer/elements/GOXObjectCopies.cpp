#include "PDFObjectLayer/elements/GOXObjectCopies.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/objects/GADocMessages.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

struct XObjectChange {
  GAObject source;
  std::size_t contentHash;
  bool hasNewContent;
  bool operator==(const XObjectChange&) const = default;
};

struct XObjectChangeHash {
  std::size_t operator()(const XObjectChange& change) const noexcept {
    return std::hash<GAObject>()(change.source) ^ change.contentHash;
  }
};

// The copies in one document. They go before a save, which writes every new object that somebody holds, and before the
// document does.
class XObjectCopies final : private GReceiver<GADoc> {
 public:
  static XObjectCopies& For(const GADoc& doc) {
    std::unique_ptr<XObjectCopies>& copies = GetTable()[doc.GetImp()];
    if (!copies) copies = std::make_unique<XObjectCopies>(doc);
    return *copies;
  }
  explicit XObjectCopies(const GADoc& doc) : doc_(doc.GetImp()) { Subscribe(kGAStateGoes); }

  std::unordered_map<XObjectChange, std::vector<GAObject>, XObjectChangeHash> copies;

 private:
  static std::unordered_map<const GAObjectImp*, std::unique_ptr<XObjectCopies>>& GetTable() {
    static auto& table = *new std::unordered_map<const GAObjectImp*, std::unique_ptr<XObjectCopies>>;
    return table;
  }
  void Receive(std::intptr_t, const GADoc& doc) override {
    if (doc.GetImp() == doc_) GetTable().erase(doc_);
  }

  const GAObjectImp* doc_;
};

// How the data are stored is no matter, nor is the time of the change.
bool IsCompared(const GInternedName& key) {
  static const GInternedName kOthers[] = {"Length"_name, "Filter"_name, "DecodeParms"_name, "LastModified"_name};
  return std::ranges::find(kOthers, key) == std::end(kOthers);
}

// Layers are switched one by one, however alike they are.
class EqualLook final : public GADefaultEquivStrategy {
 public:
  bool ShouldCompareElement(const GAObject&) override { return true; }
  bool ShouldCompareEntry(const GInternedName&, const GAObject&) override { return true; }
  bool CompareDict(const GADict& a, const GAObject& b) override {
    return GAIsName(a.Get("Type"_name), "OCG"_name) ? a == b : GADefaultEquivStrategy::CompareDict(a, b);
  }

 private:
  GToleranceScope exactly_{0, false};
};

bool HaveEqualEntries(const GADict& a, const GADict& b) {
  std::int32_t count = 0;
  GInternedName key;
  GAObject value;
  for (GADictIterator entries(a); entries.Next(key, value);) {
    if (!IsCompared(key)) continue;
    ++count;
    EqualLook strategy;
    if (!b.Contains(key) || !value.IsEquivalent(b.Get(key), strategy)) return false;
  }
  for (GADictIterator entries(b); entries.NextKey(key);) count -= IsCompared(key) ? 1 : 0;
  return count == 0;
}

bool HasContent(const GAStream& stream, const GBuffer& content) {
  GMemoryInStream wanted(content);
  return GInStreamsEqual(*stream.GetInStream(true), wanted);
}

// The known copy of which `isEqual` holds, else the one that `make` makes.
template <class Object>
Object ShareCopy(const XObjectChange& change, const std::function<bool(const Object&)>& isEqual,
                 const std::function<Object()>& make) {
  // With the same content they differ only in what its names stand for. More kinds than this are not worth the search.
  constexpr std::size_t kMostKinds = 64;
  const GADoc doc = change.source.GetDoc();
  const std::vector<GAObject> known = XObjectCopies::For(doc).copies[change];  // which a lack of memory may take away
  for (const GAObject& object : known) {
    try {
      if (const Object copy = Object::FromObject(object); isEqual(copy)) return copy;
    } catch (const GAbortException&) {
      throw;
    } catch (const GException&) {
      // What can't be read equals nothing.
    }
  }
  const Object made = make();
  if (known.size() < kMostKinds) XObjectCopies::For(doc).copies[change].push_back(made);
  return made;
}

}  // namespace

GAStream GOShareXObjectCopy(const GAStream& source, const GADict& entries, const GBuffer* content,
                            const std::function<GAStream()>& make) {
  const std::size_t hash = content ? std::hash<std::string_view>()(content->View()) : 0;
  const auto isEqual = [&](const GAStream& copy) {
    return HaveEqualEntries(entries, copy.GetDict()) && (!content || HasContent(copy, *content));
  };
  return ShareCopy<GAStream>({source, hash, content != nullptr}, isEqual, make);
}

GADict GOShareDictCopy(const GADict& source, const GADict& entries) {
  return ShareCopy<GADict>(
      {source, 0, false}, [&](const GADict& copy) { return HaveEqualEntries(entries, copy); },
      [&] { return GOCopyDict(entries, kGAIndirect); });
}
