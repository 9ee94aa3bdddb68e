/*
 * Keeps a page object in step with its dictionary: changes go to the dictionary and also to what
 * has already been built from it. Annotations, resource managers and the group's colour space are
 * made on first use and dropped by ReleaseCaches. Changes to annotations and to the transparency
 * group ask the document for permission. While alternate contents are shown, the page's own
 * resources are looked up in the dictionary that holds what was replaced. Unlinking article beads
 * also changes beads of other pages and the document's list of threads.
 */
#include "PDFObjectLayer/page/GOPage.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageIndexMap.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/factory/GOObjectImpFactory.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

constexpr std::int32_t kMaxBeadSteps = 1000000;  // for one page: more is a ring that misses its start
// Bounds the climb through Parent entries, which would not end in a damaged tree that leads back
// to itself.
constexpr std::int32_t kMaxDepth = 1000;

GADict DictOf(const GAObject& object) { return GAFind<GADict>(object).value_or(GADict()); }

// For changes. Other pages, forms and soft masks may have the same group, which stays theirs.
GADict GetOwnGroup(const GADict& page) {
  const GADict group = DictOf(page.Get("Group"_name));
  // A direct group can belong to no other object, so it may be changed in place.
  if (!group.IsValid() || !group.IsIndirect()) return group;
  page.Put("Group"_name, GOCopyDict(group, kGADirect));
  return DictOf(page.Get("Group"_name));
}

GADict MakePage(const GADoc& doc, const GRect& mediaBox) {
  const GADict page(doc, kGAIndirect);
  page.Put("Type"_name, GAName(doc, "Page"_name));
  page.Put("Resources"_name, GADict(doc));
  const GAArray box(doc);
  GAWriteRectToArray(mediaBox, box);
  page.Put("MediaBox"_name, box);
  return page;
}

}  // namespace

GOPage::GOPage(GODocument& document, const GRect& mediaBox)
    : GOPage(document, MakePage(document.GetGADocRefConst(), mediaBox), -1) {}

GOPage::GOPage(GODocument& document, const GADict& dict, std::int32_t index)
    : document_(document), dict_(dict), index_(index), imp_(GOObjectImpFactory::GetInstance().CreatePageImp(*this)) {}

// The members are let go in the order of ReleaseCaches, contents before resources.
GOPage::~GOPage() { ReleaseCaches(); }

GSharedObject<GOPage> GOPage::Clone(GOCloneStrategy&) const {
  const auto copy = GMakeShared<GOPage>(document_, dict_, -1);
  copy->CopyMarks(*this);
  // The fallbacks live in the object and not in the dictionary, so sharing the dictionary doesn't
  // carry them over.
  copy->fallbacks_ = fallbacks_;
  return copy;
}

std::int32_t GOPage::GetPageIndex() const {
  const GOPageIndexMapBase* map = document_.GetPageIndexMap();
  if (!map) return index_;
  // While there is a map, a negative index holds the position itself as its complement, so -3
  // gives 2; other indices are translated by the map.
  return index_ < 0 ? ~index_ : map->MapForward(index_);
}

// What an alternate view has replaced is the page's own.
GADict GOPage::GetOwnContentsHolder() const {
  const GADict view = GetViewModeSupport();
  return view.IsValid() && view.Contains("UsingAltContents"_name) ? view : dict_;
}

// Builds a chain of managers, from the page up through its Parent entries, in which each one owns
// the next as its parent. Tree nodes without a resource dictionary are passed over. The chain is
// kept only when it is complete.
GOResourceManager* GOPage::GetResourceManager() {
  if (resourceManager_) return resourceManager_.get();
  auto manager = GOResourceManager::FromContainer(GetOwnContentsHolder());
  GOResourceManager* last = manager.get();
  GADict node = dict_;
  for (std::int32_t depth = 0; depth < kMaxDepth; ++depth) {
    node = DictOf(node.Get("Parent"_name));
    if (!node.IsValid()) break;
    if (!node.Get("Resources"_name).Is(kGADict)) continue;
    auto above = GOResourceManager::FromContainer(node);
    // The plain pointer is taken before the move, since the manager belongs to the one below it
    // afterwards and the next round has to hang its parent there.
    GOResourceManager* next = above.get();
    last->SetParent(std::move(above));
    last = next;
  }
  resourceManager_ = std::move(manager);
  return resourceManager_.get();
}

