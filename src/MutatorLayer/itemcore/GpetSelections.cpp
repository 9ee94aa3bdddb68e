#include "MutatorLayer/itemcore/GpetSelections.h"

#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"
#include "PDFObjectActions/selectors/structure/GOVSelectParents.h"

void GpetSelectImages(GpetList& list) { list.Select<GOVSelectType>(GOVKinds::kImageInterface); }

void GpetSelectTextAndLineArt(GpetList& list) {
  list.Select<GOVSelectType>(GOVKinds::kText);
  list.Or<GOVSelectType>(GOVSelectType::kLineArt);
}

void GpetSelectVectors(GpetList& list) { list.Select<GOVSelectType>(GOVSelectType::kLineArt | GOVKinds::kText); }

void GpetSelectPartlyInside(GpetList& list, GOPage::PageBoxType box, bool withAnnotations, bool withClips) {
  list.Select<GOVSelectInRegion>(box, /*inside=*/true, /*lenient=*/true, withAnnotations, withClips);
}

void GpetAddParentsToSelection(GpetList& list) { list.Or<GOVSelectParentContentObject>(); }
