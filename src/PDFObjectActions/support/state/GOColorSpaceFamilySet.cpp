/*
 * Declares two sets of blending spaces as named fields and, by version, as numbered ones. The
 * reset to `oldest` has to come before the numbered fields, since these replace only what the
 * settings really hold.
 */
#include "PDFObjectActions/support/state/GOColorSpaceFamilySet.h"

#include "VisitorFrameworkLayer/frame/GOVFields.h"

void GODeclareBlendingSets(GOVFields& f, GOColorSpaceFamilySet& groups, GOColorSpaceFamilySet& masks,
                           const GOColorSpaceFamilySet& oldest) {
  f("NotDefined", groups.notDefined);
  f("NotDefined_Luminosity", masks.notDefined);
  GODeclareColorSpaceKinds(f, groups.kinds);
  GODeclareColorSpaceKinds(f, masks.kinds, "_Luminosity");
  if (f.IsReading()) groups = masks = oldest;
  if (f.Since(2, groups != oldest)) {
    f(1, groups.notDefined);
    f(2, groups.kinds);
  }
  if (f.Since(3, masks != groups)) {
    f(3, masks.notDefined);
    f(4, masks.kinds);
  } else if (f.IsReading()) {
    masks = groups;
  }
}
