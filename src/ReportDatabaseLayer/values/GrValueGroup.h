#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "ReportDatabaseLayer/values/GrHashIndex.h"
#include "ReportDatabaseLayer/values/GrValue.h"

// With the placeholder that asks for each.
enum class GrGroupKind : std::int32_t {
  kEmpty = 0,
  kAll = 1,        // %[]Name%
  kInstances = 2,  // none: every message has one under "Instances"
  kOne = 3,        // %Name%
  kRange = 4,      // %[...]Name%
};
GrGroupKind GrGroupKindFromName(const GBuffer& name);  // kEmpty for an unknown one

// Gathers the values that the instances of one report line have under one placeholder, and says how they read there.
// It keeps copies of the values it needs.
class GrValueGroup {
 public:
  static constexpr std::int32_t kNoPage = -1;
  virtual ~GrValueGroup() = default;

  static std::unique_ptr<GrValueGroup> Create(GrGroupKind kind);
  // An empty group for what is of no known kind. A known kind with damaged entries throws 1000000.
  static std::unique_ptr<GrValueGroup> CreateFromObject(const GAObject& stored);
  // What stands in a text for a placeholder without a value.
  static GString GetMissingValueText();

  virtual GrGroupKind GetKind() const = 0;
  std::unique_ptr<GrValueGroup> CreateEmpty() const { return Create(GetKind()); }
  virtual std::unique_ptr<GrValueGroup> Clone() const = 0;

  // Whether an instance with this value may join the line.
  virtual bool Accepts(const GrValue&) const { return true; }
  // The page's index counts from 0.
  virtual void SetInstance(const GrValue& value, std::int32_t pageIndex) = 0;
  virtual GString GetText() const = 0;

  virtual void ReadFrom(const GAObject& stored) = 0;
  virtual GAObject WriteTo(const GADoc& doc) const = 0;
  virtual void KeepResources(GrResourceKeeper&) {}

 protected:
  // For a table: sets each element by itself. False for any other value.
  bool SetInstancesFromTable(const GrValue& value, std::int32_t pageIndex);
};

class GrGroupEmpty final : public GrValueGroup {
 public:
  GrGroupKind GetKind() const override { return GrGroupKind::kEmpty; }
  std::unique_ptr<GrValueGroup> Clone() const override { return CreateEmpty(); }
  bool Accepts(const GrValue&) const override { return false; }
  void SetInstance(const GrValue&, std::int32_t) override {}
  GString GetText() const override { return GString(); }
  void ReadFrom(const GAObject&) override {}
  GAObject WriteTo(const GADoc& doc) const override;
};

// One value: instances with another go to another line.
class GrGroupOne final : public GrValueGroup {
 public:
  const GrValue* GetValue() const { return value_.get(); }
  GrGroupKind GetKind() const override { return GrGroupKind::kOne; }
  std::unique_ptr<GrValueGroup> Clone() const override;
  bool Accepts(const GrValue& value) const override { return !value_ || value_->Equals(value); }
  void SetInstance(const GrValue& value, std::int32_t pageIndex) override;
  GString GetText() const override;
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void KeepResources(GrResourceKeeper& keeper) override;

 private:
  std::unique_ptr<GrValue> value_;
};

// Every value once: "a, b, c".
class GrGroupAll final : public GrValueGroup {
 public:
  const std::vector<std::unique_ptr<GrValue>>& GetValues() const { return values_; }  // as they came
  GrGroupKind GetKind() const override { return GrGroupKind::kAll; }
  std::unique_ptr<GrValueGroup> Clone() const override;
  void SetInstance(const GrValue& value, std::int32_t pageIndex) override;
  GString GetText() const override;
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void KeepResources(GrResourceKeeper& keeper) override;

 private:
  std::vector<std::unique_ptr<GrValue>> values_;
  GrHashIndex index_;  // of the first of them; brought up to date when it is needed
};

// The lowest and the highest value: "3...12".
class GrGroupRange final : public GrValueGroup {
 public:
  const GrValue* GetLowest() const { return lowest_.get(); }
  const GrValue* GetHighest() const { return highest_.get(); }  // null until a second value came
  GrGroupKind GetKind() const override { return GrGroupKind::kRange; }
  std::unique_ptr<GrValueGroup> Clone() const override;
  void SetInstance(const GrValue& value, std::int32_t pageIndex) override;
  GString GetText() const override;
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void KeepResources(GrResourceKeeper& keeper) override;

 private:
  std::unique_ptr<GrValue> lowest_, highest_;
};

// How many instances there are, and where: "(4x on pages 1-3,5)".
class GrGroupInstances final : public GrValueGroup {
 public:
  // Pages count from 1 here; 0 stands for instances on no page.
  void GetInstances(GRangeSet& pages, std::int32_t& occurrences) const { pages = pages_, occurrences = occurrences_; }
  enum PageClass : std::uint32_t { kOnNoPage = 1, kOnOnePage = 2, kOnSeveralPages = 4 };
  static std::uint32_t ClassifyPages(const GRangeSet& pages);  // a sum of PageClass
  static GRangeSet RemoveNoPage(const GRangeSet& pages);

  GrGroupKind GetKind() const override { return GrGroupKind::kInstances; }
  std::unique_ptr<GrValueGroup> Clone() const override { return std::make_unique<GrGroupInstances>(*this); }
  void SetInstance(const GrValue& value, std::int32_t pageIndex) override;
  GString GetText() const override;
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;

 private:
  std::int32_t occurrences_ = 0;
  GRangeSet pages_;
};
