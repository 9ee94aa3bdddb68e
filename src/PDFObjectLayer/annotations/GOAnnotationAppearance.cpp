#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"

#include <cmath>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOXObjectCopies.h"
#include "PDFObjectLayer/elements/GOXObjectTags.h"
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
}

void GOAnnotationAppearance::ChangeEntries(const std::function<void(const GADict&)>& change) {
  const GAStream old = stream_, copy = GAStream::FromObject(GOCloneStrategyShallow(old.GetDoc()).CopyObject(old));
  change(copy.GetDict());
  stream_ = GOShareXObjectCopy(old, copy.GetDict(), nullptr, [&copy] { return copy; });
  GOMoveXObjectTags(old, stream_);
  GOResourceManager& resources = *GetResourceManager();
  resources.MoveToContainer(stream_.GetDict());
  resources.ShareContainer(stream_);
}

GMatrix GOAnnotationAppearance::GetMatrixOnto(const GRect& rect) const {
  const GMatrix matrix = GetMatrix();
  GRect box;
  if (const auto entry = GAFind<GRect>(stream_.GetDict(), "BBox"_name)) box = GRect(*entry).Transform(matrix);
  const auto scale = [](double to, double from) { return from > 0 && std::isfinite(from) ? to / from : 1; };
  return matrix.Then(GMatrix::Translation(-box.x0, -box.y0))
      .Then(GMatrix::Scaling(scale(rect.GetWidth(), box.GetWidth()), scale(rect.GetHeight(), box.GetHeight())))
      .Then(GMatrix::Translation(rect.x0, rect.y0));
}

GMatrix GOAnnotationAppearance::GetPlacementMatrix() const {
  const GOAnnotation* annotation = GOContextStack::GetCurrentAnnotation();
  return annotation ? GetMatrixOnto(annotation->GetRect()) : GetMatrix();
}

bool GOAnnotationAppearance::WriteBack(bool compress) {
  if (!IsModified()) return false;
  const GAStream old = stream_;
  stream_ = WriteNewStream(kGOMayAnnotate, compress);
  GOMoveXObjectTags(old, stream_);
  SetLastModified();
  return true;
}

void GOAnnotationAppearance::SetLastModified() {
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
