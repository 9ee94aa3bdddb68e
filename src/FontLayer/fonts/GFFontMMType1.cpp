/*
 * Makes a single font of one design of a multiple master font. The font program is opened again,
 * and each axis gets the value that the design gives under its name, or else its default. The
 * values are brought into the axis's range and set in the new face, which then goes through the
 * conversion from Type 1 to CFF. Failures of the FreeType steps end in kNotMultipleMaster.
 */
#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "FontLayer/GFException.h"
#include "FontLayer/fonts/GFFont.h"
#include "FontLayer/fonts/GFFontImp.h"
#include "FontLayer/fonts/GFFontNames.h"
#include "FontLayer/subsetting/GFCFFFromType1.h"

#include FT_MULTIPLE_MASTERS_H

GFFontMMType1::GFFontMMType1(const GFParsedStream& other) : GFFontType1(other) {
  CheckKind("FontMMType1"_name, GFErrorCode::kNotMultipleMaster);
}

bool GFFontMMType1::CanHold(const GFParsedStream& other) {
  return other.IsEmpty() || other.IsKindOf("FontMMType1"_name);
}

GFFont GFFontMMType1::CreateInstance(const GDict<GBuffer, double>& design) const {
  // A face of its own: the masters stay as they are.
  GSharedObject<GFFontImp> instance = GFFontImp::Open(GetFontImp().GetData());
  FT_Multi_Master masters;
  if (!instance || FT_Get_Multi_Master(instance->GetFace(), &masters) != 0) {
    throw GFException(GFErrorCode::kNotMultipleMaster);
  }
  std::vector<FT_Fixed> defaults(masters.num_axis);
  if (FT_Get_Var_Design_Coordinates(instance->GetFace(), masters.num_axis, defaults.data()) != 0) {
    throw GFException(GFErrorCode::kNotMultipleMaster);
  }
  std::vector<FT_Long> coordinates;
  for (FT_UInt i = 0; i < masters.num_axis; ++i) {
    const FT_MM_Axis& axis = masters.axis[i];
    const std::string name = GFNormalizeFontNameUTF8(axis.name ? axis.name : "");
    // The defaults come as 16.16 fixed point, so 26214400 is 400. An axis that the design doesn't
    // name keeps this value.
    double value = std::round(static_cast<double>(defaults[i]) / 65536);
    for (const auto& entry : design) {
      if (GFNormalizeFontNameUTF8(entry.key.View()) == name) value = entry.value;
    }
    // On an axis from 200 to 900, 1000 becomes 900, 50 becomes 200 and 450.7 loses its fraction.
    coordinates.push_back(std::max(axis.minimum, static_cast<FT_Long>(std::min<double>(value, axis.maximum))));
  }
  // A negative answer says that the font was set like that already.
  if (FT_Set_MM_Design_Coordinates(instance->GetFace(), masters.num_axis, coordinates.data()) > 0) {
    throw GFException(GFErrorCode::kNotMultipleMaster);
  }
  return GFConvertType1ToCFF(GFFont(GFParsedStream(instance)));
}
