#pragma once

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectActions/checks/overprint/GOVCheckOverprint.h"
#include "PDFObjectLayer/page/GOPage.h"

// Selections that several items make. Each puts one on the stack; GpetList::And joins it with the one before.

void GpetSelectImages(GpetList& list);
void GpetSelectTextAndLineArt(GpetList& list);
void GpetSelectPartlyInside(GpetList& list, GOPage::PageBoxType box, bool withAnnotations, bool withClips);
// Widens the selection by what paints with patterns and Type 3 glyphs that hold some of it.
void GpetAddParentsToSelection(GpetList& list);
// Fixes what is selected, also in patterns and Type 3 glyphs: what paints with these takes the changed ones, and is
// itself changed only when it is selected. For a visitor that does not expand into others.
void GpetAddUsers(GpetList& list);
template <class Visitor, class... Arguments>
Visitor& GpetFixInside(GpetList& list, Arguments&&... arguments) {
  GpetAddUsers(list);
  Visitor& fix = list.Fix<Visitor>(std::forward<Arguments>(arguments)...);
  fix.SetSelectedBelow();
  list.Pop();
  return fix;
}
// Takes PostScript out of all contents.
void GpetRemovePostScript(GpetList& list);
// Whatever has an ICC-based fill, stroke or image. One GOVSelectByColorSpace for all three wants both the fill and the
// stroke of a path to be so.
void GpetSelectICCBased(GpetList& list);

// What is painted, by that side, in nearly black or nearly white, whatever the colour space. A spot colour counts as
// black when it is named so, and as white when its tint is low.
enum class GpetTone { kBlack, kWhite };
void GpetSelectTone(GpetList& list, GpetTone tone, GOVSide side);
// Its findings are told within that message. `objects`: GOVElementBits.
void GpetCheckOverprint(GpetList& list, GOVCheckOverprint::Mode mode, GOVSide side, std::int32_t objects,
                        std::int32_t context);
