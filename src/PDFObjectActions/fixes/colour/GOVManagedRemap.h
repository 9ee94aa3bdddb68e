#pragma once

#include "BasicFrameworkCoreLayer/core/GOObjectTypeSet.h"
#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"
#include "PDFObjectActions/support/colour/GOVSideMode.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// The base of fixes that do nothing themselves: in a run they stand for conversions from one family to another, made
// under colour-management settings of their own.
class GOVManagedRemap : public GOVDefaultChange {
 protected:
  static constexpr GOObjectTypeSet kRemapKinds = GOVKinds::kAllContents | GOVKinds::kColorSpaceResource;

  using GOVDefaultChange::GOVDefaultChange;
  static GOVColorRemapData MakeRule(GOVColorRemapData::Family source, GOVColorRemapData::Family target);
  void ExpandRemap(GOVisitorList& list, const GOVisitorBase& settings, const GTable<GOVColorRemapData>& rules,
                   GOVSideMode mode) const;
};
