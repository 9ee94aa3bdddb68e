/*
 * Selects a form or an image when it has a dictionary as its OPI entry, or when one of the forms
 * around it on the context stack has one, so an entry on an outer form also covers what is nested
 * deeper.
 */
#include "PDFObjectActions/selectors/images/GOVSelectObjectsWithOPI.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOXObjectResource.h"
#include "PDFObjectLayer/images/GOImage.h"

namespace {

bool HasOwnOPIEntry(const GOXObject* object) { return object->GetOPI().Is(kGADict); }

bool IsUnderOPIEntry(const GOXObject& object) {
  return HasOwnOPIEntry(&object) || std::ranges::any_of(GOContextStack::GetForms(), HasOwnOPIEntry);
}

}  // namespace

bool GOVSelectObjectsWithOPI::SelectBeginForm(GOForm& form) { return IsUnderOPIEntry(form); }
bool GOVSelectObjectsWithOPI::SelectImage(GOImage& image) { return IsUnderOPIEntry(image); }

const GOVRegistration<GOVSelectObjectsWithOPI> kRegisterSelectObjectsWithOPI;
