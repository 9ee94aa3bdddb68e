/*
 * Decides in which order the objects of a linearized file go, and which run of places each part
 * gets. The page tree is read first; then what will be written becomes nodes with edges to what
 * they refer to. Walks from the trailer, the catalog and the pages mark who uses a node, and its
 * class follows from these marks. Further walks put the nodes into order by class, and the places
 * they get there serve to list the shared objects. The steps leave their results in members that
 * the next ones read, so Build must keep their order.
 */
#include "pdf-core/native/GALinearizationPlan.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "pdf-core/native/GALinearizationHints.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/native/GAStreamNativeImp.h"

namespace {

// Steps to take for the lists of shared objects, and more for each object. A document whose pages share so many that
// this is not enough gets shorter lists: readers then find the objects through the cross-reference.
constexpr std::int64_t kSharedSteps = 1 << 22;
constexpr std::int64_t kSharedStepsForObject = 64;

// The place of a key here is also its index in Attributes, both when ReadPages stores a value and
// when GetWrittenObject takes it out.
const std::array<GInternedName, 4>& GetInheritedKeys() {
  static const std::array<GInternedName, 4> keys = {"Resources"_name, "MediaBox"_name, "CropBox"_name, "Rotate"_name};
  return keys;
}

// A key with a null value counts as absent, so it does not hide an inherited one.
bool IsNull(const GANativeValue* value) { return !value || std::holds_alternative<std::monostate>(*value); }

// Takes the reference that the value is, or those inside a direct object. It doesn't load what
// they lead to.
void CollectFrom(const GANativeValue* value, std::vector<GAObjRef>& references) {
  if (!value) return;
  if (const GAObjRef* ref = std::get_if<GAObjRef>(value)) references.push_back(*ref);
  if (const auto* object = std::get_if<GSharedObject<GAObjectNativeImp>>(value)) {
    (*object)->CollectReferences(references);
  }
}

// The object that a value is or leads to, if it has this type.
GSharedObject<GAObjectNativeImp> Resolve(GANativeObjectFactory& factory, const GANativeValue* value,
                                         std::uint32_t type) {
  GSharedObject<GAObjectNativeImp> object;
  if (const GAObjRef* ref = value ? std::get_if<GAObjRef>(value) : nullptr) {
    object = GSharedObject<GAObjectNativeImp>(factory.Load(*ref));
  } else if (const auto* direct = value ? std::get_if<GSharedObject<GAObjectNativeImp>>(value) : nullptr) {
    object = *direct;
  }
  // A wrong type gives the same empty result as a missing object, so callers test just once.
  return object && object->GetType() == type ? object : GSharedObject<GAObjectNativeImp>();
}

// The cast is unchecked: the caller must know already that this is a dictionary, as after Resolve
// with kGADict.
const GADictNativeImp& AsDict(const GSharedObject<GAObjectNativeImp>& object) {
  return static_cast<const GADictNativeImp&>(*object);
}

}  // namespace

GALinearizationPlan::GALinearizationPlan(GANativeObjectFactory& factory, GASaveInfo& plan)
    : factory_(factory), plan_(plan), root_(factory.GetRoot()) {}

// False means that the page tree can't be laid out. Both such returns come before PlaceRest, which
// is the first to mark records as skipped.
bool GALinearizationPlan::Build() {
  if (!ReadPages()) return false;
  ReadObjects();
  for (const GAObjRef& ref : pageRefs_) {
    pages_.push_back(FindNode(ref));
    if (pages_.back() == kNowhere) return false;
  }
  FindUsers();
  PlaceObjects();
  PlaceRest();
  // Places are final only now, since the shared objects were held back until the pages were
  // through. ListSharedObjects compares these places.
  for (std::uint32_t place = 0; place < order_.size(); ++place) nodes_[order_[place]].place = place;
  ListSharedObjects();
  layout_.objects.reserve(order_.size());
  for (const std::uint32_t node : order_) layout_.objects.push_back(nodes_[node].ref);
  return true;
}

// Reading.

