#include "PDFObjectActions/checks/document/GOVCheckAdditionalActions.h"

#include <unordered_set>
#include <vector>

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/document/GODocument.h"

namespace {

// A null, or a reference to nothing, is what other programs leave where they take actions out.
bool HasActions(const GADict& holder) { return !holder.Get("AA"_name).IsNull(); }

bool HasFieldWithActions(const GADict& catalog) {
  const GAObject form = catalog.Get("AcroForm"_name);
  if (!form.Is(kGADict)) return false;
  std::vector<GAObject> waiting{GADict::FromObject(form).Get("Fields"_name)};
  std::unordered_set<GAObject> seen;
  while (!waiting.empty()) {
    const GAObject fields = waiting.back();
    waiting.pop_back();
    if (!fields.Is(kGAArray) || !seen.insert(fields).second) continue;
    GAArrayIterator each(GAArray::FromObject(fields));
    for (GAObject object; each.Next(object);) {
      if (!object.Is(kGADict)) continue;
      const GADict field = GADict::FromObject(object);
      if (HasActions(field)) return true;
      waiting.push_back(field.Get("Kids"_name));
    }
  }
  return false;
}

}  // namespace

GOVCheckAdditionalActions::GOVCheckAdditionalActions()
    : GOVClass({.id = 4607,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument | GOVKinds::kPage | GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckAdditionalActions::CheckEntry(const GADict& holder, const GText& place) {
  if (HasActions(holder)) Finding().Value("AALocation", place);
}

void GOVCheckAdditionalActions::CheckBeginPage(GOPage& page) { CheckEntry(page.GetGAObject(), kPage); }
void GOVCheckAdditionalActions::CheckAnnotation(GOAnnotation& annotation) {
  CheckEntry(annotation.GetDictionary(), kAnnotation);
}

void GOVCheckAdditionalActions::CheckDocument(GODocument& document) {
  const GADict catalog = document.GetGADocRef().GetRoot();
  std::vector<GText> places;
  if (HasActions(catalog)) places.push_back(kCatalog);
  if (HasFieldWithActions(catalog)) places.push_back(kForm);
  if (!places.empty()) Finding().Value("AALocation", places);
}

const GOVRegistration<GOVCheckAdditionalActions> kRegisterCheckAdditionalActions;
