#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"

class GrReportDataV1;
enum class GODBKind : std::int32_t;
struct GODBPlace;

// The entry of an old report at which a reader stands, and the ways to make a line of it. An absent tag reads as the
// given value. GrReportDataV1 and GODBInterpreter know the rarer forms.
class GOVOldEntry {
 public:
  explicit GOVOldEntry(GrReportDataV1& data) : data_(data) {}
  GrReportDataV1& GetData() const { return data_; }

  bool Has(std::int32_t tag) const;
  bool GetBool(std::int32_t tag, bool absent = false) const;
  std::int32_t GetInteger(std::int32_t tag, std::int32_t absent = -1) const;
  double GetDouble(std::int32_t tag, double absent = 0) const;
  std::int32_t GetCode(std::int32_t tag, std::int32_t absent = -1) const;  // a name in base 62
  GString GetText(std::int32_t tag) const;
  GBuffer GetBytes(std::int32_t tag) const;
  GString GetSystemText(std::int32_t tag) const;  // bytes in the system's encoding

  std::int32_t GetVisitorID() const;  // of the variant that wrote it
  std::int32_t GetCount() const;      // 1 when it has none
  GODBPlace GetPlace() const;
  bool IsWarning() const;

  // Lines for the current interpreter: warnings or errors, as the entry says, or "Fixed" after AsFixed.
  GOVOldEntry& AsFixed();
  void Put(const GString& text);
  void PutCounted(const GString& text);
  void PutAtPlace(const GString& text);
  void PutAtObject(const GString& text);  // with count and place, as most checks do
  void PutAtObject(const GString& text, std::int32_t count);
  // Whether none of its lines was an error.
  bool HasPassed() const { return passed_; }

 private:
  GODBKind TakeKind();

  GrReportDataV1& data_;
  bool fixed_ = false;
  bool passed_ = true;
};
