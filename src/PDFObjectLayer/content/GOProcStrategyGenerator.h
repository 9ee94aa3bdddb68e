#pragma once

#include <unordered_set>

#include "PDFObjectLayer/core/GOProcessingStrategy.h"

// The strategy of the content generator: it enters nothing and replaces nothing, but has each soft mask that it meets
// write its changed group before the mask is named.
class GOProcStrategyGenerator final : public GOProcessingStrategy {
 public:
  GOProcStrategyGenerator();
  ~GOProcStrategyGenerator() override;

  bool AcceptsTypes(const GOObjectTypeSet& types) const override {
    return types.Contains(GOObjectKind::kSoftMaskContent);
  }
  const GOObjectTypeSet& GetTypeMask() const override { return noTypes_; }
  void ProcessOnce(const GSharedObject<GOSoftMaskDict>& mask, GOVisitor& visitor) override;
  // Visits it every time.
  GSharedObject<GOClippingObject> RegisterObject(const GSharedObject<GOClippingObject>& object,
                                                 GOVisitor& visitor) override;

  bool HasReplacements() const override { return false; }
  GAReplacementMap& GetReplacementMap() override { return noReplacements_; }
  void AddReplacement(const GOResource&, const GOResource&, bool) override {}
  void ClearReplacedFlag() override {}
  void RequestRestart() override {}
  void ReplaceObject(GOResource*, GOVisitor&) override {}
  void ReplaceResource(const GSharedObject<GOClippingObject>&, const GSharedObject<GOClippingObject>&, bool) override {}
  void ClearProcessed() override {}
  void ClearTables() override {}
  bool GetOptionA() const override { return false; }
  bool GetParseWhileVisiting() const override { return false; }

 private:
  GOObjectTypeSet noTypes_;
  GAReplacementMap noReplacements_;
  std::unordered_set<GSharedObject<GOSoftMaskDict>> masks_;
};
