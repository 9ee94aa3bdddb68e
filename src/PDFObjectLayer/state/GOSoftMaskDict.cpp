/*
 * Ties a soft mask's dictionary to the edits made to it and to the form drawn from its group.
 * Setters collect entries in changed_ and mark the content modified; Update later has the form
 * written, puts its group among those entries, exchanges the dictionary and tells the factory
 * which mask now belongs to which dictionary. Every such exchange is also counted, along with the
 * page on which it took place, and GOSeenMasks compares its own copy of that count to learn
 * whether kept content has fallen behind.
 */
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

#include <utility>

#include "PDFObjectLayer/content/GOContentFailure.h"
#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOFormResource.h"
#include "PDFObjectLayer/elements/GOXObjectCopies.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GONestedState.h"

namespace {

// Here before is the value of count when the present run of updates on one page began. Three
// updates on page 0 and then one on page 1 leave count 4, before 3 and page 1.
struct {
  std::uint32_t count = 0;
  std::uint32_t before = 0;  // the page
  std::int32_t page = -1;
} updates;

std::int32_t CurrentPageIndex() {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  return page ? page->GetPageIndex() : -1;
}

void CountUpdate() {
  if (const std::int32_t page = CurrentPageIndex(); page != updates.page) {
    updates.page = page;
    updates.before = updates.count;
  }
  ++updates.count;
}

}  // namespace

std::uint32_t GOSeenMasks::CountUpdates() { return updates.count; }

bool GOSeenMasks::HaveChangedElsewhere() {
  if (updates_ == updates.count) return false;
  // Nothing before the current run was missed, and the run is this page's own. With count 4,
  // before 3 and page 1, a holder at 3 gets false on page 1 but true on page 2; a holder at 2 gets
  // true on both. The false answer leaves updates_ alone, so that another page is still told
  // later.
  if (updates_ >= updates.before && updates.page == CurrentPageIndex()) return false;
  updates_ = updates.count;
  return true;
}

void GOSoftMaskDict::Register() {
  GOObjectFactory::GetCreators().softMask = [](const GAObject& object) {
    return GSharedObject<GRefCount>(GMakeShared<GOSoftMaskDict>(GADict::FromObject(object)));
  };
}

GOSoftMaskDict::GOSoftMaskDict(const GADict& dict) : dict_(dict) {}
GOSoftMaskDict::~GOSoftMaskDict() = default;

GSharedObject<GOSoftMaskDict> GOSoftMaskDict::Clone(GOCloneStrategy& strategy) const {
  const GSharedObject<GOSoftMaskDict> clone =
      strategy.HasTargetDocument()
          ? GOObjectFactory::GetInstance()->GetSoftMaskDict(GADict::FromObject(strategy.CopyObject(dict_)))
          : GMakeShared<GOSoftMaskDict>(dict_);
  clone->initialState_ = GOGraphicsState(initialState_, strategy);
  return clone;
}

void GOSoftMaskDict::Put(const GInternedName& key, const GAObject& value) {
  // The modified flag lives in the content, so the content has to exist even when just an entry
  // changes; without it Update would return at once and the entry would stay unwritten.
  ReadContent()->SetModified();
  // The first change takes a direct copy, and later ones add to it. dict_ itself stays as it was
  // until Update.
  if (!changed_.IsValid()) changed_ = GOCopyDict(dict_, kGADirect);
  value.IsNull() ? changed_.Remove(key) : changed_.Put(key, value);
}

bool GOSoftMaskDict::IsAlpha() const { return GetEntries().GetName("S"_name).Equals("Alpha"_name); }

void GOSoftMaskDict::SetAlpha(bool alpha) {
  Put("S"_name, GAName(dict_.GetDoc(), alpha ? "Alpha"_name : "Luminosity"_name));
}

GTable<double> GOSoftMaskDict::GetBackdropColor() const {
  GTable<double> components;
  const GAObject entry = GetEntries().Get("BC"_name);
  if (!entry.Is(kGAArray)) return components;
  const GAArray array = GAArray::FromObject(entry);
  for (std::int32_t i = 0; i < array.GetCount(); ++i) components.Append(array.GetNumberAt(i).GetDouble());
  return components;
}

void GOSoftMaskDict::SetBackdropColor(const GTable<double>& components) {
  if (components.IsEmpty()) return Put("BC"_name, GANull());
  const GAArray array(dict_.GetDoc());
  for (const double component : components) array.Append(GANumber(dict_.GetDoc(), component));
  Put("BC"_name, array);
}

GSharedObject<GOFunction> GOSoftMaskDict::GetTransferFunction() const {
  if (transferFunction_) return transferFunction_;
  const GAObject entry = GetEntries().Get("TR"_name);
  // Only a function that was made is kept; while there is no entry, each call looks again.
  if (!entry.IsNull()) transferFunction_ = GOObjectFactory::GetInstance()->CreateFunction(entry);
  return transferFunction_;
}

