#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "ReportDatabaseLayer/records/GrRecordConstants.h"
#include "ReportDatabaseLayer/records/GrRecordContext.h"
#include "ReportDatabaseLayer/records/GrWarningLevel.h"

// One kind of finding: its message, its constants, its severity. It is what loggers hold as a "record"; the findings
// themselves lie in one GrRecord for each page. The record store of a database makes and owns it and its parts, and
// they live as long as the database, through every flush and save.
class GrRecordConfiguration : public GNonCopyable {
 public:
  // Configurations that differ only in severity share these two.
  GrRecordContext& GetContext() { return *parts_.context; }
  const GrRecordContext& GetContext() const { return *parts_.context; }
  GrRecordConstants& GetConstants() { return *parts_.constants; }
  const GrRecordConstants& GetConstants() const { return *parts_.constants; }

  GrWarningLevel GetWarningLevel() const { return parts_.level; }
  GrAllowSignOff GetAllowSignOff() const { return parts_.signOff; }
  GrCategory GetCategory() const { return parts_.constants->GetCategory(); }
  std::int32_t GetActionID() const { return parts_.constants->GetActionID(); }
  // Rises in the order of making, and is stored: links of reports name it.
  std::uint32_t GetNumber() const { return number_; }

  GTable<GInternedName> GetConstantKeys() const { return parts_.constants->GetKeys(); }
  // The placeholders that are no constants. An instance that lacks one of them is dropped.
  GTable<GInternedName> GetInstanceKeys() const;

  // For a sign-off: the kind of finding that it accepts, of the same store. Call GrRecordStore::Reindex after setting.
  GrRecordConfiguration* GetUpdateConfiguration() const { return parts_.update; }
  void SetUpdateConfiguration(GrRecordConfiguration* update);

  // Whether two, of whatever databases, are the same kind of finding.
  static bool Equals(const GrRecordConfiguration& a, const GrRecordConfiguration& b);

 private:
  friend class GrRecordStore;
  struct Parts {
    GrRecordContext* context = nullptr;
    GrRecordConstants* constants = nullptr;
    GrWarningLevel level = GrWarningLevel::kUnknown;
    GrAllowSignOff signOff = GrAllowSignOff::kNo;
    GrRecordConfiguration* update = nullptr;
    bool operator==(const Parts&) const = default;
    std::uint32_t Hash() const;
  };
  explicit GrRecordConfiguration(const Parts& parts);

  Parts parts_;
  std::uint32_t number_;
};
