/*
 * Translates the old keys for annotations and other objects that aren't printed into steps of a
 * GpetList. Each table row ties the key of an item, and for fixes the key of the fix, to a
 * function that appends the steps. Small helpers turn the keys into kinds, a side of a box or a
 * print setting, and checks and fixes share them, so both work on the same annotations. Where two
 * fixes of one item would exclude each other, the milder one looks at the key of the removal and
 * steps back.
 */
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotPrintSetting.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotationType.h"
#include "PDFObjectActions/checks/annotations/GOVCheckExternalLink.h"
#include "PDFObjectActions/checks/document/GOVCheckActions.h"
#include "PDFObjectActions/checks/document/GOVCheckEmbeddedCode.h"
#include "PDFObjectActions/checks/document/GOVCheckNameTree.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetaData.h"
#include "PDFObjectActions/fixes/annotations/GOVChangeAnnotFlags.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveActions.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveJavascript.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveMetaInfo.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveUnusedDests.h"
#include "PDFObjectActions/fixes/document/GOVRemoveMarkedContent.h"
#include "PDFObjectActions/fixes/geometry/GOVMoveObjectsInOutBox.h"
#include "PDFObjectActions/removals/annotations/GOVRemoveAnnot.h"
#include "PDFObjectActions/removals/annotations/GOVRemoveFormFields.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"