void GOPage::ReleaseCaches() {
  // The content goes before the resource manager, because the managers of its forms are children
  // of the page's.
  content_.reset();
  ForgetDefaultSpaces();
  resourceManager_.reset();
  groupColorSpace_.Reset();
  SetGroupColorSpaceOverride({});
  annotations_.reset();
}

void GOPage::NotifyRelease() {
  GSignal<GSharedObject<GOPage>>::For(kGOWillReleasePage).Emit(GSharedObject<GOPage>(this));
}

// Annotations.

GTable<GSharedObject<GOAnnotation>>& GOPage::GetAnnotations() {
  if (annotations_) return *annotations_;
  // The list is filled before it becomes the member, so a failure halfway leaves none behind and
  // the next call starts afresh.
  auto made = std::make_unique<GTable<GSharedObject<GOAnnotation>>>();
  if (const GAObject entry = dict_.Get("Annots"_name); entry.Is(kGAArray)) {
    GAArrayIterator i(GAArray::FromObject(entry));
    for (GAObject element; i.Next(element);) {
      // Entries that are no dictionaries get no object, so an index in this list can be lower than
      // the one in the Annots array.
      if (!element.Is(kGADict)) continue;
      made->Append(GOObjectFactory::GetInstance()->CreateAnnotation(GADict::FromObject(element)))->SetPage(this);
    }
  }
  annotations_ = std::move(made);
  return *annotations_;
}

std::int32_t GOPage::GetAnnotationCount() const {
  const GAObject entry = dict_.Get("Annots"_name);
  if (!entry.Is(kGAArray)) return 0;
  std::int32_t count = 0;
  GAArrayIterator i(GAArray::FromObject(entry));
  // This is the same test as in GetAnnotations, so both count the same entries.
  for (GAObject element; i.Next(element);) count += element.Is(kGADict);
  return count;
}

void GOPage::CheckAnnotationPermission(const GOAnnotation& annotation) const {
  // Text annotations need only the permission to annotate; the other kinds need the one to modify.
  document_.CheckPermission(annotation.GetKind() == GOAnnotation::kText ? kGOMayAnnotate : kGOMayModify);
}

void GOPage::AddAnnotation(const GSharedObject<GOAnnotation>& annotation) {
  CheckAnnotationPermission(*annotation);
  imp_->AddAnnotation(annotation->GetDictionary());
  // P is brought up to date where it exists, but isn't added where it is missing.
  if (annotation->GetDictionary().Contains("P"_name)) annotation->GetDictionary().Put("P"_name, dict_);
  annotation->SetPage(this);
  // A list that isn't built yet will find the annotation in the dictionary; adding it here only
  // concerns one that is.
  if (annotations_) annotations_->Append(annotation);
}

bool GOPage::RemoveAnnotation(GOAnnotation& annotation) {
  CheckAnnotationPermission(annotation);
  const GADict dict = annotation.GetDictionary();
  const bool removed = imp_->RemoveAnnotation(dict);
  // Nothing more is to be done when there is no list or when this very object was in it.
  if (!annotations_ || annotations_->RemoveValue(GSharedObject<GOAnnotation>(&annotation))) return removed;
  // One that was added before the list was built has another object there.
  for (std::int32_t i = 0; removed && i < annotations_->GetCount(); ++i) {
    if ((*annotations_)[i]->GetDictionary() != dict) continue;
    annotations_->RemoveAt(i);
    break;
  }
  return removed;
}

// The transparency group.

