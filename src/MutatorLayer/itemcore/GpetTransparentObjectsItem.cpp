#include "MutatorLayer/itemcore/GpetTransparentObjectsItem.h"

#include "MutatorLayer/items/GpetRepairTexts.h"
#include "PDFObjectActions/checks/GOVCheckLogSelection.h"
#include "PDFObjectActions/fixes/transparency/GOVChangeRemoveTrans.h"
#include "PDFObjectActions/selectors/structure/GOVSelectContentsFromForm.h"
#include "PDFObjectActions/selectors/structure/GOVSelectFormFromContents.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparency.h"

GpetTransparentObjectsItem::GpetTransparentObjectsItem(std::int32_t id, GpetIdentity card, const Facts& facts)
    : GpetProfileItem(id, std::move(card)),
      facts_(facts),
      remove_(this, facts.removeTag, "Fix", false, facts.oldRemove),
      changeOverprint_(this, facts.overprintTag, facts.overprintName, false, facts.oldOverprint) {}

void GpetTransparentObjectsItem::SelectObjects(GpetList& list) const {
  list.Select<GOVSelectTransparency>();
  list.Select<GOVSelectContentsFromForm>(GOVSelectContentsFromForm::kSelectContents);
  SelectProperty(list);
  list.And();
}

void GpetTransparentObjectsItem::CreateChecks(const GmProfile&, GpetList& list) const {
  list.InContext(facts_.found, [&] {
    SelectObjects(list);
    list.Check<GOVCheckLogSelection>(std::int32_t{facts_.found});
  });
}

void GpetTransparentObjectsItem::CreateFixes(const GmProfile& profile, GpetList& list) const {
  if (!remove_ && !changeOverprint_) return;
  if (GpetIsSwitchOn(profile, kGpetTransparency, kGpetTransparencyFix)) return;
  SelectObjects(list);
  list.Dup();
  list.Or<GOVSelectFormFromContents>();  // a form may make them transparent
  if (remove_) list.Fix<GOVChangeRemoveTrans>();
  if (changeOverprint_) list.Fix<GOVChangeOverprint>(facts_.overprint, facts_.overprint);
}

void GpetTransparentObjectsItem::Describe(GpetItemDescription& lines) const {
  lines.Check(facts_.problem);
  lines.FixIf(remove_, GpetRepairText::kRemoveTransparency);
  lines.FixIf(changeOverprint_, facts_.overprintRepair);
}
