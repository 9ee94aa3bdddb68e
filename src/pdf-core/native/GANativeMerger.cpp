/*
 * Finds objects that are equal in content and in all they lead to, and marks the surplus ones in
 * the save plan as skipped. ReadObjects turns objects into numbered nodes, each with a digest of
 * its text and a run of references. FindLevels then ranks the nodes so that targets come before
 * what refers to them, and MergeLevel groups equal nodes one level at a time. The steps depend on
 * that order, since Compare relies on the kept nodes that lower levels have settled. Results go
 * only into the plan's records.
 */
#include "pdf-core/native/GANativeMerger.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/codecs/GSHA256.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/native/GASaveInfo.h"
#include "pdf-core/native/GAStreamNativeImp.h"

// Only a dictionary can be refused: an array, a scalar or a stream is accepted whatever its
// entries say. Subtypes are looked at even without a Type, because an annotation may leave that
// key out.
bool GANativeOptiMergeStrategy::Accepts(GAObjectNativeImp& object) {
  static const std::unordered_set<GInternedName> types = {"Page"_name, "Pages"_name, "Annot"_name, "OCG"_name};
  static const std::unordered_set<GInternedName> subtypes = {
      "Text"_name,      "Link"_name,       "FreeText"_name,       "Line"_name,      "Square"_name, "Circle"_name,
      "Highlight"_name, "Underline"_name,  "Squiggly"_name,       "StrikeOut"_name, "Stamp"_name,  "Ink"_name,
      "Popup"_name,     "Sound"_name,      "FileAttachment"_name, "Movie"_name,     "Widget"_name, "TrapNet"_name,
      "Polygon"_name,   "PolyLine"_name,   "PrinterMark"_name,    "Caret"_name,     "Screen"_name, "3D"_name,
      "Watermark"_name, "Projection"_name, "RichMedia"_name,      "Redact"_name};
  if (object.GetType() != kGADict) return true;
  const GADictNativeImp& dict = static_cast<GADictNativeImp&>(object);
  return types.count(dict.FindName("Type"_name)) == 0 && subtypes.count(dict.FindName("Subtype"_name)) == 0;
}

namespace {

// Stands in references_ for a target without a node, and as the sole entry of an object that can't
// be loaded. What holds it gets level 0 and is never compared, so Compare doesn't use it as an
// index.
constexpr std::uint32_t kNowhere = 0xFFFFFFFF;

// An index into nodes_ is a node's identity in references_, numbers_ and kept, so nodes may be
// added at the end but not moved or removed.
class Merger {
 public:
  Merger(GANativeObjectFactory& factory, GASaveInfo& plan, bool incremental)
      : factory_(factory), plan_(plan), incremental_(incremental) {}

  void Merge() {
    ReadObjects();
    FindLevels();
    // What an object refers to stands on lower levels and is decided before it.
    std::vector<std::uint32_t> order;
    // A single node is left out but remains its own kept node, so objects that refer to two
    // different layers don't compare equal.
    for (std::uint32_t i = 0; i < nodes_.size(); ++i) {
      if (nodes_[i].level > 0 && !nodes_[i].isSingle) order.push_back(i);
    }
    // Equal objects have the same level, as their references lead to equal objects, so comparing
    // within a level misses none. If nodes 0, 1 and 2 have the levels 2, 1 and 2, the order is 1,
    // 0, 2 with the runs {1} and {0, 2}.
    std::stable_sort(order.begin(), order.end(),
                     [&](std::uint32_t a, std::uint32_t b) { return nodes_[a].level < nodes_[b].level; });
    for (std::size_t first = 0, last; first < order.size(); first = last) {
      last = first + 1;
      while (last < order.size() && nodes_[order[last]].level == nodes_[order[first]].level) ++last;
      MergeLevel(order.data() + first, order.data() + last);
    }
  }

