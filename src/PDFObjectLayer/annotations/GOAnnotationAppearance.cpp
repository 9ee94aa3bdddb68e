/*
 * Makes one appearance stream usable as a content container: it supplies resources and a matrix,
 * and lets the matrix, the transparency group and the content be changed. ChangeEntries() and
 * WriteBack() do not edit the old stream but go on with another, which the annotation then has to
 * store. Group changes gather in newGroup_, which the getters prefer to the stream's own entry,
 * until WriteBack() puts them into the new stream.
 */
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"

#include <cmath>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOXObjectCopies.h"
#include "PDFObjectLayer/elements/GOXObjectTags.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GOGraphicsState GOAnnotationAppearance::GetInitialGraphicsState() const { return GOGraphicsState(); }

std::unique_ptr<GOContent> GOAnnotationAppearance::CreateContent() {
  return std::make_unique<GOAppearanceContent>(this);
}

std::unique_ptr<GOResourceManager> GOAnnotationAppearance::CreateResourceManager() {
  std::unique_ptr<GOResourceManager> resources = GOResourceManager::FromContainer(stream_.GetDict());
  GOPage* const page = GOContextStack::GetCurrentPage();
  GOResourceManager* const ofPage = page ? page->GetResourceManager() : nullptr;
  if (const GAObject defaults = GetFormDefaults(stream_.GetDoc()); defaults.Is(kGADict)) {
    auto ofForm = GOResourceManager::GOResourceManagerFromDict(GADict::FromObject(defaults));
    // The chain is built from its far end: std::move() gives the form's manager away, so its
    // parent must be set before. The page's manager goes in as a plain pointer and stays with the
    // page.
    ofForm->SetParent(ofPage);
    resources->SetParent(std::move(ofForm));
  } else {
    resources->SetParent(ofPage);
  }
  return resources;
}

GAObject GOAnnotationAppearance::GetFormDefaults(const GADoc& doc) {
  const auto form = GAFind<GADict>(doc.GetRoot(), "AcroForm"_name);
  return form ? form->Get("DR"_name) : GAObject();
}

GMatrix GOAnnotationAppearance::GetMatrix() const {
  return GAFind<GMatrix>(stream_.GetDict(), "Matrix"_name).value_or(GMatrix());
}

void GOAnnotationAppearance::SetMatrix(const GMatrix& matrix) {
  ChangeEntries([&matrix](const GADict& entries) {
    const GAArray entry(entries.GetDoc());
    GAWriteMatrixToArray(matrix, entry);
    entries.Put("Matrix"_name, entry);
  });
}

void GOAnnotationAppearance::RemoveTransparencyGroup() {
  ChangeEntries([](const GADict& entries) { entries.Remove("Group"_name); });
  // Without this, WriteBack() would put the pending group back, and a leftover override would
  // still win in GetGroupColorSpace().
  newGroup_ = GADict();
  SetGroupColorSpaceOverride({});
}

GADict GOAnnotationAppearance::GetGroup() const {
  return newGroup_.IsValid() ? newGroup_ : GAFind<GADict>(stream_.GetDict(), "Group"_name).value_or(GADict());
}

GADict GOAnnotationAppearance::ChangeGroup() {
  // The first change starts a copy, so the group in the stream, which may be shared, stays as it
  // is. With no group yet, SetKnockout(true) leaves "S" Transparency and "K" true in newGroup_.
  if (!newGroup_.IsValid()) {
    const GADoc doc = stream_.GetDoc();
    const GADict group = GetGroup();
    newGroup_ = group.IsValid() ? GOCopyDict(group, kGADirect) : GADict(doc);
    newGroup_.Put("S"_name, GAName(doc, "Transparency"_name));
  }
  // WriteBack() does nothing for unmodified content, so a change of the group alone must mark it.
  ReadContent()->SetModified();
  return newGroup_;
}

bool GOAnnotationAppearance::HasTransparencyGroup() const {
  const GADict group = GetGroup();
  return group.IsValid() && GAIsName(group.Get("S"_name), "Transparency"_name);
}

GSharedObject<GOColorSpaceResource> GOAnnotationAppearance::GetGroupColorSpace() {
  if (GetGroupColorSpaceOverride()) return GetGroupColorSpaceOverride();
  const GADict group = GetGroup();
  const GAObject entry = group.IsValid() ? group.Get("CS"_name) : GANull();
  if (entry.IsNull()) return {};
  const GSharedObject<GOColorSpaceResource> space = GOObjectFactory::GetInstance()->CreateColorSpace(entry);
  return space && space->IsNonPattern() ? space : nullptr;
}

