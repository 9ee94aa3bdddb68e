/*
 * Removes the chosen kinds of side data at the level where they live: entries of the catalog in
 * ChangeDocument, annotations, thumbnails, beads and private data in ChangeBeginPage, marked
 * content in ChangeContentElement and ChangeMark. Removes guards the steps, and Report turns the
 * collected words into one finding and the result. Page visits note in tookFields_ that form
 * fields went, and ChangeEndVisitDocument then clears a form left empty.
 */
#include "PDFObjectActions/fixes/document/GOVChangeRemoveMetaInfo.h"

#include <utility>

#include "PDFObjectActions/removals/annotations/GOVTakeOffPage.h"
#include "PDFObjectActions/selectors/metadata/GOVSelectMetaData.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/document/GODocument.h"

namespace {
namespace MetaInfo {

// Some of these texts share their names with enumerators of the class, so the namespace is needed:
// inside a method kThreads is the bit and MetaInfo::kThreads the text.
const GText kName{471420, "Remove metadata"};
const GText kDescription{471421, "Remove metadata"};
const GText kFinding{4308210, "Removed %[]MetaInfoType%"};
const GText kAnnotations{4308211, "annotations"};
const GText kThumbnails{4308212, "thumbnails"};
const GText kThreads{4308214, "article threads"};
const GText kPageLabels{4308215, "page labels"};
const GText kCaptureInfo{4308216, "capture info"};
const GText kBookmarks{4308217, "bookmarks"};
const GText kStructure{4308218, "structure info"};
const GText kJobTicket{4308219, "job ticket"};
const GText kDestinations{4308220, "named destinations"};
const GText kReadout{308123, "Removed meta info"};

// Anything but a dictionary gives false, so ChangeDocument can pass Names without checking it.
bool RemoveEntry(const GAObject& holder, const GInternedName& key) {
  if (!holder.Is(kGADict) || !GADict::FromObject(holder).Contains(key)) return false;
  GADict::FromObject(holder).Remove(key);
  return true;
}

}  // namespace MetaInfo
}  // namespace

GOVChangeRemoveMetaInfo::GOVChangeRemoveMetaInfo(std::uint32_t kinds)
    : GOVClass({.id = 2050,
                .name = MetaInfo::kName,
                .description = MetaInfo::kDescription,
                .finding = MetaInfo::kFinding,
                .certify = GOVCertify::kMetadata | GOVCertify::kNonRenderingContent,
                .kinds = (GOVKinds::kDocument | GOVKinds::kPage | GOVKinds::kAllContents | GOVKinds::kContentObjects) -
                         GOVKinds::kSubPath}),
      kinds_(kinds) {
  Ready();
}

void GOVChangeRemoveMetaInfo::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).ClearLastAdded().AddClone(*this);
}

// Asks only for the rights that the chosen kinds need: kThumbnails with kThreads gives
// kGOMayAssemble | kGOMayModify, and no kinds give 0.
std::uint32_t GOVChangeRemoveMetaInfo::GetActionFlags() const {
  constexpr std::uint32_t kNeedsModify =
      kThreads | kPageLabels | kCaptureInfo | kStructure | kJobTicket | kDestinations;
  std::uint32_t needed = 0;
  if ((kinds_ & (kThumbnails | kBookmarks)) != 0) needed |= kGOMayAssemble;
  if ((kinds_ & kAnnotations) != 0) needed |= kGOMayAnnotate;
  if ((kinds_ & kNeedsModify) != 0) needed |= kGOMayModify;
  return needed;
}

// An empty list leaves no finding; otherwise the words fill %[]MetaInfoType% in kFinding.
GOVChange::Result GOVChangeRemoveMetaInfo::Report(const std::vector<GText>& removed) {
  if (removed.empty()) return kUnchanged;
  Finding().Value("MetaInfoType", removed);
  return kChanged;
}

GOVChange::Result GOVChangeRemoveMetaInfo::ChangeDocument(GODocument& document) {
  const GADict catalog = document.GetGADocRef().GetRoot();
  const GAObject names = catalog.Get("Names"_name);
  std::vector<GText> removed;
  // own are keys of the catalog, named are keys of its Names dictionary. The |= does not stop at
  // the first hit, so all of them go, yet the word is added once: SpiderInfo and URLS together
  // give one "capture info".
  const auto remove = [&](Kind kind, const GText& word, std::initializer_list<GInternedName> own,
                          std::initializer_list<GInternedName> named = {}) {
    if (!Removes(kind)) return;
    bool any = false;
    for (const GInternedName& key : own) any |= MetaInfo::RemoveEntry(catalog, key);
    for (const GInternedName& key : named) any |= MetaInfo::RemoveEntry(names, key);
    if (any) removed.push_back(word);
  };
  remove(kCaptureInfo, MetaInfo::kCaptureInfo, {"SpiderInfo"_name}, {"IDS"_name, "URLS"_name});
  remove(kThreads, MetaInfo::kThreads, {"Threads"_name});
  if (Removes(kBookmarks) && GOVSelectMetaData::Has(document, GOVSelectMetaData::kBookmarks)) {
    document.RemoveOutlines();
    removed.push_back(MetaInfo::kBookmarks);
  }
  remove(kPageLabels, MetaInfo::kPageLabels, {"PageLabels"_name});
  remove(kJobTicket, MetaInfo::kJobTicket, {"JT"_name});
  // Has to come before the next line, which takes out the StructTreeRoot entry tested here.
  if (Removes(kStructure) && catalog.Contains("StructTreeRoot"_name)) GOVRemoveAccessibilityKeys(document);
  remove(kStructure, MetaInfo::kStructure, {"StructTreeRoot"_name, "MarkInfo"_name});
  remove(kDestinations, MetaInfo::kDestinations, {"Dests"_name}, {"Dests"_name});
  return Report(removed);
}

