/*
 * Translates categories to the names under which they are stored, and back, through one table for
 * both directions.
 */
#include "ReportDatabaseLayer/records/GrCategory.h"

#include "ReportDatabaseLayer/values/GrStoredForm.h"

namespace {
// A name's position is its code: kFix is 2 and finds "Fix" at index 2. The order must therefore
// follow GrCategory, and a category added to the enum needs its name at the same place here; a
// name put in the middle would shift all codes after it.
constexpr const char* kCategoryNames[] = {"None",
                                          "Custom",
                                          "Fix",
                                          "Check",
                                          "FontInfo",
                                          "ColorInfo",
                                          "InkInfo",
                                          "ImageInfo",
                                          "OPIInfo",
                                          "ColourRetouchInfo",
                                          "GeneralDocInfo",
                                          "EngineFlavorInfo",
                                          "PageBoxInfo",
                                          "OutputIntentInfo",
                                          "Failure",
                                          "AnticipatedFailure",
                                          "SignOff",
                                          "ColorPageRanges"};
}

GBuffer GrCategoryName(GrCategory category) {
  return GBuffer::FromLiteral(GrStored::GetName(kCategoryNames, category));
}

GrCategory GrCategoryFromName(const GBuffer& name) { return GrStored::FindCode<GrCategory>(kCategoryNames, name); }
