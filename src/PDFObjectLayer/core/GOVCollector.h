#pragma once

#include "PDFObjectLayer/core/GOExceptionPolicies.h"
#include "PDFObjectLayer/core/GOProcessingStrategyDefault.h"
#include "PDFObjectLayer/core/GOVDefault.h"

// The base of small visitors that run outside any action list: it owns its strategy and an exception handler that lets
// the walk go on. `kinds` says what the walk enters, see GOProcessingStrategy::AcceptsTypes.
class GOVCollector : public GOVDefault {
 public:
  explicit GOVCollector(const GOObjectTypeSet& kinds = GOObjectTypeSet()) { strategy_.AddObjectTypes(kinds); }

  GOProcessingStrategyDefault& GetProcessingStrategy() override { return strategy_; }
  GExceptionHandler& GetExceptionHandler() override { return handler_; }

 private:
  GOProcessingStrategyDefault strategy_;
  GODefaultExHandler handler_;
};
