// Makes the value of the right kind for a stored object.

#include "ReportDatabaseLayer/values/GrReportItemString.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValue.h"
#include "ReportDatabaseLayer/values/GrValueComparator.h"
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"
#include "ReportDatabaseLayer/values/GrValueGeometry.h"
#include "ReportDatabaseLayer/values/GrValueInkCoverage.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "ReportDatabaseLayer/values/GrValueTable.h"

namespace {

// The same table serves writing and reading, so a name changed here is no longer recognised in
// reports that were stored with the old one.
constexpr const char* kValueTypeNames[] = {
    "Empty", "Number",     "String",  "StringID", "Bool",     "Buffer",           "Rect",        "Comparator", "Table",
    "Size",  "ColorSpace", "ObjInfo", "FileInfo", "WithUnit", "ReportItemString", "ViewingMode", "InkCoverage"};

// The kind needs a default constructor, as its content comes from ReadFrom alone. If that throws,
// the exception passes on and the half-filled value is freed.
template <class Kind>
std::unique_ptr<GrValue> ReadAs(const GAObject& stored) {
  auto value = std::make_unique<Kind>();
  value->ReadFrom(stored);
  return value;
}

// For kinds that hold other values. The guard is a named local so that it outlives the read in the
// return statement, including the reads which that one starts. Where it refuses, an empty value
// takes the place of the whole branch.
template <class Kind>
std::unique_ptr<GrValue> ReadNestingAs(const GAObject& stored) {
  const GrStored::Nesting nesting(stored);
  return nesting.IsRefused() ? ReadAs<GrValueEmpty>(stored) : ReadAs<Kind>(stored);
}

}  // namespace

const char* GrValueTypeName(GrValueType type) { return GrStored::GetName(kValueTypeNames, type); }
GrValueType GrValueTypeFromName(const GBuffer& name) { return GrStored::FindCode<GrValueType>(kValueTypeNames, name); }

// Numbers, strings, names and booleans are stored bare and are told by their object type, so they
// must be sorted out before a type name is looked for. That is why the switch has no case for
// them: a dictionary that calls itself "Number" ends as an empty value, as does one with an
// unknown name.
std::unique_ptr<GrValue> GrValue::CreateFromObject(const GAObject& stored) {
  if (stored.Is(kGANumber)) return ReadAs<GrValueNumber>(stored);
  if (stored.Is(kGAString)) return ReadAs<GrValueString>(stored);
  if (stored.Is(kGAName)) return ReadAs<GrValueBuffer>(stored);
  if (stored.Is(kGABool)) return ReadAs<GrValueBool>(stored);
  switch (GrValueTypeFromName(GrStored::GetTypeName(stored))) {
    case GrValueType::kStringID:
      return ReadAs<GrValueStringID>(stored);
    case GrValueType::kRect:
      return ReadAs<GrValueRect>(stored);
    case GrValueType::kComparator:
      return ReadAs<GrValueComparator>(stored);
    case GrValueType::kSize:
      return ReadAs<GrValueSize>(stored);
    case GrValueType::kColorSpace:
      return ReadAs<GrValueColorSpace>(stored);
    case GrValueType::kObjectInfo:
      return ReadAs<GrValueObjectInfo>(stored);
    case GrValueType::kFileInfo:
      return ReadAs<GrValueFileInfo>(stored);
    case GrValueType::kViewingMode:
      return ReadAs<GrValueViewingMode>(stored);
    case GrValueType::kInkCoverage:
      return ReadAs<GrValueInkCoverage>(stored);
    case GrValueType::kTable:
      return ReadNestingAs<GrValueTable>(stored);
    case GrValueType::kWithUnit:
      return ReadNestingAs<GrValueWithUnit>(stored);
    case GrValueType::kReportItemString:
      return ReadNestingAs<GrValueReportItemString>(stored);
    default:
      return ReadAs<GrValueEmpty>(stored);
  }
}
