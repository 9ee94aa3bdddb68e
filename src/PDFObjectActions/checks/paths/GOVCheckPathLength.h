/*
 * Declares the check on path length, whose single setting is the maximum number of nodes. That
 * maximum goes to the selector and into the message.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports paths and clip paths that have more nodes than a maximum.
class GOVCheckPathLength final : public GOVClass<GOVCheckPathLength, GOVDefaultCheck> {
 public:
  explicit GOVCheckPathLength(std::int32_t nodes = 1000);
  void CheckPathBase(GOPathBase& path) override;

 private:
  void Fields(GOVFields& f) override { f("NumNodes", 1, nodes_); }
  void FieldsChanged() override;
  // The maximum is the same for all findings, so it is a constant, unlike the NumNodes value that
  // CheckPathBase supplies.
  void CreateMessages() override { Constant("ReferenceNumNodes", nodes_); }
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{410500, "Check maximum path length"};
  static inline const GText kFinding{
      4301123, "The number of nodes (%[...]NumNodes%) in the single path is more than %ReferenceNumNodes%"};
  static inline const GText kOldFinding{301123, "The number of nodes (%1) in the single path is more than %2"};

  std::int32_t nodes_;
};