bool GALinearizationPlan::ReadPages() {
  struct Kid {
    GAObjRef ref;
    std::uint32_t attributes;
  };
  const GANativeValue* top = GAGetNative(root_).FindRaw("Pages"_name);
  const GAObjRef* topRef = top ? std::get_if<GAObjRef>(top) : nullptr;
  // The catalog and the top of the tree both need numbers of their own.
  if (!topRef || root_.IsDirect()) return false;
  // A stack instead of recursion, so a deep tree can't exhaust the call stack.
  std::vector<Kid> kids = {{*topRef, 0}};
  // Set 0 is the empty one, for nodes above which nothing was defined.
  attributes_.emplace_back();
  while (!kids.empty()) {
    const Kid kid = kids.back();
    kids.pop_back();
    const GANativeValue value = kid.ref;
    const GSharedObject<GAObjectNativeImp> object = Resolve(factory_, &value, kGADict);
    if (!object) return false;  // no number stands for what is missing, and a null would end the tree for many readers
    const GADictNativeImp& dict = AsDict(object);
    const GSharedObject<GAObjectNativeImp> members = Resolve(factory_, dict.FindRaw("Kids"_name), kGAArray);
    if (!members && dict.FindName("Type"_name) == "Pages"_name) return false;  // a damaged node would become a page
    // A node met a second time, through a loop or because two parents name it, ends the attempt;
    // this is also what makes the loop finish.
    if (!pageTree_.emplace(kid.ref, PageNode{!members, kid.attributes}).second) return false;
    if (!members) {
      pageRefs_.push_back(kid.ref);
      continue;
    }
    std::uint32_t inherited = kid.attributes;
    for (std::size_t i = 0; i < GetInheritedKeys().size(); ++i) {
      const GANativeValue* own = dict.FindRaw(GetInheritedKeys()[i]);
      if (IsNull(own)) continue;
      // Still the parent's index, so no copy was made yet. Nodes that define nothing share the
      // parent's set: a top with a MediaBox makes set 1, a child with Rotate makes set 2 with
      // both, and its plain sibling stays with 1.
      if (inherited == kid.attributes) {
        inherited = static_cast<std::uint32_t>(attributes_.size());
        attributes_.push_back(Attributes(attributes_[kid.attributes]));
      }
      attributes_[inherited][i] = *own;
    }
    const GTable<GANativeValue>& list = static_cast<GAArrayNativeImp&>(*members).GetValues();
    // Pushed backwards, so that the first kid is popped first and pageRefs_ gets the pages in
    // reading order.
    for (std::int32_t i = list.GetCount(); i-- > 0;) {
      if (const GAObjRef* ref = std::get_if<GAObjRef>(&list[i])) {
        kids.push_back({*ref, inherited});
      } else if (!IsNull(&list[i])) {
        return false;  // a page without a number has no place
      }
    }
  }
  return !pageRefs_.empty();
}

// The object as the file will have it. Pages receive what they inherit, and the nodes above lose
// it. Without this the resources would hang on the tree, and the walk from the catalog's Pages
// would mark them as used by others than the page.
GSharedObject<GAObjectNativeImp> GALinearizationPlan::GetWrittenObject(const GAObjRef& ref) {
  const GSharedObject<GAObjectNativeImp> object(factory_.Load(ref));
  const auto found = object && object->GetType() == kGADict ? pageTree_.find(ref) : pageTree_.end();
  if (found == pageTree_.end()) return object;
  // A copy that shares the values: the document stays as it is.
  GADictNativeImp* copy = new GADictNativeImp;
  const GSharedObject<GAObjectNativeImp> written(copy);
  copy->SetLink(object->GetLink());
  copy->SetRawRef(object->GetRef());
  const auto& keys = GetInheritedKeys();
  const bool isPage = found->second.isPage;
  for (const GANativeDictTable::Entry& entry : AsDict(object).GetTable().GetEntries()) {
    if (isPage || std::find(keys.begin(), keys.end(), entry.key) == keys.end()) copy->AddRaw(entry.key, entry.value);
  }
  if (isPage) {
    const Attributes& inherited = attributes_[found->second.attributes];
    for (std::size_t i = 0; i < keys.size(); ++i) {
      // The page's own value wins; an inherited one fills in only where there is none.
      if (IsNull(copy->FindRaw(keys[i])) && !IsNull(&inherited[i])) copy->AddRaw(keys[i], inherited[i]);
    }
  }
  const GInternedName& type = isPage ? "Page"_name : "Pages"_name;
  // ReadEdges goes by this name to tell pages, so a page whose Type is missing or wrong must get
  // it here.
  if (!(copy->FindName("Type"_name) == type)) copy->AddRaw("Type"_name, type);
  return written;
}

