/*
 * Declares what is stored for a list entry that groups others, and puts the default name in place
 * of an empty one once fields have changed.
 */
#include "PDFObjectActions/support/lists/GOVCosmeticGroup.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCosmeticGroup::GOVCosmeticGroup() : GOVClass({.id = kID, .name = kName}) { Ready(); }

void GOVCosmeticGroup::Fields(GOVFields& f) {
  f(0, entryCount_);
  f("Name", 1, name_);
  f("Comment", 2, comment_);
  f(3, listIndex_);
  f(4, editorFlag_);
}

void GOVCosmeticGroup::FieldsChanged() {
  if (name_.IsEmpty()) name_ = kName.ToString();
}

const GOVRegistration<GOVCosmeticGroup> kRegisterCosmeticGroup;
