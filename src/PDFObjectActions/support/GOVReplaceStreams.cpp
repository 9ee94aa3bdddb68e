/*
 * Walks the objects below the catalog and then the Info dictionary, offers each stream it meets to
 * a callback and writes the answer into the dictionary or array that refers to it. Containers wait
 * on a stack of their own, and Meet decides for every value whether it is queued, replaced or
 * already known. Both walks share one strategy and one map, so an object reached from both is
 * handled once. GOVStreamWithData builds a new stream out of an old one and encoded bytes.
 */
#include "PDFObjectActions/support/GOVReplaceStreams.h"

#include <unordered_map>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/resources/GOResource.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/graph/GAProcessing.h"

namespace {

void FollowWithResource(const GAStream& old, const GAStream& replaced) {
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  // Streams that are no resources leave here, before the factory is asked to make one of them.
  if (GOObjectFactory::GetResourceCategory(old) == GOObjectFactory::kNoResource) return;
  try {
    factory.GetResource(old)->ReplaceObject(replaced);
  } catch (const GException&) {  // then nobody uses it as one
  }
}

class StreamReplacer {
 public:
  StreamReplacer(GExceptionHandler& handler, const std::function<GAStream(const GAStream&)>& replace, bool withMetadata)
      : handler_(handler), replace_(replace) {
    if (!withMetadata) strategy_.SelectKey("Metadata"_name);
  }

  // A stack in place of recursion, so deeply nested documents don't use up the call stack.
  void Walk(const GAObject& start) {
    waiting_.push_back(start);
    while (!waiting_.empty()) {
      const GAObject object = waiting_.back();
      waiting_.pop_back();
      if (object.Is(kGADict)) {
        WalkDict(GADict::FromObject(object));
      } else {
        WalkArray(GAArray::FromObject(object));
      }
    }
  }
  std::int32_t GetCount() const { return count_; }

 private:
  void WalkDict(const GADict& dict) {
    // Replacements are gathered first and put in after the loop, so the dictionary doesn't change
    // under its iterator.
    std::vector<std::pair<GInternedName, GAStream>> changed;
    GADictIterator entries(dict);
    GInternedName key;
    for (GAObject value; entries.Next(key, value);) {
      if (!strategy_.ShouldEnterEntry(key, value)) continue;
      if (const GAStream stream = Meet(value); stream.IsValid()) changed.emplace_back(key, stream);
    }
    for (const auto& [name, stream] : changed) dict.Put(name, stream);
  }

  void WalkArray(const GAArray& array) {
    for (std::int32_t i = 0, count = array.GetCount(); i < count; ++i) {
      if (const GAStream stream = Meet(array.GetAt(i)); stream.IsValid()) array.SetAt(i, stream);
    }
  }

  // What is to stand in the place of the object, if anything.
  GAStream Meet(const GAObject& object) {
    if (!object.Is(kGADict | kGAArray | kGAStream)) return GAStream();
    // A further reference to a known object gets the same answer as the first. If two dictionaries
    // share a stream, the callback runs once, both entries receive the new stream, and the count
    // rises by one.
    if (object.IsIndirect() && strategy_.IsProcessed(object)) {
      const auto known = replaced_.find(object);
      return known != replaced_.end() ? known->second : GAStream();
    }
    // Marked before it is queued, so that cycles, such as a page and its Parent, come to an end.
    strategy_.MarkVisited(object);
    if (!object.Is(kGAStream)) {
      waiting_.push_back(object);
      return GAStream();
    }
    const GAStream old = GAStream::FromObject(object);
    GAStream result;
    try {
      result = replace_(old);
    } catch (const GException&) {
      // The result stays empty after a failure, so the old stream keeps its place and the walk
      // goes on.
      handler_.HandleCurrent();
    }
    // Whichever stream stays in the document has its dictionary walked, so streams that hang on a
    // new one are offered too.
    waiting_.push_back((result.IsValid() ? result : old).GetDict());
    if (!result.IsValid()) return GAStream();
    ++count_;
    // Without this mark, a later reference to the new stream would offer it to the callback again
    // and replace it twice.
    strategy_.MarkVisited(result);
    replaced_.emplace(old, result);
    FollowWithResource(old, result);
    return result;
  }

  GExceptionHandler& handler_;
  const std::function<GAStream(const GAStream&)>& replace_;
  GAPartialProcessingStrategy strategy_;
  std::unordered_map<GAObject, GAStream> replaced_;
  std::vector<GAObject> waiting_;
  std::int32_t count_ = 0;
};

}  // namespace

std::int32_t GOVReplaceStreams(GODocument& document, GExceptionHandler& handler,
                               const std::function<GAStream(const GAStream&)>& replace, bool withMetadata) {
  const GProgressScope progress(0);
  const GADoc doc = document.GetGADocRef();
  StreamReplacer replacer(handler, replace, withMetadata);
  replacer.Walk(doc.GetRoot());
  if (doc.HasInfo()) replacer.Walk(doc.GetInfo());
  return replacer.GetCount();
}

GAStream GOVStreamWithData(const GAStream& old, GInStream& encoded, const GTable<GAFilter>& filters) {
  const GADoc doc = old.GetDoc();
  GAObject dict = old.GetDict();
  GAShallowCloneStrategy strategy;
  // The entries are removed from a copy, so the old stream keeps its dictionary as it was.
  dict.ReplaceWithCopy(strategy, doc);
  // Of data in another file.
  for (const GInternedName& key : {"F"_name, "FFilter"_name, "FDecodeParms"_name}) GADict::FromObject(dict).Remove(key);
  GTable<GAFilter> inEncodingOrder;
  // Turns the decoding order round: filters given as A, B are passed on as B, A. An empty table
  // stays empty.
  for (std::int32_t i = filters.GetCount(); i-- > 0;) inEncodingOrder.Append(filters[i]);
  return GAStream(doc, GADict::FromObject(dict), encoded, inEncodingOrder, true);
}