// Gives kNowhere for an object that has no record. It depends on ReadObjects having numbered the
// nodes.
std::uint32_t GALinearizationPlan::FindNode(const GAObjRef& ref) {
  const GASaveRecord* record = plan_.Find(ref);
  if (record && record->skip) record = plan_.Find(record->GetRef());  // merged into this one
  return record ? record->node : kNowhere;
}

void GALinearizationPlan::ReadObjects() {
  // All nodes get their numbers before any edge is read, because an object may refer to one that
  // comes later.
  for (auto& slot : plan_.GetRecords()) {
    if (slot.value.skip) continue;
    slot.value.node = static_cast<std::uint32_t>(nodes_.size());
    nodes_.push_back({&slot.value, slot.key});
  }
  thumbnails_.assign(nodes_.size(), kNowhere);
  std::vector<GAObjRef> found;
  std::int64_t dataLength = 0;
  for (std::uint32_t i = 0; i < nodes_.size(); ++i) {
    if (i % 10000 == 0) GProgressScope(0);
    // Set even if the object turns out to be missing, since GetEdges takes the start of one node
    // as the end of the one before.
    nodes_[i].firstEdge = static_cast<std::uint32_t>(edges_.size());
    const GSharedObject<GAObjectNativeImp> object = GetWrittenObject(nodes_[i].ref);
    if (!object) continue;
    ReadEdges(i, *object, found);
    if (object->GetType() == kGAStream) {
      dataLength += static_cast<GAStreamNativeImp&>(*object).GetData().GetLength();
      // Stream data alone may be too much for 32 bits; then it fails here, before anything is
      // placed.
      GACheckHintPosition(dataLength);
    }
  }
  // What the trailer names is referenced too, though no node has an edge to it. Otherwise
  // PlaceRest could drop an object that only the trailer names.
  GAGetNative(factory_.GetTrailer()).CollectReferences(found = {});
  for (const GAObjRef& ref : found) {
    const std::uint32_t node = FindNode(ref);
    if (node != kNowhere) nodes_[node].isReferenced = true;
  }
}

// Appends the edges of one node. It has to be called in the order of the nodes, as they lie in
// edges_ one behind the other.
void GALinearizationPlan::ReadEdges(std::uint32_t node, GAObjectNativeImp& object, std::vector<GAObjRef>& found) {
  found.clear();
  object.CollectReferences(found);
  // The reference under this key is no edge; the node it leads to.
  const auto takeOut = [&](const GADictNativeImp& dict, const GInternedName& key, bool isWritten) {
    const GANativeValue* value = dict.FindRaw(key);
    const GAObjRef* ref = value ? std::get_if<GAObjRef>(value) : nullptr;
    if (!ref) return kNowhere;
    // Takes out one entry, so a second reference to the same object can still become an edge.
    found.erase(std::find(found.begin(), found.end(), *ref));
    const std::uint32_t target = FindNode(*ref);
    // The reference stays in the file even though no walk follows it, so its target must be
    // written.
    if (isWritten && target != kNowhere) nodes_[target].isReferenced = true;
    return target;
  };
  if (object.GetType() == kGAStream) {
    const GADict dict = static_cast<GAStreamNativeImp&>(object).GetDict();
    // An object that serves only as a length gets no mark here and is left out by PlaceRest.
    takeOut(GAGetNative(dict), "Length"_name, false);
  } else if (object.GetType() == kGADict) {
    const GADictNativeImp& dict = static_cast<GADictNativeImp&>(object);
    const auto inTree = pageTree_.find(nodes_[node].ref);
    if (inTree != pageTree_.end() && inTree->second.isPage) {
      // Through the parent a walk would reach the nodes of the page tree and count them as part of
      // the page. The thumbnail is kept apart because it has its own place in the file.
      takeOut(dict, "Parent"_name, true);
      thumbnails_[node] = takeOut(dict, "Thumb"_name, true);
    }
    const GInternedName type = dict.FindName("Type"_name);
    // Goes by the name, not by the tree, so walks stop at a page outside the tree as well.
    nodes_[node].isPage = type == "Page"_name;
    if (type == "Filespec"_name) {
      for (const GInternedName* key : {&"EF"_name, &"RF"_name}) {
        if (const auto files = Resolve(factory_, dict.FindRaw(*key), kGADict)) {
          std::vector<GAObjRef> streams;
          files->CollectReferences(streams);
          // May add kNowhere or the same stream twice; PlaceRest passes over both.
          for (const GAObjRef& ref : streams) embeddedFiles_.push_back(FindNode(ref));
        }
      }
    }
  }
  for (const GAObjRef& ref : found) {
    const std::uint32_t target = FindNode(ref);
    if (target == kNowhere) continue;
    nodes_[target].isReferenced = true;
    edges_.push_back(target);
  }
}

