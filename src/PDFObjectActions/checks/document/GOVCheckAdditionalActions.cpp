/*
 * Looks for action entries in four places and names the place in the finding. CheckBeginPage and
 * CheckAnnotation each look at one dictionary, while CheckDocument looks at the catalog and walks
 * the form's field tree. withFieldActions_ widens the test for widgets and form fields from AA to
 * A; pages, the catalog and other annotations are tested for AA alone.
 */
#include "PDFObjectActions/checks/document/GOVCheckAdditionalActions.h"

#include <unordered_set>
#include <vector>

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/document/GODocument.h"

namespace {

// A null, or a reference to nothing, is what other programs leave where they take actions out.
bool HasActions(const GADict& holder, bool withAny = false) {
  return !holder.Get("AA"_name).IsNull() || (withAny && !holder.Get("A"_name).IsNull());
}

bool HasFieldWithActions(const GADict& catalog, bool withAny) {
  const GAObject form = catalog.Get("AcroForm"_name);
  if (!form.Is(kGADict)) return false;
  std::vector<GAObject> waiting{GADict::FromObject(form).Get("Fields"_name)};
  // Holds the arrays already walked, so a Kids array that leads back to itself cannot keep the
  // loop going.
  std::unordered_set<GAObject> seen;
  while (!waiting.empty()) {
    const GAObject fields = waiting.back();
    waiting.pop_back();
    // Fields without Kids push a value that is no array, which is dropped here.
    if (!fields.Is(kGAArray) || !seen.insert(fields).second) continue;
    GAArrayIterator each(GAArray::FromObject(fields));
    for (GAObject object; each.Next(object);) {
      if (!object.Is(kGADict)) continue;
      const GADict field = GADict::FromObject(object);
      if (HasActions(field, withAny)) return true;
      waiting.push_back(field.Get("Kids"_name));
    }
  }
  return false;
}

}  // namespace

GOVCheckAdditionalActions::GOVCheckAdditionalActions(bool withFieldActions)
    : GOVClass({.id = 4607,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument | GOVKinds::kPage | GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares,
                .version = 2,
                // Fixes that take fields off the pages change the form.
                .needs = GOVFacts::kOthers}),
      withFieldActions_(withFieldActions) {
  Ready();
}

void GOVCheckAdditionalActions::CheckBeginPage(GOPage& page) {
  if (HasActions(page.GetGAObject())) Finding().Value("AALocation", kPage);
}
void GOVCheckAdditionalActions::CheckAnnotation(GOAnnotation& annotation) {
  const bool withAny = withFieldActions_ && annotation.GetKind() == GOAnnotation::kWidget;
  if (HasActions(annotation.GetDictionary(), withAny)) Finding().Value("AALocation", kAnnotation);
}

void GOVCheckAdditionalActions::CheckDocument(GODocument& document) {
  const GADict catalog = document.GetGADocRef().GetRoot();
  // Both places go into one finding. A widget that is also a form field can appear here under the
  // form and again through CheckAnnotation.
  std::vector<GText> places;
  if (HasActions(catalog)) places.push_back(kCatalog);
  if (HasFieldWithActions(catalog, withFieldActions_)) places.push_back(kForm);
  if (!places.empty()) Finding().Value("AALocation", places);
}

const GOVRegistration<GOVCheckAdditionalActions> kRegisterCheckAdditionalActions;
