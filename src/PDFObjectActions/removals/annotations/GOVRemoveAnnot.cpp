/*
 * Removes annotations in two stages. During the page visit each one is only noted in a set, and
 * its links to others are cut. When the page ends, the whole set leaves the page at once, and
 * fields among it leave the form. If any fields went, the end of the document tries to remove a
 * form that has become empty. Popups and state notes follow the annotation they belong to, while
 * other replies stay.
 */
#include "PDFObjectActions/removals/annotations/GOVRemoveAnnot.h"

#include <utility>
#include <vector>

#include "PDFObjectActions/removals/annotations/GOVTakeOffPage.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVRemoveAnnot::GOVRemoveAnnot()
    : GOVClass({.id = 2065,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kDocument | GOVKinds::kAnnotation,
                .permissions = kGOMayAnnotate}) {}

// Both members describe a single page. EndPage calls this too, so nothing is left over for the
// next one.
void GOVRemoveAnnot::BeforePage() {
  followers_.Reset();
  taken_.Reset();
}

GOVEdit::Result GOVRemoveAnnot::RemoveAnnotation(GOAnnotation& annotation) {
  GOPage* const page = annotation.GetPage();
  // An annotation that already went along with another is turned away here and gets no second
  // finding.
  if (!page || !Take(*page, annotation)) return kUnchanged;
  AssignRemovedNumber();
  RemoveLinks(*page, GSharedObject<GOAnnotation>(&annotation));
  return Changed();
}

void GOVRemoveAnnot::EndPage(GOPage& page) {
  if (GOVRemoveFromPage(page, *taken_)) *tookFields_ = true;
  BeforePage();
}

void GOVRemoveAnnot::EndVisitDocument(GODocument& document) {
  // The flag is cleared as it is read, so that the next document starts without it. The change is
  // logged only if a form was really removed.
  if (std::exchange(*tookFields_, false) && GOVRemoveEmptyForm(document.GetGADocRef()))
    GOVChangeLogger::GetCurrent().LogChange(*this);
}

// The permission check returns nothing and so can only refuse by throwing. It stands before the
// insert to keep a refused annotation out of the set.
bool GOVRemoveAnnot::Take(GOPage& page, const GOAnnotation& annotation) {
  GOVCheckMayTakeOff(page, annotation);
  return taken_->insert(annotation.GetDictionary()).second;
}

// What names a removed annotation would keep it in the file.
void GOVRemoveAnnot::RemoveLinks(GOPage& page, const GSharedObject<GOAnnotation>& annotation) {
  // Works through a list, since a follower can have followers: a note with a popup, a state note
  // and a reply puts the first two on the list, and the state note may bring its own popup. Take
  // accepts a dictionary once, so links in a circle come to an end.
  for (std::vector<GSharedObject<GOAnnotation>> removed{annotation}; !removed.empty();) {
    // Copied, not referenced, because the entry is popped right away.
    const GSharedObject<GOAnnotation> gone = removed.back();
    removed.pop_back();
    const GADict& dict = gone->GetDictionary();
    structure_->Forget(dict);
    if (gone->GetKind() == GOAnnotation::kPopup) {
      const GAObject parent = dict.Get("Parent"_name);
      // The parent may name a different popup by now, and that entry must stay.
      if (parent.Is(kGADict) && GADict::FromObject(parent).Get("Popup"_name) == dict)
        GADict::FromObject(parent).Remove("Popup"_name);
    }
    if (!gone->IsMarkup()) continue;
    const auto [first, last] = GetFollowers(page).equal_range(dict);
    for (auto follower = first; follower != last; ++follower) {
      const GADict& other = follower->second->GetDictionary();
      if (GOAnnotation::GetKind(other) == GOAnnotation::kPopup || other.Contains("StateModel"_name)) {
        if (Take(page, *follower->second)) removed.push_back(follower->second);
      } else {
        // A reply stays on the page without the entries that tie it to the removed annotation.
        other.Remove("IRT"_name);
        other.Remove("RT"_name);
      }
    }
  }
}

const GOVRemoveAnnot::Followers& GOVRemoveAnnot::GetFollowers(GOPage& page) {
  // Built on first need and kept for the page. Removed annotations are still in the page's list
  // until EndPage, so the map is complete even when removal has begun.
  if (std::exchange(followers_->known, true)) return followers_->followers;
  std::unordered_map<GAObject, GSharedObject<GOAnnotation>> popups;
  for (const GSharedObject<GOAnnotation>& one : page.GetAnnotations()) {
    const GADict& dict = one->GetDictionary();
    const bool isPopup = one->GetKind() == GOAnnotation::kPopup;
    if (isPopup) popups.emplace(dict, one);
    const GAObject owner = dict.Get(isPopup ? "Parent"_name : "IRT"_name);
    if (owner.Is(kGADict)) followers_->followers.emplace(owner, one);
  }
  for (const GSharedObject<GOAnnotation>& one : page.GetAnnotations()) {
    // Finds popups that are named by their owner but don't name it themselves. A popup linked both
    // ways is entered twice, and Take turns the second one down.
    const auto popup = popups.empty() ? popups.end() : popups.find(one->GetDictionary().Get("Popup"_name));
    if (popup != popups.end()) followers_->followers.emplace(one->GetDictionary(), popup->second);
  }
  return followers_->followers;
}

const GOVRegistration<GOVRemoveAnnot> kRegisterRemoveAnnot;
