/*
 * Writes boxes, annotations and rotation straight into the page's dictionary, and leaves
 * permissions and built objects to GOPage.
 */
#include "PDFObjectLayer/page/GONativePageImp.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GATakeOwnArray.h"

void GONativePageImp::SetBox(GOPage::PageBoxType type, const GRect& box) {
  const GADict& dict = page_.GetGAObject();
  const GAArray array(dict.GetDoc());
  GAWriteRectToArray(box, array);
  dict.Put(GOPage::GetBoxKey(type), array);
}

void GONativePageImp::RemoveBox(GOPage::PageBoxType type) {
  // GetBoxKey answers with the media box's key for unknown types, so without this check such a
  // type would remove the media box.
  if (type < GOPage::kCropBox || type > GOPage::kBleedBox) return;
  if (type == GOPage::kCropBox) {
    if (!page_.HasBox(type)) return;
    // Inherited attributes are brought down to the page first; otherwise a crop box from the tree
    // above would still apply after the removal.
    page_.GetDocument().ExpandInheritedPageAttributes();
  }
  page_.GetGAObject().Remove(GOPage::GetBoxKey(type));
}

void GONativePageImp::AddAnnotation(const GADict& annotation) {
  GATakeOwnArray(page_.GetGAObject(), "Annots"_name).Append(annotation);
}

bool GONativePageImp::RemoveAnnotation(const GADict& annotation) {
  const GADict& dict = page_.GetGAObject();
  if (!dict.Get("Annots"_name).Is(kGAArray)) return false;
  const GAArray annots = GATakeOwnArray(dict, "Annots"_name);
  const std::int32_t before = annots.GetCount();
  annots.Remove(annotation);
  const std::int32_t after = annots.GetCount();
  // An empty array isn't kept, even when it was empty before.
  if (after == 0) dict.Remove("Annots"_name);
  return after < before;
}

void GONativePageImp::SetRotation(std::int32_t degrees) {
  // The remainder keeps its sign in C++, hence the added turn: -90 becomes 270, and 450 becomes
  // 90.
  const std::int32_t reduced = (degrees % 360 + 360) % 360;
  const GADict& dict = page_.GetGAObject();
  if (reduced != page_.GetRotation()) dict.Put("Rotate"_name, GANumber(dict.GetDoc(), reduced));
}