void GOAnnotationAppearance::SetGroupColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  const GADict group = ChangeGroup();
  if (space) {
    GAObject object = space->GetObject();
    object.CopyIntoDoc(group.GetDoc());
    group.Put("CS"_name, object);
  } else {
    group.Remove("CS"_name);
  }
  SetGroupColorSpaceOverride({});
}

bool GOAnnotationAppearance::GetGroupFlag(const GInternedName& key) const {
  const GADict group = GetGroup();
  bool value = false;
  return group.IsValid() && GADictGetBool(group, key, value) && value;
}

void GOAnnotationAppearance::SetKnockout(bool knockout) { GADictSetBool(ChangeGroup(), "K"_name, knockout); }
void GOAnnotationAppearance::SetIsolated(bool isolated) { GADictSetBool(ChangeGroup(), "I"_name, isolated); }

void GOAnnotationAppearance::ChangeEntries(const std::function<void(const GADict&)>& change) {
  const GAStream old = stream_, copy = GAStream::FromObject(GOCloneStrategyShallow(old.GetDoc()).CopyObject(old));
  change(copy.GetDict());
  stream_ = GOShareXObjectCopy(old, copy.GetDict(), nullptr, [&copy] { return copy; });
  GOMoveXObjectTags(old, stream_);
  // Taken only now that stream_ is the new one: a manager made by this call starts from it, and
  // one that was there before must be moved, or it would go on with the old stream's resources.
  GOResourceManager& resources = *GetResourceManager();
  resources.MoveToContainer(stream_.GetDict());
  resources.ShareContainer(stream_);
}

GMatrix GOAnnotationAppearance::GetMatrixOnto(const GRect& rect) const {
  const GMatrix matrix = GetMatrix();
  GRect box;
  if (const auto entry = GAFind<GRect>(stream_.GetDict(), "BBox"_name)) box = GRect(*entry).Transform(matrix);
  // A side that is zero or not finite can't be divided by, so its factor is 1; a stream without a
  // box is not scaled either.
  const auto scale = [](double to, double from) { return from > 0 && std::isfinite(from) ? to / from : 1; };
  // With a transformed box from (10, 10) to (60, 35) and a rectangle from (200, 300) to (300,
  // 350), both factors are 2: the corner (60, 35) moves to (50, 25), grows to (100, 50) and lands
  // on (300, 350).
  return matrix.Then(GMatrix::Translation(-box.x0, -box.y0))
      .Then(GMatrix::Scaling(scale(rect.GetWidth(), box.GetWidth()), scale(rect.GetHeight(), box.GetHeight())))
      .Then(GMatrix::Translation(rect.x0, rect.y0));
}

GMatrix GOAnnotationAppearance::GetPlacementMatrix() const {
  const GOAnnotation* annotation = GOContextStack::GetCurrentAnnotation();
  // Without a current annotation there is no rectangle to fit, and the stream's own matrix has to
  // do.
  return annotation ? GetMatrixOnto(annotation->GetRect()) : GetMatrix();
}

bool GOAnnotationAppearance::WriteBack(bool compress) {
  if (!IsModified()) return false;
  const GAStream old = stream_;
  stream_ = WriteNewStream(kGOMayAnnotate, compress);
  GOMoveXObjectTags(old, stream_);
  if (newGroup_.IsValid()) {  // which writing may have changed, too
    ChangeEntries([this](const GADict& entries) { entries.Put("Group"_name, newGroup_); });
    newGroup_ = GADict();
  }
  // Comes last, since ChangeEntries() above may have replaced the stream once more and the date
  // belongs in the one that is kept.
  SetLastModified();
  return true;
}

// It tells how old private data are; validators of PDF/A refuse it without such data.
void GOAnnotationAppearance::SetLastModified() {
  if (!stream_.GetDict().Contains("PieceInfo"_name)) return stream_.GetDict().Remove("LastModified"_name);
  GBuffer now;
  GDateTime::Now().ToPDFString(now);
  stream_.GetDict().Put("LastModified"_name, GAString(stream_.GetDoc(), now));
}

std::unique_ptr<GOContent> GOAppearanceContent::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOAppearanceContent>(*this, strategy);
}

void GOAppearanceContent::Accept(GOVisitor& visitor) {
  Walk(
      visitor, [&] { visitor.BeginContent(*this); }, [&] { visitor.EndContent(*this); });
}
