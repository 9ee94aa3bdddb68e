#pragma once

#include <cstdint>
#include <vector>

#include "PDFObjectLayer/core/GOVCollector.h"

class GOObject;

// A flag for new objects that no visitor behind is to have.
constexpr std::uint32_t kGOVStaysUnselected = 4;

// Selectors have judged a page before a fix puts new objects on it. This walk gives those the selection of what they
// lie in, or they would be nobody's for the rest of the run.
class GOVSelectionHeirs final : public GOVCollector {
 public:
  // Objects that are made from now on have higher creation numbers.
  static std::uint32_t GetCreationNumber();
  GOVSelectionHeirs(std::uint32_t before, const GOObjectTypeSet& kinds) : GOVCollector(kinds), before_(before) {}

  void VisitObject(GOObject& object) override;
  void VisitSubPath(GOSubPath& path) override;
  void BeginPage(GOPage& page) override;
  void EndPage(GOPage&) override { holders_.pop_back(); }
  void BeginForm(GOForm& form) override;
  void EndForm(GOForm&) override { holders_.pop_back(); }
  void BeginContent(GOContent& content) override;
  void EndContent(GOContent&) override { holders_.pop_back(); }

 private:
  void Inherit(GOObject& heir, const GOObject& from) const;

  std::uint32_t before_;
  std::vector<GOObject*> holders_;
};