// Nodes for a walk to begin with: the value's own target, or the targets inside a direct object.
// References without a node are dropped.
std::vector<std::uint32_t> GALinearizationPlan::FindStarts(const GANativeValue* value) {
  std::vector<GAObjRef> references;
  CollectFrom(value, references);
  std::vector<std::uint32_t> starts;
  for (const GAObjRef& ref : references) {
    if (const std::uint32_t node = FindNode(ref); node != kNowhere) starts.push_back(node);
  }
  return starts;
}

// With firstEdge 0, 3 and 3 and five edges in all, node 0 has three, node 1 none and node 2 the
// last two.
std::span<const std::uint32_t> GALinearizationPlan::GetEdges(std::uint32_t node) const {
  const std::size_t end = node + 1 < nodes_.size() ? nodes_[node + 1].firstEdge : edges_.size();
  return std::span(edges_).subspan(nodes_[node].firstEdge, end - nodes_[node].firstEdge);
}

// Walks depth first and asks `enter` for each object met; false leaves out what lies behind it.
// Starts A and B, where A refers to C and D, give A, C, D, B. Pages are passed over even as
// starts, so callers handle the page itself and start from its edges. `enter` must refuse what it
// has accepted before, or a loop of references never ends. It must not start another walk, since
// stack_ is shared.
template <class F>
void GALinearizationPlan::Visit(std::span<const std::uint32_t> starts, F&& enter) {
  stack_.assign(starts.rbegin(), starts.rend());
  while (!stack_.empty()) {
    const std::uint32_t node = stack_.back();
    stack_.pop_back();
    if (nodes_[node].isPage || !enter(node)) continue;
    const std::span<const std::uint32_t> edges = GetEdges(node);
    stack_.insert(stack_.end(), edges.rbegin(), edges.rend());
  }
}

// Who uses what. What a user reaches through an object was marked together with it, so no walk enters an object for a
// user that it has already.

void GALinearizationPlan::MarkUsers(const GANativeValue* value, User user) {
  Visit(FindStarts(value), [&](std::uint32_t at) {
    if (nodes_[at].users & user) return false;
    nodes_[at].users |= user;
    return true;
  });
}

