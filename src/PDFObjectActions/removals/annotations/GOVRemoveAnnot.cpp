#include "PDFObjectActions/removals/annotations/GOVRemoveAnnot.h"

#include <utility>

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVRemoveAnnot::GOVRemoveAnnot()
    : GOVClass({.id = 2065,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .permissions = kGOMayAnnotate}) {}

GOVEdit::Result GOVRemoveAnnot::RemoveAnnotation(GOAnnotation& annotation) {
  AssignRemovedNumber();
  const GSharedObject<GOAnnotation> held(&annotation);
  GOPage* page = annotation.GetPage();
  if (!page) return kUnchanged;
  GetWindows(*page);  // while the annotation is there, which may be all that names its window
  if (!page->RemoveAnnotation(annotation)) return kUnchanged;
  RemoveWindows(*page, annotation);
  return Changed();
}

// A window and its annotation name each other, so the one that stayed would keep the other in the file.
void GOVRemoveAnnot::RemoveWindows(GOPage& page, const GOAnnotation& annotation) {
  const GADict& dict = annotation.GetDictionary();
  if (annotation.GetKind() == GOAnnotation::kPopup) {
    const GAObject parent = dict.Get("Parent"_name);
    if (parent.Is(kGADict) && GADict::FromObject(parent).Get("Popup"_name) == dict)
      GADict::FromObject(parent).Remove("Popup"_name);
  } else if (annotation.IsMarkup()) {
    const auto [first, last] = GetWindows(page).equal_range(dict);
    for (auto window = first; window != last; ++window) page.RemoveAnnotation(*window->second);
  }
}

const GOVRemoveAnnot::Windows& GOVRemoveAnnot::GetWindows(GOPage& page) {
  if (std::exchange(windows_->known, true)) return windows_->windows;
  std::unordered_map<GAObject, GSharedObject<GOAnnotation>> popups;
  for (const GSharedObject<GOAnnotation>& one : page.GetAnnotations()) {
    if (one->GetKind() != GOAnnotation::kPopup) continue;
    popups.emplace(one->GetDictionary(), one);
    windows_->windows.emplace(one->GetDictionary().Get("Parent"_name), one);
  }
  for (const GSharedObject<GOAnnotation>& one : page.GetAnnotations()) {
    const auto popup = popups.empty() ? popups.end() : popups.find(one->GetDictionary().Get("Popup"_name));
    if (popup != popups.end()) windows_->windows.emplace(one->GetDictionary(), popup->second);
  }
  return windows_->windows;
}

const GOVRegistration<GOVRemoveAnnot> kRegisterRemoveAnnot;
