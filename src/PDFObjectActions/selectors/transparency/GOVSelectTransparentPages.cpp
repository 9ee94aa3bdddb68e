/*
 * Judges a page by walking its content with a collector, which borrows the tests of
 * GOVSelectTransparency and gives up its object types at the first hit.
 */
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparentPages.h"

#include "PDFObjectActions/selectors/transparency/GOVSelectTransparency.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

class GOVHasPageTransparency final : public GOVCollector {
 public:
  // Of groups those count that blend in a space of their own, or with `allGroups` in that of the page.
  GOVHasPageTransparency(bool isolatedGroups, bool allGroups)
      : GOVCollector(GOVKinds::kAllContents), isolatedGroups_(isolatedGroups), allGroups_(allGroups) {}
  bool HasFound() const { return found_; }
  // Text that arrives here is tested as a plain element, so its knockout is not asked for. Once
  // something is found, the tests are skipped and the answer stays.
  void VisitElement(GOElement& element) override { Note(found_ || tests_.SelectElement(element)); }
  void BeginForm(GOForm& form) override {
    VisitElement(form);
    Note(found_ || (form.HasTransparencyGroup() && (allGroups_ || (isolatedGroups_ && form.IsIsolated()))));
  }
  void VisitImage(GOImage& image) override { Note(found_ || tests_.SelectImage(image)); }
  void VisitAnnotation(GOAnnotation& annotation) override { Note(found_ || tests_.SelectAnnotation(annotation)); }

 private:
  void Note(bool found) {
    found_ = found;
    if (found) GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kAllContents);
  }

  // Made without conditions and with every switch on.
  GOVSelectTransparency tests_;
  bool isolatedGroups_, allGroups_;
  bool found_ = false;
};

}  // namespace

bool GOVSelectTransparentPages::Judge(GOPage& page) {
  // On a page that has no group itself, only isolated groups count; without includesGroups_,
  // neither flag is set.
  GOVHasPageTransparency probe(includesGroups_, includesGroups_ && page.HasTransparencyGroup());
  page.ProcessContent(probe);
  return probe.HasFound();
}

const GOVRegistration<GOVSelectTransparentPages> kRegisterSelectTransparentPages;