 private:
  struct Node {
    GAObjRef ref;
    // For streams, MergeLevel replaces it with the digest of their data once all else was found
    // equal.
    GSHA256::Digest digest;      // of the text without the references in it
    std::uint32_t firstRef = 0;  // in references_
    std::uint32_t kept = 0;      // the node that all equal ones are known by
    std::int32_t level = 0;      // 1 without references, else above all they lead to; 0 on or above a cycle
    bool isStream = false;
    bool isSingle = false;  // neither merged nor merged into
    bool mustStay = false;  // others may be merged into it
    bool isInPlan = false;
  };

  // Reading.

  std::uint32_t AddNode(const GAObjRef& ref) {
    // A new node starts with its own number as kept, that is, as equal to nothing else.
    const auto [item, isNew] = numbers_.emplace(ref, static_cast<std::uint32_t>(nodes_.size()));
    if (isNew) nodes_.push_back({{ref.GetNumber(), ref.generation}, {}, 0, item->second});
    return item->second;
  }

  void ReadObjects() {
    // In a full save these are all the nodes there will be. An update adds what the trailer and
    // the objects refer to, so that a planned object can be merged into one that the file has.
    for (const auto& slot : plan_.GetRecords()) nodes_[AddNode(slot.key)].isInPlan = true;
    std::vector<GAObjRef> found;
    const GADictNativeImp& trailer = GAGetNative(factory_.GetTrailer());
    if (incremental_) {
      trailer.CollectReferences(found);
      for (const GAObjRef& ref : found) AddNode(ref);
    }
    std::vector<GAObjRef> staying;
    // In an update nodes_ grows while this runs, so its size is asked each time and nodes are
    // reached by index: a reference held across AddNode could dangle.
    for (std::uint32_t i = 0; i < nodes_.size(); ++i) {
      if (i % 10000 == 0) GProgressScope(0);
      nodes_[i].firstRef = static_cast<std::uint32_t>(references_.size());
      GAObjectNativeImp* object = factory_.Load(nodes_[i].ref);
      if (!object) {
        // The dead reference puts this object, and whatever leads to it, on level 0.
        nodes_[i].isSingle = true;
        references_.push_back(kNowhere);
        continue;
      }
      // A pointer from Load is good only until the next load, and AddAppearances loads further
      // objects while this one is read.
      const GSharedObject<GAObjectNativeImp> held(object);
      found.clear();
      text_.clear();
      AddObject(*object, found, staying);
      digest_.Add(text_.data(), text_.size());
      nodes_[i].digest = digest_.Finish();
      nodes_[i].isStream = object->GetType() == kGAStream;
      nodes_[i].isSingle = !GANativeOptiMergeStrategy::Accepts(*object);
      nodes_[i].mustStay = incremental_ && factory_.GetXRef().HasInUseEntry(nodes_[i].ref);
      for (const GAObjRef& ref : found) {
        const auto known = numbers_.find(ref);
        // In a full save a target outside the plan keeps its holder from being merged. In an
        // update it becomes a node, which this same loop reads later.
        references_.push_back(known != numbers_.end() ? known->second : incremental_ ? AddNode(ref) : kNowhere);
      }
    }
    // The encryption dictionary alone is never encrypted, and the catalog's metadata stand last in the file.
    if (Node* node = FindNode(trailer.FindRaw("Encrypt"_name))) node->isSingle = true;
    const GADict root = factory_.GetRoot();
    if (Node* node = FindNode(GAGetNative(root).FindRaw("Metadata"_name))) {
      node->mustStay = true;
    }
    // Done after the loop, because a target may have had no node yet when it was met, and because
    // reading a node sets its mustStay anew.
    for (const GAObjRef& ref : staying) {
      const GANativeValue value = ref;
      if (Node* node = FindNode(&value)) node->mustStay = true;
    }
  }