bool GOPage::HasTransparencyGroup() const {
  const GADict group = DictOf(dict_.Get("Group"_name));
  if (!group.IsValid()) return false;
  const GAObject type = group.Get("S"_name);
  return type.Is(kGAName) && GAName::FromObject(type).Equals("Transparency"_name);
}

void GOPage::RemoveTransparencyGroup() {
  if (!HasTransparencyGroup()) return;
  document_.CheckPermission(kGOMayModify);
  dict_.Remove("Group"_name);
  // Without these two resets GetGroupColorSpace would go on answering with the space of the
  // removed group.
  groupColorSpace_.Reset();
  SetGroupColorSpaceOverride({});
}

// Returns a group that belongs to this page and is of the Transparency kind. A group of another
// kind keeps its entries and gets a new S; a page without one gets a new indirect dictionary,
// which is linked only when its S is in place.
GADict GOPage::EnsureTransparencyGroup() {
  GADict group = GetOwnGroup(dict_);
  if (HasTransparencyGroup()) return group;
  document_.CheckPermission(kGOMayModify);
  const GADoc& doc = document_.GetGADocRefConst();
  const bool isNew = !group.IsValid();
  if (isNew) group = GADict(doc, kGAIndirect);
  group.Put("S"_name, GAName(doc, "Transparency"_name));
  if (isNew) dict_.Put("Group"_name, group);
  return group;
}

// An override wins over the cached space, and that one over the CS entry. Without a group or a CS
// the answer is empty.
GSharedObject<GOColorSpaceResource> GOPage::GetGroupColorSpace() {
  if (GetGroupColorSpaceOverride()) return GetGroupColorSpaceOverride();
  if (!groupColorSpace_) {
    const GADict group = DictOf(dict_.Get("Group"_name));
    const GAObject object = group.IsValid() ? group.Get("CS"_name) : GANull();
    if (object.IsNull()) return {};
    const auto space = GOObjectFactory::GetInstance()->CreateColorSpace(object);
    // A pattern space can't be a group's space; it counts as none and isn't cached.
    if (!space || !space->IsNonPattern()) return {};
    groupColorSpace_ = space;
  }
  // Reading the contents gives the group its Default space. Until then the answer has to be the same.
  return content_ ? groupColorSpace_ : GOFindDefaultSpace(*this, groupColorSpace_);
}

void GOPage::SetGroupColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  document_.CheckPermission(kGOMayModify);
  try {
    if (space) {
      GAObject object = space->GetObject();
      // The space may come from another document, and the group can refer only to objects of its
      // own.
      object.CopyIntoDoc(document_.GetGADocRefConst());
      EnsureTransparencyGroup().Put("CS"_name, object);
    } else if (const GADict group = GetOwnGroup(dict_); group.IsValid()) {
      // Without a space only the CS entry goes and the group stays; a page that has no group
      // doesn't get one.
      group.Remove("CS"_name);
    }
  } catch (const GAException&) {
    throw GOSimpleException(GOCode::kGroupColorSpace);
  }
  // Reached only when the dictionary has been written, so after a failure the cached space and the
  // override are still the former ones.
  groupColorSpace_ = space;
  SetGroupColorSpaceOverride({});
}

bool GOPage::GetGroupFlag(const GInternedName& key) const {
  const GADict group = DictOf(dict_.Get("Group"_name));
  bool value = false;
  // A missing group and an entry that can't be read as a boolean both count as false.
  return group.IsValid() && GADictGetBool(group, key, value) && value;
}

void GOPage::SetGroupFlag(const GInternedName& key, bool value) {
  document_.CheckPermission(kGOMayModify);
  // Setting a flag to false, too, gives the page a transparency group when it has none.
  EnsureTransparencyGroup().Put(key, GABool(document_.GetGADocRefConst(), value));
}

// Private data.

