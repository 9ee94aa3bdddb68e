/*
 * Searches the page tree of a document for a Separation space by ink name. A visitor compares the
 * name in each array it is handed, builds a color space from a match and puts it to the caller's
 * test. The first one to pass is kept, and arrays visited later return at once.
 */
#include "PDFObjectActions/support/spots/GOVFindInk.h"

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

class InkFinder final : public GAVisitor {
 public:
  InkFinder(const GBuffer& name, const std::function<bool(const GOSeparationSpace&)>& test)
      : name_(GOVSpotNameText(name)), test_(test) {}
  const GSharedObject<GOSeparationSpace>& GetFound() const { return found_; }

  void VisitArray(const GAArray& array) override {
    constexpr std::int32_t kEntries = 4;
    if (found_ || array.GetCount() != kEntries || !GAIsName(array.GetAt(0), "Separation"_name)) return;
    const GAObject name = array.GetAt(1);
    // Both names go through the same conversion, so texts are compared, not the bytes of the
    // names.
    if (!name.Is(kGAName) || GOVSpotNameText(GAName::FromObject(name).GetName().GetText()) != name_) return;
    // `found_` is set last, so a definition that fails on the way leaves it null, and a later
    // array of the same name gets its turn.
    GTry([&] {
      const auto space = GOSpaceAs<GOSeparationSpace>(GOObjectFactory::GetInstance()->CreateColorSpace(array));
      const bool hasLook = space && space->GetAlternateSpace() && space->GetTintTransform();
      // The test is asked only about spaces that have an alternate space and a tint transform, so
      // it may use both.
      if (hasLook && test_(*space)) found_ = space;
    });
  }

 private:
  const GString name_;
  // Only a reference, so the finder must not outlive the caller's function.
  const std::function<bool(const GOSeparationSpace&)>& test_;
  GSharedObject<GOSeparationSpace> found_;
};

}  // namespace

GSharedObject<GOSeparationSpace> GOVFindInk(const GADoc& doc, const GBuffer& name,
                                            const std::function<bool(const GOSeparationSpace&)>& test) {
  InkFinder finder(name, test);
  GADeepProcessingStrategy strategy;
  doc.GetRoot().Get("Pages"_name).Traverse(finder, strategy);
  return finder.GetFound();
}