  Node* FindNode(const GANativeValue* value) {
    // Null for a missing entry, a direct value or an object without a node. The pointer is good
    // until AddNode is called again.
    const GAObjRef* ref = value ? std::get_if<GAObjRef>(value) : nullptr;
    const auto found = ref ? numbers_.find(*ref) : numbers_.end();
    return found == numbers_.end() ? nullptr : &nodes_[found->second];
  }

  // The count keeps neighbours apart: without it, the one string "a(b" would give the same text as
  // the strings "a" and "b" in a row.
  void Put(char tag, const void* data, std::size_t count) {
    text_ += tag;
    text_.append(reinterpret_cast<const char*>(&count), sizeof(count));
    text_.append(static_cast<const char*>(data), count);
  }
  void PutNumber(double value) {
    value += 0.0;  // no negative zero
    Put('n', &value, sizeof(value));
  }

  void AddValue(const GANativeValue& value, std::vector<GAObjRef>& references, std::vector<GAObjRef>& staying) {
    if (const GAObjRef* ref = std::get_if<GAObjRef>(&value)) {
      // Only the place of a reference goes into the text. Objects that refer to 5 and to 8 can
      // thus share a digest, and Compare then asks whether 5 and 8 are known by the same kept
      // node.
      text_ += 'R';
      references.push_back(*ref);
    } else if (const double* number = std::get_if<double>(&value)) {
      PutNumber(*number);
    } else if (const GInternedName* name = std::get_if<GInternedName>(&value)) {
      Put('/', name->View().data(), name->View().size());
    } else if (const bool* flag = std::get_if<bool>(&value)) {
      text_ += *flag ? 't' : 'f';
    } else if (const auto* object = std::get_if<GSharedObject<GAObjectNativeImp>>(&value)) {
      AddObject(**object, references, staying);
    } else {
      text_ += '0';
    }
  }

  void AddObject(GAObjectNativeImp& object, std::vector<GAObjRef>& references, std::vector<GAObjRef>& staying) {
    // Uses the same tags as AddValue, so a number or a flag gives the same text whether it is held
    // as a plain value or as an object.
    switch (object.GetType()) {
      case kGABool:
        text_ += object.AsBool()->GetValue() ? 't' : 'f';
        break;
      case kGANumber:
        PutNumber(object.AsNumber()->GetDouble());
        break;
      case kGAName:
        AddValue(object.AsName()->GetName(), references, staying);
        break;
      case kGAString:
        Put('(', object.AsString()->GetBytes().GetData(), object.AsString()->GetBytes().GetLength());
        break;
      case kGAArray:
        text_ += '[';
        for (const GANativeValue& value : static_cast<GAArrayNativeImp&>(object).GetValues()) {
          AddValue(value, references, staying);
        }
        text_ += ']';
        break;
      case kGADict:
        AddEntries(static_cast<GADictNativeImp&>(object), false, references, staying);
        break;
      case kGAStream: {
        GAStreamNativeImp& stream = static_cast<GAStreamNativeImp&>(object);
        AddEntries(GAGetNative(stream.GetDict()), true, references, staying);
        // The length stands in for the data at first, so a stream is opened only when another has
        // the same entries and the same stored length.
        const std::int64_t length = stream.GetData().GetLength();
        Put('s', &length, sizeof(length));
        break;
      }
      default:
        text_ += '0';
    }
  }

  // Who fills in a form changes the appearance of a field where it stands: it must not be that of others, too.
  void AddAppearances(const GANativeValue& value, std::vector<GAObjRef>& staying) {
    const GAObjRef* ref = std::get_if<GAObjRef>(&value);
    const auto* direct = std::get_if<GSharedObject<GAObjectNativeImp>>(&value);
    const GSharedObject<GAObjectNativeImp> object(ref ? factory_.Load(*ref) : direct ? direct->Get() : nullptr);
    if (!object || object->GetType() != kGADict) return;
    for (const GANativeDictTable::Entry& entry : static_cast<GADictNativeImp&>(*object).GetTable().GetEntries()) {
      if (const GAObjRef* appearance = std::get_if<GAObjRef>(&entry.value)) staying.push_back(*appearance);
    }
  }