void GALinearizationPlan::FindUsers() {
  const auto forEach = [](const GADict& dict, auto&& visit) {
    for (const GANativeDictTable::Entry& entry : GAGetNative(dict).GetTable().GetEntries()) {
      visit(entry.key, &entry.value);
    }
  };
  forEach(factory_.GetTrailer(), [&](const GInternedName& key, const GANativeValue* value) {
    if (key == "Root"_name) {
      // The catalog is marked but not entered; its entries differ in use and are marked one by one
      // below.
      for (const std::uint32_t node : FindStarts(value)) nodes_[node].users |= kRoot;
    } else {
      MarkUsers(value, key == "Encrypt"_name ? kOnOpening : kOther);
    }
  });
  forEach(root_, [&](const GInternedName& key, const GANativeValue* value) {
    // PlaceObjects lists the same keys. One that is only here would have its objects marked for
    // the start of the file but placed near its end.
    const bool isOnOpening = key == "ViewerPreferences"_name || key == "PageMode"_name || key == "Threads"_name ||
                             key == "OpenAction"_name || key == "AcroForm"_name;
    MarkUsers(value, isOnOpening ? kOnOpening : key == "Outlines"_name ? kOutlines : kOther);
  });

  nodes_[pages_[0]].users |= kFirstPage;
  Visit(GetEdges(pages_[0]), [&](std::uint32_t at) {
    if (nodes_[at].users & kFirstPage) return false;
    nodes_[at].users |= kFirstPage;
    return true;
  });
  for (std::uint32_t page = 1; page < pages_.size(); ++page) {
    nodes_[pages_[page]].pages = 1;
    Visit(GetEdges(pages_[page]), [&](std::uint32_t at) {
      Node& node = nodes_[at];
      // The count stops at 2, which stands for two or more, so no object is entered more than
      // twice however many pages share it. Page numbers start at 1 here, which leaves 0 in
      // lastVisit for "not yet".
      if (node.pages == 2 || node.lastVisit == page) return false;
      node.lastVisit = page;
      ++node.pages;
      return true;
    });
  }
  for (std::uint32_t page = 0; page < pages_.size(); ++page) {
    const std::uint32_t thumbnail = thumbnails_[pages_[page]];
    if (thumbnail == kNowhere) continue;
    Visit(std::span(&thumbnail, 1), [&](std::uint32_t at) {
      Node& node = nodes_[at];
      // What the page itself shows is no part of its thumbnail.
      const bool isOfPage = page == 0 ? (node.users & kFirstPage) != 0 : node.lastVisit == page;
      if (isOfPage || node.thumbnails == 2 || node.lastThumbnail == page + 1) return false;
      // One more than the page, as the first page has thumbnails too and its 0 would look like
      // "not yet".
      node.lastThumbnail = page + 1;
      ++node.thumbnails;
      return true;
    });
  }
}

// The first match decides, so the order of the tests is the rule. A font of the first page and of
// page 3 goes with the first page; an object of one page that a named destination also reaches
// goes with the rest.
GALinearizationPlan::Class GALinearizationPlan::GetClass(const Node& node) const {
  if (node.users & kRoot) return kDocumentClass;
  if (node.users & kOutlines) return kOutlineClass;
  if (node.users & kOnOpening) return kDocumentClass;
  if (node.users & kFirstPage) return kFirstPageClass;
  const bool hasOthers = (node.users & kOther) != 0;
  if (node.pages == 1 && !hasOthers && node.thumbnails == 0) return kPageClass;
  if (node.pages > 1) return kSharedClass;
  if (node.thumbnails == 1 && !hasOthers) return kThumbnailClass;
  return node.thumbnails > 1 ? kSharedThumbnailClass : kRestClass;
}

// Placing.

void GALinearizationPlan::Put(std::uint32_t node) {
  // Shared objects wait in shared_, so that the run of a page stays free of them. PlaceObjects
  // appends them behind the last page.
  nodes_[node].isPlaced = true;
  (GetClass(nodes_[node]) == kSharedClass ? shared_ : order_).push_back(node);
}

// Places what can be reached through objects of these classes alone and returns the run that
// order_ grew by. If it held 12 and gains three page objects while two shared ones are met, the
// run is {12, 3}.
GAObjectRun GALinearizationPlan::Place(std::span<const std::uint32_t> starts, std::uint32_t classes) {
  const std::uint32_t first = static_cast<std::uint32_t>(order_.size());
  Visit(starts, [&](std::uint32_t at) {
    if (nodes_[at].isPlaced || !(GetClass(nodes_[at]) & classes)) return false;
    Put(at);
    return true;
  });
  return {first, static_cast<std::uint32_t>(order_.size()) - first};
}

