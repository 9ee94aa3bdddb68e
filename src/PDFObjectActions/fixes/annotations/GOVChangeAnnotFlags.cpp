/*
 * Sets or clears bits in the flags of annotations, for one class with bits of the caller's choice
 * and for another with the print bit alone. Both go through ChangeFlags, whose answer decides
 * whether a change is reported.
 */
#include "PDFObjectActions/fixes/annotations/GOVChangeAnnotFlags.h"

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/document/GODocument.h"

namespace {

bool ChangeFlags(GOAnnotation& annotation, std::int32_t flags, bool set) {
  // Other bits stay as they are: setting 4 in 1 gives 5, and clearing 4 in 5 gives 1.
  const std::int32_t old = annotation.GetFlags(), changed = set ? old | flags : old & ~flags;
  // An annotation that already has the wanted flags isn't written, and counts as unchanged.
  if (changed == old) return false;
  annotation.SetFlags(changed);
  return true;
}

}  // namespace

GOVChangeAnnotFlags::GOVChangeAnnotFlags(std::int32_t flags, bool set)
    : GOVClass({.id = 2064,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .permissions = kGOMayAnnotate}),
      flags_(flags),
      set_(set) {
  Ready();
}

GOVChange::Result GOVChangeAnnotFlags::ChangeAnnotation(GOAnnotation& annotation) {
  return Changed(ChangeFlags(annotation, flags_, set_));
}

GOVChangeAnnotPrintSetting::GOVChangeAnnotPrintSetting(bool print)
    : GOVClass({.id = 3181,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .permissions = kGOMayAnnotate}),
      print_(print) {
  Ready();
}

GOVChange::Result GOVChangeAnnotPrintSetting::ChangeAnnotation(GOAnnotation& annotation) {
  // The hidden bit is left alone, so a hidden annotation stays hidden even when it is set to
  // print.
  return Changed(ChangeFlags(annotation, GOAnnotation::kPrint, print_));
}

bool GOVChangeAnnotPrintSetting::InterpretRecord(GrReportDataV1& data) {
  GOVOldEntry entry(data);
  // Old records hold the setting as a truth value, from which the text is chosen.
  entry.AsFixed().PutAtObject((entry.GetBool(kOldPrintTag) ? kOldPrinting : kOldNonPrinting).ToString());
  return true;
}

const GOVRegistration<GOVChangeAnnotFlags> kRegisterChangeAnnotFlags;
const GOVRegistration<GOVChangeAnnotPrintSetting> kRegisterChangeAnnotPrintSetting;