  // In an order that doesn't hang on how the dictionary came about. The length of a stream is no part of its content.
  void AddEntries(const GADictNativeImp& dict, bool isStream, std::vector<GAObjRef>& references,
                  std::vector<GAObjRef>& staying) {
    std::vector<const GANativeDictTable::Entry*> entries;
    for (const GANativeDictTable::Entry& entry : dict.GetTable().GetEntries()) {
      // A null entry means the same as an absent one in PDF, so it must not make two dictionaries
      // differ.
      if (std::holds_alternative<std::monostate>(entry.value) || (isStream && entry.key == "Length"_name)) continue;
      entries.push_back(&entry);
    }
    std::sort(entries.begin(), entries.end(),
              [](const auto* a, const auto* b) { return a->key.View() < b->key.View(); });
    text_ += '<';
    for (const GANativeDictTable::Entry* entry : entries) {
      Put('/', entry->key.View().data(), entry->key.View().size());
      // Each page and each form has a list of its own.
      const GAObjRef* ref = std::get_if<GAObjRef>(&entry->value);
      if (ref && (entry->key == "Annots"_name || entry->key == "Fields"_name)) staying.push_back(*ref);
      if (entry->key == "AP"_name) AddAppearances(entry->value, staying);
      AddValue(entry->value, references, staying);
    }
    text_ += '>';
  }

  // Comparing.

  std::uint32_t GetEnd(std::uint32_t node) const {
    // ReadObjects fills the runs in node order, so each ends where the next node's begins. This
    // holds only once all nodes are read.
    return node + 1 < nodes_.size() ? nodes_[node + 1].firstRef : static_cast<std::uint32_t>(references_.size());
  }

  // Depth first; an object that leads back to one that is still open lies on a cycle, and all above it with it.
  void FindLevels() {
    enum State : std::uint8_t { kNew, kOpen, kDone };
    std::vector<State> states(nodes_.size(), kNew);
    struct Step {
      std::uint32_t node, at;
      std::int32_t highest;  // level below; -1 when it has none
    };
    // A stack of its own instead of recursion, since a chain of references can be as long as the
    // document has objects.
    std::vector<Step> steps;
    for (std::uint32_t start = 0; start < nodes_.size(); ++start) {
      if (states[start] != kNew) continue;
      steps.push_back({start, nodes_[start].firstRef, 0});
      states[start] = kOpen;
      while (!steps.empty()) {
        Step& step = steps.back();
        if (step.highest >= 0 && step.at < GetEnd(step.node)) {
          const std::uint32_t next = references_[step.at];
          if (next != kNowhere && states[next] == kNew) {
            // The push may move the stack and leave step dangling, so the loop starts over and
            // fetches it anew.
            states[next] = kOpen;
            steps.push_back({next, nodes_[next].firstRef, 0});
            continue;  // and look again when it is done
          }
          ++step.at;
          // A node without references gets level 1, one that refers only to it 2, and one that
          // refers to both 3. A target that is open, dead or on level 0 gives -1, which ends the
          // walk through this node's references and makes its level -1 + 1 = 0.
          const bool hasLevel = next != kNowhere && states[next] == kDone && nodes_[next].level > 0;
          step.highest = hasLevel ? std::max(step.highest, nodes_[next].level) : -1;
          continue;
        }
        nodes_[step.node].level = step.highest + 1;
        states[step.node] = kDone;
        steps.pop_back();
      }
    }
  }

