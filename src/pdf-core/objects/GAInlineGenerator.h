#pragma once

#include "pdf-core/graph/GAVisitor.h"

// Writes an object and all below it as PDF syntax: object.Traverse(generator, strategy). Of a stream only the
// dictionary.
class GAInlineGenerator final : public GAVisitor {
 public:
  explicit GAInlineGenerator(GBuffer& out) : out_(out) {}
  void VisitNull(const GANull& object) override;
  void VisitBool(const GABool& object) override;
  void VisitNumber(const GANumber& object) override;
  void VisitName(const GAName& object) override;
  void VisitString(const GAString& object) override;
  void VisitArray(const GAArray& object) override;
  void VisitDict(const GADict& object) override;
  void VisitStream(const GAStream& object) override { static_cast<void>(object); }
  void VisitDictKey(const GInternedName& key) override;
  void EndArray(const GAArray& object) override;
  void EndDict(const GADict& object) override;

 private:
  GBuffer& out_;
};