void GOPage::GetPieceInfoKeys(GTable<GBuffer>& keys) const {
  // Cleared before the early return, so a page without private data leaves no keys of an earlier
  // call.
  keys.Clear();
  const GADict info = DictOf(dict_.Get("PieceInfo"_name));
  if (!info.IsValid()) return;
  GADictIterator i(info);
  for (GInternedName key; i.NextKey(key);) keys.Append(key.GetText());
}

bool GOPage::RemovePieceInfo() {
  document_.CheckPermission(kGOMayModify);
  const bool present = dict_.Contains("PieceInfo"_name);
  if (present) dict_.Remove("PieceInfo"_name);
  return present;
}

void GOPage::TouchLastModified() {
  GBuffer date;
  GDateTime::Now().ToPDFString(date);
  dict_.Put("LastModified"_name, GAString(document_.GetGADocRefConst(), date));
}

GADict GOPage::GetViewModeSupport() const { return DictOf(dict_.Get("NVRL:ViewModeSupport"_name)); }

GADict GOPage::GetOrCreateViewModeSupport() {
  GADict view = GetViewModeSupport();
  if (!view.IsValid()) {
    view = GADict(document_.GetGADocRefConst(), kGAIndirect);
    dict_.Put("NVRL:ViewModeSupport"_name, view);
  }
  return view;
}

void GOPage::DropViewModeSupportIfUnused() {
  const GADict view = GetViewModeSupport();
  // Either entry means that an alternate view still needs the dictionary to find back what it
  // replaced.
  if (!view.IsValid() || view.Contains("UsingAltContents"_name) || view.Contains("UsingAltCropBox"_name)) return;
  dict_.Remove("NVRL:ViewModeSupport"_name);
}

// Article threads: rings of beads, each linked to the next (N) and the one before (V), the first one to its thread (T).

void GOPage::UnlinkArticleBeads() {
  const GAObject entry = dict_.Get("B"_name);
  if (!entry.Is(kGAArray)) return;
  const auto isHere = [&](const GADict& bead) { return bead.Get("P"_name) == dict_; };
  const GAArray beads = GAArray::FromObject(entry);
  // Counted over all beads of the page, so that many damaged rings together can't exceed the limit
  // either.
  std::int32_t steps = 0;
  for (std::int32_t i = 0; i < beads.GetCount(); ++i) {
    const GADict bead = DictOf(beads.GetAt(i));
    if (!bead.IsValid()) continue;
    if (bead.Get("P"_name).Is(kGADict) && !isHere(bead)) continue;  // that of the page which this is a copy of
    // Looks for the first bead after this one that is on another page. In a ring A, B, C, D with B
    // and C here, both find D.
    GADict next = DictOf(bead.Get("N"_name));
    while (next.IsValid() && isHere(next)) {
      if (++steps > kMaxBeadSteps) return;
      // Back at the start, the whole ring lies on this page and there is no next bead.
      next = next == bead ? GADict() : DictOf(next.Get("N"_name));
    }
    const GADict previous = DictOf(bead.Get("V"_name));
    // Only the first bead of a run on this page closes the gap: B links A with D, while C, whose
    // previous bead is B, has nothing left to do.
    if (previous.IsValid() && next.IsValid() && !isHere(previous)) {
      next.Put("V"_name, previous);
      previous.Put("N"_name, next);
    }
    const GADict thread = DictOf(bead.Get("T"_name));
    // The rest concerns only the bead with which its thread begins.
    if (!thread.IsValid() || thread.Get("F"_name) != bead) continue;
    if (next.IsValid()) {
      // The thread now begins with the next bead that stays, and that one needs the link to the
      // thread which a first bead carries.
      thread.Put("F"_name, next);
      next.Put("T"_name, thread);
    } else if (const GAObject threads = document_.GetGADocRefConst().GetRoot().Get("Threads"_name);
               threads.Is(kGAArray)) {
      // No bead is left on another page, so the thread itself leaves the document's list.
      GAArray::FromObject(threads).Remove(thread);
    }
  }
}