// A group without objects is left out. So the second call for the outlines adds nothing once they
// were placed with the first page.
void GALinearizationPlan::AddGroup(const char* key, const GANativeValue* value, std::uint32_t classes,
                                   bool isExtended) {
  const std::vector<std::uint32_t> starts = FindStarts(value);
  GAHintGroup group{GInternedName(key), Place(starts, classes), isExtended, {}};
  if (group.objects.count > 0) layout_.groups.push_back(std::move(group));
}

void GALinearizationPlan::PlaceObjects() {
  const GADictNativeImp& root = GAGetNative(root_);
  const GADictNativeImp& trailer = GAGetNative(factory_.GetTrailer());
  for (const std::uint32_t node : FindStarts(trailer.FindRaw("Root"_name))) Put(node);
  for (const GInternedName* key :
       {&"ViewerPreferences"_name, &"PageMode"_name, &"Threads"_name, &"OpenAction"_name, &"AcroForm"_name}) {
    Place(FindStarts(root.FindRaw(*key)), kDocumentClass);
  }
  Place(FindStarts(trailer.FindRaw("Encrypt"_name)), kDocumentClass);

  // Everything before this place is needed to open the document; AppendShared relies on the
  // border.
  layout_.firstPage = static_cast<std::uint32_t>(order_.size());
  Put(pages_[0]);
  Place(GetEdges(pages_[0]), kFirstPageClass);
  // Outlines that show on opening are put into the run of the first page, so they arrive together
  // with it.
  if (root.FindName("PageMode"_name) == "UseOutlines"_name) AddGroup("O", root.FindRaw("Outlines"_name), kOutlineClass);
  layout_.otherPages = static_cast<std::uint32_t>(order_.size());
  layout_.pages.push_back({layout_.firstPage, layout_.otherPages - layout_.firstPage});

  for (std::size_t page = 1; page < pages_.size(); ++page) {
    const std::uint32_t first = static_cast<std::uint32_t>(order_.size());
    Put(pages_[page]);
    // Shared objects are let in too, as objects of this page's own class don't lie behind them but
    // other shared ones do.
    Place(GetEdges(pages_[page]), kPageClass | kSharedClass);
    layout_.pages.push_back({first, static_cast<std::uint32_t>(order_.size()) - first});
  }
  // Those that only lie behind objects of other parts.
  for (std::uint32_t node = 0; node < nodes_.size(); ++node) {
    if (!nodes_[node].isPlaced && GetClass(nodes_[node]) == kSharedClass) Put(node);
  }
  // Taken before the shared objects are appended, so it is the place of the first of them. If
  // there are none, it equals `rest`.
  layout_.shared = static_cast<std::uint32_t>(order_.size());
  order_.insert(order_.end(), shared_.begin(), shared_.end());
  layout_.rest = static_cast<std::uint32_t>(order_.size());
}

// Null if there is no name dictionary or it lacks the key.
const GANativeValue* GALinearizationPlan::FindInNames(const GInternedName& key) {
  const GADictNativeImp& root = GAGetNative(root_);
  const GSharedObject<GAObjectNativeImp> names = Resolve(factory_, root.FindRaw("Names"_name), kGADict);
  return names ? AsDict(names).FindRaw(key) : nullptr;
}

