#include "PDFObjectActions/support/spots/GOVInksOfPages.h"

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

class GOVInksOfPages::Collector final : public GAVisitor {
 public:
  explicit Collector(GOVInksOfPages& inks) : inks_(inks) {}

  void VisitArray(const GAArray& array) override {
    constexpr std::int32_t kEntries = 4;
    if (array.GetCount() != kEntries || !GAIsName(array.GetAt(0), "Separation"_name)) return;
    const GAObject name = array.GetAt(1);
    if (name.Is(kGAName)) {
      inks_.spaces_[GOVSpotNameText(GAName::FromObject(name).GetName().GetText())].push_back(array);
    }
  }

 private:
  GOVInksOfPages& inks_;
};

GOVInksOfPages::GOVInksOfPages(const GADoc& doc) {
  Collector collector(*this);
  GADeepProcessingStrategy strategy;
  doc.GetRoot().Get("Pages"_name).Traverse(collector, strategy);
}

GSharedObject<GOSeparationSpace> GOVInksOfPages::Find(const GBuffer& name,
                                                      const std::function<bool(const GOSeparationSpace&)>& test) const {
  GSharedObject<GOSeparationSpace> found;
  const auto named = spaces_.find(GOVSpotNameText(name));
  if (named == spaces_.end()) return found;
  for (const GAArray& array : named->second) {
    GTry([&] {
      const auto space = GOSpaceAs<GOSeparationSpace>(GOObjectFactory::GetInstance()->CreateColorSpace(array));
      const bool hasLook = space && space->GetAlternateSpace() && space->GetTintTransform();
      if (hasLook && test(*space)) found = space;
    });
    if (found) break;
  }
  return found;
}

GOColorSpaceRef GOVFindOrMakeProcessInk(const GADoc& doc, std::int32_t plate) {
  const GOColorSpaceRef known = GOVInksOfPages(doc).Find(GOProcessColorantName(plate));
  return known ? known : GOCreateProcessSeparationSpace(doc, plate, {});
}
