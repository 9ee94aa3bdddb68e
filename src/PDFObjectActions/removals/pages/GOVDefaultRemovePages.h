/*
 * Declares the page removal that also serves as a base for visitors that remove pages under an
 * identity of their own.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVRemove.h"

// Removes the selected pages, but never the only one.
class GOVDefaultRemovePages : public GOVClass<GOVDefaultRemovePages, GOVDefaultRemoveBase> {
 public:
  GOVDefaultRemovePages();

  // The next document has its own form, whose values must be shared anew before its first page
  // goes.
  void VisitDocument(GODocument&) override { areValuesShared_.Reset(); }
  Result RemovePage(GOPage& page) override;

 protected:
  // Lets a derived visitor pass its own ID, names and permissions.
  explicit GOVDefaultRemovePages(const GOVIdentity& card) : GOVClass(card) {}

 private:
  static inline const GText kName{474560, "Remove pages"};
  static inline const GText kFinding{4309529, "Removed page"};
  static inline const GText kOnlyPage{4309785, "Could not remove page because it is the only page of the document"};

  GOVWork<bool> areValuesShared_;
};