void GALinearizationPlan::PlaceRest() {
  const GADictNativeImp& root = GAGetNative(root_);
  const GADictNativeImp& trailer = GAGetNative(factory_.GetTrailer());
  for (const std::uint32_t file : embeddedFiles_) {
    if (file == kNowhere) continue;
    // A stream named twice was placed the first time, so its second run is empty and is not
    // listed.
    if (const GAObjectRun run = Place(std::span(&file, 1), kRestClass); run.count > 0) {
      layout_.embeddedFiles.push_back(run);
    }
  }
  AddGroup("O", root.FindRaw("Outlines"_name), kOutlineClass);
  const GANativeValue* destinations = FindInNames("Dests"_name);
  // The name tree goes first; the catalog's own Dests is used only if there is none.
  AddGroup("E", IsNull(destinations) ? root.FindRaw("Dests"_name) : destinations, kRestClass);
  AddGroup("L", root.FindRaw("PageLabels"_name), kRestClass);
  AddGroup("C", root.FindRaw("StructTreeRoot"_name), kRestClass, true);
  AddGroup("R", FindInNames("Renditions"_name), kRestClass, true);
  // The nodes of the page tree get places here but no hint group.
  Place(FindStarts(root.FindRaw("Pages"_name)), kRestClass);
  AddGroup("I", trailer.FindRaw("Info"_name), kRestClass);

  for (const std::uint32_t page : pages_) {
    const std::uint32_t thumbnail = thumbnails_[page];
    // Pages without a thumbnail get an empty run, so the index stays that of the page and
    // WriteThumbnails can count those it skips.
    layout_.thumbnails.push_back(thumbnail == kNowhere ? GAObjectRun{}
                                                       : Place(std::span(&thumbnail, 1), kThumbnailClass));
  }
  layout_.sharedThumbnails.first = static_cast<std::uint32_t>(order_.size());
  // These have to follow the thumbnails of single pages directly, as one run of their own.
  for (std::uint32_t node = 0; node < nodes_.size(); ++node) {
    if (!nodes_[node].isPlaced && GetClass(nodes_[node]) == kSharedThumbnailClass) Put(node);
  }
  layout_.sharedThumbnails.count = static_cast<std::uint32_t>(order_.size()) - layout_.sharedThumbnails.first;

  // Takes what no walk placed, such as objects that lie only behind those of another class. Being
  // referenced is enough: two objects that just refer to each other are kept.
  for (std::uint32_t node = 0; node < nodes_.size(); ++node) {
    if (nodes_[node].isPlaced) continue;
    if (nodes_[node].isReferenced) {
      Put(node);
    } else {
      nodes_[node].record->skip = true;  // the length of a stream, which is written in place
    }
  }
}

// Appends the identifiers of the shared objects behind the starts, each once per call. Unlike the
// walks for placing, it goes through objects of other classes, since a shared one may lie behind
// them.
void GALinearizationPlan::AppendShared(std::span<const std::uint32_t> starts, std::vector<std::uint32_t>& identifiers) {
  ++visit_;
  Visit(starts, [&](std::uint32_t at) {
    Node& node = nodes_[at];
    // Behind what is read on opening nothing is shared.
    if (node.lastVisit == visit_ || node.place < layout_.firstPage || stepsLeft_ < 1) return false;
    // The steps are one store for all calls. Once it is empty, the lists that follow stay empty,
    // but their counts are still written.
    --stepsLeft_;
    node.lastVisit = visit_;
    if (layout_.IsShared(node.place)) identifiers.push_back(layout_.GetSharedID(node.place));
    return true;
  });
}

void GALinearizationPlan::ListSharedObjects() {
  // Numbers above those that FindUsers left in lastVisit: with 5 pages these go up to 4, and the
  // first list uses 6.
  visit_ = static_cast<std::uint32_t>(pages_.size());  // these were taken for the users
  // With 100000 objects this allows 4194304 + 6400000 = 10594304 steps.
  stepsLeft_ = kSharedSteps + kSharedStepsForObject * static_cast<std::int64_t>(nodes_.size());
  // The first page lists none, but needs its entry, as the counts go by page.
  layout_.sharedCounts.push_back(0);
  for (std::size_t page = 1; page < pages_.size(); ++page) {
    const std::size_t before = layout_.sharedObjects.size();
    AppendShared(GetEdges(pages_[page]), layout_.sharedObjects);
    // The identifiers of all pages lie in one list; if it grows from 0 to 3 and then not at all,
    // the counts are 3 and 0.
    layout_.sharedCounts.push_back(static_cast<std::uint32_t>(layout_.sharedObjects.size() - before));
  }
  for (GAHintGroup& group : layout_.groups) {
    const GAObjectRun& run = group.objects;
    // Starts from the placed objects of the group themselves, not from the catalog's entry.
    if (group.isExtended) AppendShared(std::span(order_).subspan(run.first, run.count), group.shared);
  }
}
