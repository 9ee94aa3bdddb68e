#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "pdf-core/objects/GADoc.h"

// Old reports hold their entries as dictionaries whose keys are numbers, the tags.

// Numbers as names: in base 62, the least significant digit first. Reading rejects nothing.
GInternedName GrTagKey(std::uint32_t number);
std::uint32_t GrDecodeTagNumber(const GInternedName& key);

// The tags that mean the same in the entries of most visitors.
namespace GrTag {
constexpr std::int32_t kResult = 7;  // a code, see GOGetTaggedName
constexpr std::int32_t kCount = 8;
constexpr std::int32_t kLocation = 9;
constexpr std::int32_t kOtherLocation = 11;
constexpr std::int32_t kVersions = 29;
constexpr std::uint32_t kWarningResult = 13;  // under kResult; any other is an error
}  // namespace GrTag

// Where the object of an entry lies.
struct GrReportField {
  std::int32_t pageIndex = -1;  // from 0
  std::int32_t second = -1, third = -1, fourth = -1;
  GRect rect;

  GODBPlace GetPlace() const { return {pageIndex < INT32_MAX ? pageIndex + 1 : pageIndex, rect}; }
};

// An entry and its document; it serves wherever the readers below want a dictionary.
class GOTaggedSource {
 public:
  explicit GOTaggedSource(const GADoc& doc) : doc_(doc) {}
  const GADict& GetEntry() const { return entry_; }
  operator const GADict&() const { return entry_; }
  const GADoc& GetDoc() const { return doc_; }

 protected:
  GADict entry_;

 private:
  GADoc doc_;
};

// False, and `out` stays, when the tag is absent. A value of another type throws 1000000.
bool GOGetTaggedBool(const GADict& entry, std::int32_t tag, bool& out);
bool GOGetTaggedDouble(const GADict& entry, std::int32_t tag, double& out);
bool GOGetTaggedInteger(const GADict& entry, std::int32_t tag, std::int32_t& out);
bool GOGetTaggedText(const GADict& entry, std::int32_t tag, GString& out);
bool GOGetTaggedString(const GADict& entry, std::int32_t tag, GBuffer& out);
bool GOGetTaggedName(const GADict& entry, std::int32_t tag, std::uint32_t& out);  // a number written like a key
// These append.
bool GOGetTaggedIntegerArray(const GADict& entry, std::int32_t tag, GTable<std::int32_t>& out);
bool GOGetTaggedDoubleArray(const GADict& entry, std::int32_t tag, GTable<double>& out);
bool GOGetTaggedStringList(const GADict& entry, std::int32_t tag, GTable<GBuffer>& out);
bool GOIsTaggedBool(const GADict& entry, std::int32_t tag);
bool GOIsTaggedInteger(const GADict& entry, std::int32_t tag);

// Arrays that begin with the name of their version; false too for a version that is not known.
bool GOGetTaggedLocation(const GADict& entry, std::int32_t tag, GrReportField& out);
bool GOGetTaggedRangeSet(const GADict& entry, std::int32_t tag, GRangeSet& out);  // empties `out` in any case
bool GOGetTaggedOPIInfo(const GADict& entry, std::int32_t tag, GOOpiInfo& out);
// Whether GOGetTaggedLocation can be called without a failure.
bool GOCheckTaggedArray(const GADict& entry, std::int32_t tag);
// The usual place of an entry: under kLocation when that holds a location, else under kOtherLocation.
bool GOGetEntryLocation(const GADict& entry, GrReportField& out);