GOVChange::Result GOVChangeRemoveMetaInfo::ChangeBeginPage(GOPage& page) {
  std::vector<GText> removed;
  if (Removes(kAnnotations) && page.GetAnnotationCount() > 0) {
    // Checks all annotations before the first is taken, so that a check that throws leaves the
    // page as it was.
    for (const GSharedObject<GOAnnotation>& annotation : page.GetAnnotations()) GOVCheckMayTakeOff(page, *annotation);
    // Collects the dictionaries first and removes them in one call, so the list is not altered
    // while the loop runs over it.
    std::unordered_set<GAObject> all;
    for (const GSharedObject<GOAnnotation>& annotation : page.GetAnnotations()) {
      all.insert(annotation->GetDictionary());
      structure_->Forget(annotation->GetDictionary());
    }
    if (GOVRemoveFromPage(page, all)) *tookFields_ = true;
    removed.push_back(MetaInfo::kAnnotations);
  }
  if (Removes(kThumbnails) && MetaInfo::RemoveEntry(page.GetGAObject(), "Thumb"_name))
    removed.push_back(MetaInfo::kThumbnails);
  if (Removes(kThreads) && MetaInfo::RemoveEntry(page.GetGAObject(), "B"_name))  // its beads lead to the threads
    removed.push_back(MetaInfo::kThreads);
  if (Removes(kStructure)) {
    GTable<GBuffer> keys;
    page.GetPieceInfoKeys(keys);
    if (!keys.IsEmpty() && page.RemovePieceInfo()) removed.push_back(MetaInfo::kStructure);
  }
  return Report(removed);
}

GOVChange::Result GOVChangeRemoveMetaInfo::ChangeEndVisitDocument(GODocument& document) {
  // The exchange clears the flag for the next document. The form is looked at only if fields were
  // taken, and only once the visit is over.
  return std::exchange(*tookFields_, false) && GOVRemoveEmptyForm(document.GetGADocRef()) ? kChanged : kUnchanged;
}

GOVChange::Result GOVChangeRemoveMetaInfo::ChangeContentElement(GOContentObject& object) {
  const GSharedObject<GOMarkedContentState> state = object.GetMarkedContentState();
  if (!Removes(kStructure) || state->GetSequence().IsEmpty()) return kUnchanged;
  const GSharedObject<GOMarkedContentState>& rest = marks_->TakeOut(state);
  // Getting the same state back means that there was nothing to take out, so the object stays as
  // it is and no finding is made.
  if (rest == state) return kUnchanged;
  object.SetMarkedContentState(rest);
  return Report({MetaInfo::kStructure});
}

GOVChange::Result GOVChangeRemoveMetaInfo::ChangeMark(GOMark& mark) {
  if (!Removes(kStructure)) return kUnchanged;
  // A mark that is not itself to be removed can still stand inside marked content, so it is
  // treated like other objects.
  if (!GOVOtherMarks::IsOne(mark.GetOperands())) return ChangeContentElement(mark);
  SetRemovedContentMode(true);
  AssignRemovedNumber();
  Report({MetaInfo::kStructure});
  SetRemovedContentMode(false);
  // Comes last, as the mark must not be used once it is deleted; the finding above is written
  // while it still stands.
  mark.GetParent()->DeleteObject(mark);
  return kChanged;
}

bool GOVChangeRemoveMetaInfo::InterpretRecord(GrReportDataV1& data) {
  std::int32_t count = 0;
  // Adds up the counts of the entries for a single message: entries of 2 and 3 give 5.
  GOVForEachOldEntry(data, GetVisitorID(), [&](const GOVOldEntry& entry) { count += entry.GetCount(); });
  GODBInterpreter::Current()->PutMessage(GODBKind::kFixed, MetaInfo::kReadout.ToString(), count,
                                         GODBCountMode::kAddCount);
  return true;
}

const GOVRegistration<GOVChangeRemoveMetaInfo> kRegisterChangeRemoveMetaInfo;
