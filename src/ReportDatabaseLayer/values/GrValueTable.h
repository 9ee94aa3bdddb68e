#pragma once

#include <memory>
#include <vector>

#include "ReportDatabaseLayer/values/GrValue.h"

// A list of values, shown with commas between them. Under a placeholder with brackets each element counts by itself.
class GrValueTable final : public GrValueOf<GrValueTable, GrValueType::kTable> {
 public:
  GrValueTable() = default;
  GrValueTable(const GrValueTable& other);
  void Append(std::unique_ptr<GrValue> element) { elements_.push_back(std::move(element)); }
  const std::vector<std::unique_ptr<GrValue>>& GetElements() const { return elements_; }

  bool HasContentOf(const GrValueTable& other) const;
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  void KeepResources(GrResourceKeeper& keeper) override;
  std::uint32_t Hash() const override;
  bool Equals(const GrValue& other) const override;

 private:
  std::vector<std::unique_ptr<GrValue>> elements_;
};
