#pragma once

#include <vector>

#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

class GOVisitorBlock;

// The strategy of a shared walk: it wants what any of the visitors wants, and is otherwise that of the last one. The
// visitors outlive it.
class GOProcessingStrategyCombined final : public GOProcessingStrategy {
 public:
  GOProcessingStrategyCombined(const GOVisitorList& visitors, GOVisitorBlock& walking);

  bool AcceptsTypes(const GOObjectTypeSet& types) const override { return types_.Meets(types); }
  const GOObjectTypeSet& GetTypeMask() const override { return types_; }
  bool GetOptionA() const override { return Last().GetOptionA(); }
  bool GetParseWhileVisiting() const override { return Last().GetParseWhileVisiting(); }

  bool HasReplacements() const override { return Last().HasReplacements(); }
  GAReplacementMap& GetReplacementMap() override { return Last().GetReplacementMap(); }
  void AddReplacement(const GOResource& old, const GOResource& replacement, bool forget) override;
  void ClearReplacedFlag() override { Last().ClearReplacedFlag(); }
  void RequestRestart() override { Last().RequestRestart(); }
  bool TakeRestartRequest() override { return Last().TakeRestartRequest(); }

  void ReplaceObject(GOResource* resource, GOVisitor& visitor) override;
  GSharedObject<GOClippingObject> RegisterObject(const GSharedObject<GOClippingObject>& object,
                                                 GOVisitor& visitor) override;
  void ProcessOnce(const GSharedObject<GOSoftMaskDict>& mask, GOVisitor& visitor) override;
  void ReplaceResource(const GSharedObject<GOClippingObject>& old, const GSharedObject<GOClippingObject>& replacement,
                       bool forget) override;
  // Of all the visitors: some walk parts of a page by themselves.
  void ClearProcessed() override;
  void ForgetSharedObjects() override;
  void ClearTables() override;

 private:
  GOProcessingStrategy& Last() const { return *parts_.back(); }

  GOVisitorBlock& walking_;
  std::vector<GOProcessingStrategy*> parts_;
  GOObjectTypeSet types_;
};
