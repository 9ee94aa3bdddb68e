#include "PDFObjectActions/checks/annotations/GOVCheckAppearances.h"

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

bool IsButton(const GADict& annotation) {
  if (GOAnnotation::GetKind(annotation) != GOAnnotation::kWidget) return false;
  constexpr std::int32_t kMaxDepth = 50;
  GAObject field = annotation;
  for (std::int32_t depth = 0; depth < kMaxDepth && field.Is(kGADict); ++depth) {
    const GADict dict = GADict::FromObject(field);
    if (const GAObject type = dict.Get("FT"_name); !type.IsNull()) return GAIsName(type, "Btn"_name);
    field = dict.Get("Parent"_name);
  }
  return false;
}

}  // namespace

GOVCheckAppearances::GOVCheckAppearances()
    : GOVClass({.id = 4608,
                .name = kName,
                .certify = GOVCertify::kMetadata | GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckAppearances::CheckDocument(GODocument& document) {
  const GAObject form = document.GetGADocRef().GetRoot().Get("AcroForm"_name);
  bool needed = false;
  if (form.Is(kGADict) && GADictGetBool(GADict::FromObject(form), "NeedAppearances"_name, needed) && needed)
    Finding(kNeedAppearances);
}

void GOVCheckAppearances::CheckAnnotation(GOAnnotation& annotation) {
  const GAObject entry = annotation.GetDictionary().Get("AP"_name);
  if (!entry.Is(kGADict)) return;
  const GADict appearance = GADict::FromObject(entry);
  // A button looks different in each of its states.
  const std::uint32_t wanted = IsButton(annotation.GetDictionary()) ? kGADict : kGAStream;
  if (!appearance.Get("N"_name).Is(wanted) || appearance.GetCount() > 1) Finding(kBadAppearance);
}

const GOVRegistration<GOVCheckAppearances> kRegisterCheckAppearances;
