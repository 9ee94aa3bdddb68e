#include "PDFObjectActions/selectors/transparency/GOVSelectTransparentPages.h"

#include "PDFObjectActions/selectors/transparency/GOVSelectTransparency.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

class GOVHasPageTransparency final : public GOVCollector {
 public:
  GOVHasPageTransparency() : GOVCollector(GOVKinds::kAllContents) {}
  bool HasFound() const { return found_; }
  void VisitElement(GOElement& element) override { Note(found_ || tests_.SelectElement(element)); }
  void VisitImage(GOImage& image) override { Note(found_ || tests_.SelectImage(image)); }
  void VisitAnnotation(GOAnnotation& annotation) override { Note(found_ || tests_.SelectAnnotation(annotation)); }

 private:
  void Note(bool found) {
    found_ = found;
    if (found) GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kAllContents);
  }

  GOVSelectTransparency tests_;
  bool found_ = false;
};

}  // namespace

bool GOVSelectTransparentPages::Judge(GOPage& page) {
  GOVHasPageTransparency probe;
  page.ProcessContent(probe);
  return probe.HasFound();
}

const GOVRegistration<GOVSelectTransparentPages> kRegisterSelectTransparentPages;
