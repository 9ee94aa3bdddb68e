/*
 * Pushes the shared colour settings, turns both top modes off and pops them on destruction, so
 * lifetimes must nest.
 */
#include "PDFObjectActions/support/colour/GOVColorManagementOff.h"

#include "colour/GCColorManipulation.h"

GOVColorManagementOff::GOVColorManagementOff() {
  GCColorManipulation& settings = *GCColorManipulation::Instance();
  // Has to come first, or the pop would not undo the modes set next.
  settings.PushSettings();
  for (const bool first : {true, false}) settings.SetTopMode(GCColorManipulation::kOff, first);
}

GOVColorManagementOff::~GOVColorManagementOff() { GCColorManipulation::Instance()->PopSettings(); }
