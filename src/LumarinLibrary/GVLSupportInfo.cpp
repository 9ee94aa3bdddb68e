/*
 * Supplies the names and version by which the product is known, and extends the general support
 * report with the state of the flattening library.
 */
#include "LumarinLibrary/GVLSupportInfo.h"

#include "LumarinLibrary/GVLFlattener.h"
#include "LumarinLibrary/include/NLM.h"

std::unique_ptr<GflFlavorData> GVLCreateFlavorData() {
  GflFlavorData::Values values;
  values.applicationName = GString("Norvane Lumarin Library");
  values.shortName = GString("Lumarin Library");
  values.internalName = GString("LumarinLibrary");
  values.bundleIdentifier = GString("com.norvane.LumarinLibrary");
  values.productCode = GString("VL");
  values.majorVersion = 12;
  values.minorVersion = 300;
  values.releaseKind = GflFlavorData::kFinal;
  values.buildNumber = 1;
  return std::make_unique<GflFlavorData>(std::move(values));
}

void GVLSupportInfo::GetReport(GString& report, bool headerOnly) {
  // The flattener's part is added after the general report, also when only the header is wanted.
  GflSupportInfo::GetReport(report, headerOnly);
  GString info;
  const std::int32_t result = GVLFlattenerGetLibraryInfo(info);
  if (result == 0) {
    report += GString("\nFlattener Library Info:\n") + info;
  } else if (result == NLM_E_NO_FLATTENING_LIBRARY) {
    // A library that is not loaded is an expected state and is told in words; other failures show
    // their number. The path follows in all three cases.
    report += GString("\nFlattener Library Info:\nFlattener Library not loaded.");
  } else {
    report += GString("\nFlattener Library Info error: ") + GString::GStringFromLong(result);
  }
  report += GString("\nFlattener Library path: ") + GVLFlattenerGetPath().GetText() + GString("\n");
}
