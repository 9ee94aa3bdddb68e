#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "ReportDatabaseLayer/records/GrRecordContext.h"
#include "ReportDatabaseLayer/values/GrValue.h"
#include "ReportDatabaseLayer/values/GrValueGroup.h"

// Value groups by the keys of their placeholders, in the order in which they came.
class GrGroupList {
 public:
  GrGroupList() = default;
  GrGroupList(const GrGroupList& other);
  GrGroupList(GrGroupList&&) = default;
  GrGroupList& operator=(GrGroupList&&) = default;

  // The first group of a key stays.
  void Add(const GInternedName& key, std::unique_ptr<GrValueGroup> group);
  GrValueGroup* Find(const GInternedName& key) const;
  auto begin() const { return groups_.begin(); }
  auto end() const { return groups_.end(); }

 private:
  std::vector<std::pair<GInternedName, std::unique_ptr<GrValueGroup>>> groups_;
};

// A line of a report with its values, apart from its database: it can be stored, and shown in any language later.
// GrReportItem fills it.
class GrReportItemString {
 public:
  void SetContext(const GrRecordContext& context) { context_ = context; }
  const GrRecordContext& GetContext() const { return context_; }
  void AddGroup(const GInternedName& key, std::unique_ptr<GrValueGroup> group) { groups_.Add(key, std::move(group)); }
  const GrGroupList& GetGroups() const { return groups_; }

  // In the current language; a placeholder without a group is left out.
  GString Format() const;
  void ReadFrom(const GAObject& stored);
  GAObject WriteTo(const GADoc& doc) const;

 private:
  GrRecordContext context_;
  GrGroupList groups_;
};

// A report line as the value of another finding, as in a sign-off. All such values count as equal.
class GrValueReportItemString final : public GrValueOf<GrValueReportItemString, GrValueType::kReportItemString> {
 public:
  GrValueReportItemString() = default;
  explicit GrValueReportItemString(GrReportItemString line) : line_(std::move(line)) {}
  const GrReportItemString& GetItemString() const { return line_; }

  bool HasContentOf(const GrValueReportItemString&) const { return true; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  void KeepResources(GrResourceKeeper& keeper) override;
  std::uint32_t Hash() const override { return 0; }

 private:
  GrReportItemString line_;
};
