/*
 * Reports one type of colour and, where the fix is switched on, appends the steps that convert it
 * to CMYK, along with the transparency groups that blend in it if the item covers these.
 */
#include "MutatorLayer/itemcore/GpetColorTypeItem.h"

#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"

void GpetColorTypeItem::CreateChecks(const GmProfile&, GpetList& list) const {
  list.Check<GOVCheckColorType>(GOVSelectColorType::kAnyObject, colors_.type);
  if (colors_.alsoInGroups) list.Check<GOVCheckColorType>(GOVSelectColorType::kTransparencyGroups, colors_.type);
}

void GpetColorConversionItem::CreateFixes(const GmProfile&, GpetList& list) const {
  if (!fix_) return;
  // Must be first: it finds its objects by the group type that the last step changes.
  if (colors_.alsoInGroups) GpetKeepLightBlends(list, colors_.type);
  GpetConvertToCMYK(list, {data_.family});
  if (colors_.alsoInGroups) GpetConvertGroupSpaces(list, colors_.type);
}

GpetProfileItem::Imported GpetColorConversionItem::ImportOldKeys(GmProfile& old) {
  if (!data_.sharesOldKeys) return GpetColorTypeItem::ImportOldKeys(old);
  // An old item that is off leaves the parameters unread.
  if (!IsOldItemOn(old)) return kNothing;
  ImportSharedOldState(old);
  ImportOldParameters(old);
  return kImported;
}

void GpetColorConversionItem::Describe(GpetItemDescription& lines) const {
  GpetColorTypeItem::Describe(lines);
  lines.FixIf(fix_, kGpetConvertToCMYKLine);
}
