#pragma once

#include <cstdint>
#include <map>
#include <unordered_set>
#include <vector>

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Changes the order of painting: moves each selected object past the next one that is not selected, or to the front or
// the back. An object never leaves the content that holds it.
class GOVChangeLayering final : public GOVClass<GOVChangeLayering, GOVDefaultChange> {
 public:
  enum Direction : std::int32_t { kForward, kBackward, kToFront, kToBack };

  explicit GOVChangeLayering(Direction direction = kToFront);
  GString GetDescription() const override;
  void AfterPage() override { orders_.Reset(); }
  // Answers whether the element is one that moves; the content is put into the new order at its end.
  Result ChangeElement(GOElement& element) override;
  void EndContent(GOContent& content) override;
  void EndPageContent(GOPageContent& content) override;
  void EndFormContent(GOFormContent& content) override;
  void EndType3GlyphContent(GOType3GlyphContent& content) override;
  void EndTilingPatternContent(GOTilingPatternContent& content) override;
  std::int32_t GetReportDataVersion() const override { return 2; }
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  struct Order {
    std::vector<const GOContentObject*> elements;  // as they will be
    std::unordered_set<const GOContentObject*> moved;
  };

  void Fields(GOVFields& f) override { f.Choice("LayeringAction", 1, direction_, kForward, kToBack); }
  void CreateMessages() override;
  Order FindOrder(const GOContent& content) const;
  void Arrange(GOContent& content);

  Direction direction_;
  GOVWork<std::map<std::uint32_t, Order>> orders_;  // by the creation number of the content
};
