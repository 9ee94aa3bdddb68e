#pragma once

#include "ReportDatabaseLayer/values/GrFileFacts.h"
#include "ReportDatabaseLayer/values/GrValue.h"

class GODocument;

// The facts of a file at one moment, shown by the file's name.
class GrValueFileInfo final : public GrValueOf<GrValueFileInfo, GrValueType::kFileInfo> {
 public:
  GrValueFileInfo() = default;
  // An empty set means all pages.
  GrValueFileInfo(const GADoc& doc, const GRangeSet& pages) : facts_(GrFileFacts::Collect(doc, pages)) {}
  GrValueFileInfo(const GODocument& document, const GRangeSet& pages);

  const GrFileFacts& GetFacts() const { return facts_; }
  // In colon form. The relative path counts in no comparison.
  void SetDIPath(const GString& path) { facts_.path = path; }
  void SetRelativeDIPath(const GString& path) { relativePath_ = path; }
  const GString& GetRelativeDIPath() const { return relativePath_; }

  bool HasContentOf(const GrValueFileInfo& other) const { return facts_ == other.facts_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  std::uint32_t Hash() const override;

 private:
  GrFileFacts facts_;
  GString relativePath_;
};
