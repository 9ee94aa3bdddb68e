/*
 * Walks the pages in order and sends a visitor through the raw objects of their resources, then
 * through the appearances of two kinds of annotations. The same visitor and strategy go into each
 * Traverse call, so what they remember carries over from one page to the next.
 */
#include "PDFObjectActions/support/GOPageTreeResources.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GAObjectUtilities.h"

void GOTraversePageTreeResources(GODocument& document, GAVisitor& visitor, GAProcessingStrategy& strategy) {
  const GProgressScope all(1);
  const std::shared_ptr<GOPageTree> tree = GOPageTree::For(document.GetGADocRefConst());
  for (std::int32_t i = 0, count = tree->GetCount(); i < count; ++i) {
    // Each page gets an equal share, 0.25 with four pages. A count of 0 never gets here to be
    // divided by.
    const GProgressScope one(1.0 / count);
    const GADict page = tree->GetPage(i);
    if (!page.IsValid()) return;  // the count was a lie
    if (const GAObject resources = GOPageTree::GetInheritedEntry(page, "Resources"_name, kGADict);
        resources.Is(kGADict)) {
      // The walk starts at the value, so the key has to be announced by hand before it.
      visitor.VisitDictKey("Resources"_name);
      resources.Traverse(visitor, strategy);
    }
    if (const GAObject annotations = page.Get("Annots"_name); annotations.Is(kGAArray))
      GOTraverseMarkAppearances(GAArray::FromObject(annotations), visitor, strategy);
  }
}

void GOTraverseMarkAppearances(const GAArray& annotations, GAVisitor& visitor, GAProcessingStrategy& strategy) {
  for (std::int32_t i = 0; i < annotations.GetCount(); ++i) {
    if (!annotations.GetAt(i).Is(kGADict)) continue;
    const GADict annotation = annotations.GetDictAt(i);
    const GAObject subtype = annotation.Get("Subtype"_name), looks = annotation.Get("AP"_name);
    if ((GAIsName(subtype, "TrapNet"_name) || GAIsName(subtype, "PrinterMark"_name)) && looks.Is(kGADict))
      looks.Traverse(visitor, strategy);
  }
}

bool GOIsDefaultName(const GAObject& object) { return GAIsName(object, "Default"_name); }
