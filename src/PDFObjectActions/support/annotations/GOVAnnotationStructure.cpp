/*
 * Removes the references to an annotation from the structure element that its "StructParent"
 * number leads to. The parent tree is looked up at the first call that needs it and kept for later
 * ones, so one object serves one document.
 */
#include "PDFObjectActions/support/annotations/GOVAnnotationStructure.h"

#include "pdf-core/objects/GADoc.h"

namespace {

bool IsReferenceTo(const GAObject& content, const GADict& annotation) {
  return content.Is(kGADict) && GADict::FromObject(content).Get("Obj"_name) == annotation;
}

}  // namespace

void GOVAnnotationStructure::Forget(const GADict& annotation) {
  const GAObject number = annotation.Get("StructParent"_name);
  if (!number.Is(kGANumber)) return;
  if (!elements_) {
    const GADoc doc = annotation.GetDoc();
    const GAObject structure = doc.GetRoot().Get("StructTreeRoot"_name);
    const GAObject tree = structure.Is(kGADict) ? GADict::FromObject(structure).Get("ParentTree"_name) : GAObject();
    // A document without a parent tree gets an empty one, so lookups find nothing and the search
    // for the tree is not repeated.
    elements_ = GMakeShared<GONumberTree>(tree.Is(kGADict) ? GADict::FromObject(tree) : GADict(doc));
  }
  GAObject found;
  elements_->Lookup(GANumber::FromObject(number).GetInteger(), found);
  if (!found.Is(kGADict)) return;
  const GADict element = GADict::FromObject(found);
  const GAObject contents = element.Get("K"_name);
  // "K" may be a single reference instead of an array; then the whole entry goes.
  if (IsReferenceTo(contents, annotation)) element.Remove("K"_name);
  if (!contents.Is(kGAArray)) return;
  const GAArray array = GAArray::FromObject(contents);
  // Backwards, so that removing an item does not shift those still to be checked.
  for (std::int32_t i = array.GetCount(); i-- > 0;) {
    if (IsReferenceTo(array.GetAt(i), annotation)) array.RemoveAt(i);
  }
}