// Annotations, and other objects that aren't printed.
namespace {

enum OldAnnotationSection : std::int32_t { kAnnotations = 1025, kOtherObjects = 1026, kPrintableArea = 1028 };

// Zero when none of the three keys is on; the functions below take that as nothing to do and
// append no step. With 28001 and 28003 on, the result is kText | kLink.
std::uint32_t GetTextKinds(const GmtOldKeys& keys) {
  return (keys.On(28001) ? std::uint32_t{GOAnnotation::kText} : 0) |
         (keys.On(28002) ? GpetAnnotationKinds::kComments : 0) |
         (keys.On(28003) ? std::uint32_t{GOAnnotation::kLink} : 0);
}

std::uint32_t GetOtherKinds(const GmtOldKeys& keys) {
  using A = GOAnnotation;
  // Each key adds its bits on its own, so with 28009 and 34010 on the result is kTrapNet |
  // kWatermark. A new kind needs no more than a row here, and check and removal both follow.
  const std::pair<std::int32_t, std::uint32_t> kinds[] = {{28008, GpetAnnotationKinds::kMultimedia},
                                                          {28009, A::kTrapNet},
                                                          {28010, A::kPrinterMark},
                                                          {28011, A::kFileAttachment},
                                                          {34010, A::kWatermark},
                                                          {34011, A::kScreen},
                                                          {28012, A::kCustom}};
  std::uint32_t wanted = 0;
  for (const auto& [key, bits] : kinds) wanted |= keys.On(key) ? bits : 0;
  return wanted;
}

// Only 0 means inside; any other value means outside.
bool AreInside(const GmtOldKeys& keys) { return keys.Long(28005) == 0; }

void SelectSideOfBox(GmtOldKeys& keys, GpetList& list) {
  list.Select<GOVSelectInRegion>(keys.Box(28006), AreInside(keys), /*lenient=*/true, /*handleAnnotations=*/true);
}

// The row has the scope kOwn, so the selection is made here: one side of the box if 28004 is on,
// or else everything. The kinds are left to the check itself.
void CheckTextKinds(GmtOldKeys& keys, GpetList& list) {
  if (!GetTextKinds(keys)) return;
  keys.On(28004) ? SelectSideOfBox(keys, list) : list.All();
  list.Check<GOVCheckAnnotationType>(GetTextKinds(keys));
}

// Unlike CheckTextKinds, this has to select by kind, since the fixes that follow take no kinds and
// act on whatever is selected.
void SelectTextKinds(GmtOldKeys& keys, GpetList& list) {
  list.Select<GOVSelectAnnotation>(GetTextKinds(keys));
  if (!keys.On(28004)) return;
  SelectSideOfBox(keys, list);
  // Joins the two selections above, so it must follow both: an annotation has to be of a wanted
  // kind and on the wanted side of the box. With 28004 off there is just one selection, and
  // nothing to join.
  list.And();
}

void RemoveTextKinds(GmtOldKeys& keys, GpetList& list) {
  if (!GetTextKinds(keys)) return;
  SelectTextKinds(keys, list);
  list.Fix<GOVRemoveAnnot>();
}

void MoveTextKinds(GmtOldKeys& keys, GpetList& list) {
  const bool areRemoved = keys.On(28200);
  // Without the limit to a box there is no side to move away from. With the removal of the same
  // item on, the same annotations would be removed already, as both functions use SelectTextKinds.
  if (!GetTextKinds(keys) || !keys.On(28004) || areRemoved) return;
  SelectTextKinds(keys, list);
  // The direction is the opposite of the side selected: with 28005 at 0, annotations inside the
  // box are moved out of it, and otherwise those outside are moved in.
  list.Fix<GOVMoveObjectsInOutBox>(keys.Box(28006), /*into=*/!AreInside(keys), /*handleAnnotations=*/true);
}

void RemoveOtherKinds(GmtOldKeys& keys, GpetList& list) {
  // Leaves before anything is selected, so that no removal is appended for an empty set of kinds.
  if (!GetOtherKinds(keys)) return;
  list.Select<GOVSelectAnnotation>(GetOtherKinds(keys));
  list.Fix<GOVRemoveAnnot>();
}

// Tells which annotations the item is about: 0 stands for those that print, any other value for
// those that don't.
bool ArePrinted(const GmtOldKeys& keys) { return keys.Long(28014) == 0; }

void RemoveByPrinting(GmtOldKeys& keys, GpetList& list) {
  list.Select<GOVSelectAnnotationByPrint>(ArePrinted(keys));
  // Stands between the selection and the fix, as it narrows what was just selected; InvertPrinting
  // needs the same order.
  GpetLeavePrintedFields(list);
  list.Fix<GOVRemoveAnnot>();
}

void InvertPrinting(GmtOldKeys& keys, GpetList& list) {
  const bool areRemoved = keys.On(28203);
  // RemoveByPrinting selects the same annotations in the same way, so changing their setting would
  // be wasted once they are removed.
  if (areRemoved) return;
  list.Select<GOVSelectAnnotationByPrint>(ArePrinted(keys));
  GpetLeavePrintedFields(list);
  // Sets the opposite of what was selected: with 28014 at 0, printing annotations are selected and
  // the new setting is false.
  list.Fix<GOVChangeAnnotPrintSetting>(!ArePrinted(keys));
}

using enum GmtOldRow::Shape;
using enum GpetScope;
using Kinds = GOVSelectMetaData;
using Removed = GOVChangeRemoveMetaInfo;

// The items 28000 and 28013 have two rows each, told apart by the key of the fix. Rows with kOwn
// leave the selection to their function, those with kAll hand it none to make.
constexpr GmtOldRow kAnnotationFixRows[] = {
    {kFix, kAnnotations, 28000, 28200, kOwn, RemoveTextKinds},
    {kFix, kAnnotations, 28000, 28201, kOwn, MoveTextKinds},
    {kFix, kAnnotations, 28007, 28202, kOwn, RemoveOtherKinds},
    {kFix, kAnnotations, 28013, 28203, kOwn, RemoveByPrinting},
    {kFix, kAnnotations, 28013, 28204, kOwn, InvertPrinting},
    {kFix, kAnnotations, 28015, 28205, kOwn, [](GmtOldKeys&, GpetList& list) { GpetRemoveExternalLinks(list); }},
    {kFix, kOtherObjects, 29000, 29200, kAll, GmtFix<GOVRemoveFormFields>},
    {kFix, kPrintableArea, 31018, 31211, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       // The choice is stored right after the key of the fix, 31211: 0 removes the annotations,
       // any other value doesn't.
       GpetFixAnnotationsInPrintableArea(list, /*remove=*/keys.Long(31212) == 0);
     }},
};

