/*
 * Puts a selector for invisible objects in front of a clone of the remover and pops the narrowed
 * selection after it, so that the inherited deletion works on those objects alone.
 */
#include "PDFObjectActions/removals/GOVRemoveInvisible.h"

#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/support/GOVScopes.h"

GOVRemoveInvisible::GOVRemoveInvisible()
    : GOVClass({.id = 3139,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kPageContent | GOVKinds::kFormContent}) {}

void GOVRemoveInvisible::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).Narrow(GOVSelectInvisible()).AddClone(*this).Pop();
}

const GOVRegistration<GOVRemoveInvisible> kRegisterRemoveInvisible;
