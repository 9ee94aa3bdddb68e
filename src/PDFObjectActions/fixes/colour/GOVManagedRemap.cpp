/*
 * Builds rules that convert one family to another, and puts a remap with such rules into the
 * visitor list. The remap takes over the mode and failure mode of the fix that it stands for.
 */
#include "PDFObjectActions/fixes/colour/GOVManagedRemap.h"

#include "PDFObjectActions/fixes/colour/GOVChangeColorRemap.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

GOVColorRemapData GOVManagedRemap::MakeRule(GOVColorRemapData::Family source, GOVColorRemapData::Family target) {
  GOVColorRemapData rule;
  rule.SetSourceColorSpaceKind(source);
  rule.SetTargetKind(GOVColorRemapData::kConvert);
  rule.SetModeCode(target);
  return rule;
}

void GOVManagedRemap::ExpandRemap(GOVisitorList& list, const GOVisitorBase& settings,
                                  const GTable<GOVColorRemapData>& rules, GOVSideMode mode) const {
  GOVChangeColorRemap remap(rules, mode);
  remap.SetMode(GetMode());
  remap.SetFailureMode(GetFailureMode());
  // The settings go in before the remap and inside the pushed level, so that they end with it.
  GOVScopes(list).PushColorLevel().Add(settings).Add(remap).PopColorLevel();
}