  int Compare(std::uint32_t a, std::uint32_t b) const {
    if (const int order = std::memcmp(nodes_[a].digest.data(), nodes_[b].digest.data(), sizeof(GSHA256::Digest))) {
      return order;
    }
    // Equal digests stand for equal texts with equally many references, so the count of a holds
    // for b, too.
    const std::uint32_t count = GetEnd(a) - nodes_[a].firstRef;
    for (std::uint32_t i = 0; i < count; ++i) {
      const std::uint32_t left = nodes_[references_[nodes_[a].firstRef + i]].kept;
      const std::uint32_t right = nodes_[references_[nodes_[b].firstRef + i]].kept;
      if (left != right) return left < right ? -1 : 1;
    }
    return 0;
  }

  // Calls visit(first, last) for every run of equal nodes; their order stays.
  template <class F>
  void ForEachEqual(std::uint32_t* first, std::uint32_t* last, F&& visit) {
    std::stable_sort(first, last, [&](std::uint32_t a, std::uint32_t b) { return Compare(a, b) < 0; });
    // The visitor may change the digests of its run, as MergeLevel does for streams; the loop
    // doesn't compare that run again.
    for (std::uint32_t* end; first != last; first = end) {
      end = first + 1;
      while (end != last && Compare(*first, *end) == 0) ++end;
      if (end - first > 1) visit(first, end);
    }
  }

  void MergeLevel(std::uint32_t* first, std::uint32_t* last) {
    ForEachEqual(first, last, [&](std::uint32_t* from, std::uint32_t* to) {
      // Where all must stay, no record could be skipped, and reading stream data would gain
      // nothing.
      if (std::all_of(from, to, [&](std::uint32_t node) { return nodes_[node].mustStay; })) return;
      if (!nodes_[*from].isStream) {
        MergeEqual(from, to);
        return;
      }
      // Data are only read where all else is equal.
      for (const std::uint32_t* node = from; node != to; ++node) {
        GAObjectNativeImp* object = factory_.Load(nodes_[*node].ref);
        // One stream that can't be loaded ends the work on this run, and all its streams stay
        // apart.
        if (!object || object->GetType() != kGAStream) return;
        const GSharedObject<GAObjectNativeImp> held(object);
        digest_.Add(*static_cast<GAStreamNativeImp*>(object)->GetData().Open());
        nodes_[*node].digest = digest_.Finish();
      }
      ForEachEqual(from, to, [&](std::uint32_t* a, std::uint32_t* b) { MergeEqual(a, b); });
    });
  }

  // The first stays, or the last of those that must.
  void MergeEqual(const std::uint32_t* first, const std::uint32_t* last) {
    // Of the equal nodes 4, 7 and 9, 4 is kept when none must stay. If 7 must, 4 and 9 lead to 7.
    // If 7 and 9 must, 4 leads to 9, while the record of 7 is left as it is.
    std::uint32_t kept = *first;
    for (const std::uint32_t* node = first; node != last; ++node) {
      if (nodes_[*node].mustStay) kept = *node;
    }
    for (; first != last; ++first) {
      Node& node = nodes_[*first];
      // Set even for a node that must stay, so that objects referring to it and to its equals can
      // still be merged with each other.
      node.kept = kept;
      if (node.mustStay || *first == kept) continue;
      // A node belongs to one run only and the kept one is not skipped here, so a skipped record
      // leads to its target in a single step.
      if (GASaveRecord* record = node.isInPlan ? plan_.Find(node.ref) : nullptr) {
        record->skip = true;
        record->number = nodes_[kept].ref.GetNumber();
        record->generation = nodes_[kept].ref.generation;
      }
    }
  }

  GANativeObjectFactory& factory_;
  GASaveInfo& plan_;
  const bool incremental_;
  std::vector<Node> nodes_;
  std::vector<std::uint32_t> references_;  // nodes, for each node in one run
  std::unordered_map<GAObjRef, std::uint32_t> numbers_;
  GSHA256 digest_;
  std::string text_;
};

}  // namespace

void GAMergeEquivalentObjects(GANativeObjectFactory& factory, GASaveInfo& plan, bool incremental) {
  Merger(factory, plan, incremental).Merge();
}