void GOSoftMaskDict::SetTransferFunction(const GSharedObject<GOFunction>& function) {
  GAObject object = function ? function->GetObject() : GANull();
  object.CopyIntoDoc(dict_.GetDoc());
  Put("TR"_name, object);
  // Replaces the cached function too, since the getter prefers it to the entry. With an empty
  // handle the getter goes back to the entries, where the key has just been removed.
  transferFunction_ = function;
}

GSharedObject<GOXObjectResource> GOSoftMaskDict::GetGroup() const {
  if (!group_) group_ = GOObjectFactory::GetInstance()->CreateXObjectResource(dict_.GetStream("G"_name));
  return group_;
}

GSharedObject<GOColorSpaceResource> GOSoftMaskDict::GetGroupColorSpace() const {
  auto* form = dynamic_cast<GOFormResource*>(GetGroup().Get());
  return form ? form->GetGroupColorSpace() : nullptr;
}

bool GOSoftMaskDict::SetGroupColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  GOSoftMaskContent& content = *GetContent();
  auto* const form = content.GetObjectCount() == 1 ? dynamic_cast<GOForm*>(&content.GetObjectAt(0)) : nullptr;
  if (!form) return false;
  form->SetGroupColorSpace(space);
  // The form may now draw a resource of its own, so the cached group has to follow it, or
  // GetGroupColorSpace would still answer from the old one.
  group_ = form->GetXObjectResource();
  return true;
}

void GOSoftMaskDict::SetInitialGraphicsState(const GOGraphicsState& state) {
  initialState_ = GOMakeNestedState(state, GONesting::kSoftMask);
}

GOSoftMaskContent* GOSoftMaskDict::ReadContent() {
  if (content_) return content_.get();
  return GOReadContent(content_, std::make_unique<GOSoftMaskContent>(this), [this](GOSoftMaskContent& content) {
    const GOContent::UntrackedScope untracked(content);
    auto* const group = dynamic_cast<GOFormResource*>(GetGroup().Get());
    // A group that is no form leaves the content empty, which is why the other methods check for
    // exactly one object before they use it.
    if (!group) return;
    auto form = std::make_unique<GOForm>(GSharedObject<GOFormResource>(group));
    // The form gets the state as it is at this moment. A state set later reaches the form only
    // once the content has been dropped and read again.
    form->SetGraphicsState(initialState_);
    content.AppendObject(std::move(form));
  });
}

void GOSoftMaskDict::ProcessContent(GOVisitor& visitor) { ReadContent()->Show(visitor); }

void GOSoftMaskDict::Update() {
  // Incomplete content is left alone, since writing it would replace the group with only a part of
  // itself.
  if (!IsModified() || !content_->IsComplete() || content_->GetObjectCount() != 1) return;
  auto* form = dynamic_cast<GOForm*>(&content_->GetObjectAt(0));
  // A mask that uses itself comes here again while its form is being written.
  if (!form || updating_) return;
  // The destructor lowers the flag even when writing the form throws, so a later Update is not
  // locked out.
  struct Updating {
    explicit Updating(bool& flag) : flag(flag) { flag = true; }
    ~Updating() { flag = false; }
    bool& flag;
  } updating(updating_);
  form->UpdateContent(true);
  // Keeps a handle on the old dictionary, which is needed below after dict_ has moved on. When
  // only the content was changed there are no pending entries, and the copy is made here.
  const GADict old = dict_, entries = changed_.IsValid() ? changed_ : GOCopyDict(old, kGADirect);
  group_ = form->GetXObjectResource();
  entries.Put("G"_name, group_->GetObject());
  dict_ = old.IsIndirect() ? GOShareDictCopy(old, entries) : entries;
  changed_ = GADict();
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  // The old dictionary gets a new mask object, for those who still name it, while this object,
  // with all its present users, moves to the new one.
  factory.PutCounted(GOObjectFactory::kSoftMask, old, GSharedObject<GRefCount>(GMakeShared<GOSoftMaskDict>(old)));
  factory.PutCounted(GOObjectFactory::kSoftMask, dict_, GSharedObject<GRefCount>(this));
  // Comes last because form points into this content. It also ends IsModified, as there is no
  // content left to be modified.
  DropContent();
  CountUpdate();
}

void GOSoftMaskDict::DropContent() {
  // Contents whose walk has ended since an earlier drop are freed here, so retired_ does not grow
  // for good.
  std::erase_if(retired_, [](const auto& content) { return !content->IsBeingWalked(); });
  // Emptying content_ first means that whatever the destruction of the old content leads back to
  // finds none here.
  std::unique_ptr<GOSoftMaskContent> dropped = std::move(content_);
  if (dropped && dropped->IsBeingWalked()) retired_.push_back(std::move(dropped));
}

void GOSoftMaskDict::ResetState() {
  DropContent();
  // What the default state holds leads nowhere, and it may be gone when the last documents go.
  initialState_.SetColorState(GOStateRef<GOColorState>::Make(GOColor(), GOColor()));
  initialState_.SetTextState(GOStateRef<GOTextState>::Make());
}