constexpr GmtOldRow kOtherObjectFixRows[] = {
    {kFix, kOtherObjects, 29001, 29201, kAll, GmtFix<Removed, Removed::kThumbnails>},
    {kFix, kOtherObjects, 29002, 29202, kAll, GmtFix<Removed, Removed::kBookmarks>},
    {kFix, kOtherObjects, 29003, 29203, kAll, GmtFix<Removed, Removed::kThreads>},
    {kFix, kOtherObjects, 29004, 29204, kAll, GmtFix<GOVChangeRemoveUnusedDests>},
    {kFix, kOtherObjects, 29005, 29205, kAll, GmtFix<GOVRemoveMarkedContent>},
    {kFix, kOtherObjects, 31012, 31207, kAll, GmtFix<GOVChangeRemoveJavascript>},
    {kFix, kOtherObjects, 31017, 31210, kAll,
     [](GmtOldKeys&, GpetList& list) { list.Fix<GOVChangeRemoveActions>(GOVChangeRemoveActions::GetAllTypes()); }},
};

// Checks have no key of a fix, hence kNoOldKey throughout. The keys of the items are the same as
// in the two tables of fixes, so an item can be checked, fixed or both.
constexpr GmtOldRow kAnnotationCheckRows[] = {
    {kCheck, kAnnotations, 28000, kNoOldKey, kOwn, CheckTextKinds},
    {kCheck, kAnnotations, 28007, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       // With no kind wanted the item is on but yields no check.
       if (GetOtherKinds(keys)) list.Check<GOVCheckAnnotationType>(GetOtherKinds(keys));
     }},
    {kCheck, kAnnotations, 28013, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       list.Select<GOVSelectAnnotationByPrint>(ArePrinted(keys));
       list.Check<GOVCheckAnnotPrintSetting>(ArePrinted(keys));
     }},
    {kCheck, kAnnotations, 28015, kNoOldKey, kAll, GmtCheck<GOVCheckExternalLink>},
    {kCheck, kOtherObjects, 29000, kNoOldKey, kAll, GmtCheck<GOVCheckMetaData, Kinds::kFormFields>},
    {kCheck, kOtherObjects, 29001, kNoOldKey, kAll, GmtCheck<GOVCheckMetaData, Kinds::kThumbnails>},
    {kCheck, kOtherObjects, 29002, kNoOldKey, kAll, GmtCheck<GOVCheckMetaData, Kinds::kBookmarks>},
    {kCheck, kOtherObjects, 29003, kNoOldKey, kAll, GmtCheck<GOVCheckMetaData, Kinds::kArticleThreads>},
    {kCheck, kOtherObjects, 29004, kNoOldKey, kAll, GmtCheck<GOVCheckUnusedDests>},
    {kCheck, kOtherObjects, 29005, kNoOldKey, kAll, GmtCheck<GOVCheckMetaData, Kinds::kMarkedContent>},
    {kCheck, kOtherObjects, 31012, kNoOldKey, kAll, GmtCheck<GOVCheckJavascript>},
    {kCheck, kOtherObjects, 31017, kNoOldKey, kAll, GmtCheck<GOVCheckActions>},
};

}  // namespace

// With constinit the tables are ready before any dynamic initialization runs, so code in other
// files may use them even while static objects are being set up.
constinit const GmtOldRows kGmtAnnotationFixes = kAnnotationFixRows;
constinit const GmtOldRows kGmtOtherObjectFixes = kOtherObjectFixRows;
constinit const GmtOldRows kGmtAnnotationChecks = kAnnotationCheckRows;
