#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/core/GOObjectTypeSet.h"
#include "PDFObjectLayer/core/GOSelectionMarks.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"

class GADict;
class GODocument;
class GOObject;
class GOPage;

// What was selected at the end of a part of a list, for the next one: a fix may have changed what the selectors went
// by. The objects are made anew in between, so those of a page are known by their order.
class GOVKeptSelection {
 public:
  // What the parts behind the first want to see of a page.
  explicit GOVKeptSelection(const GOObjectTypeSet& kinds) : kinds_(kinds) {}
  const GOObjectTypeSet& GetKinds() const { return kinds_; }

  // The document with its layers.
  void Keep(GODocument& document);
  void Keep(GOPage& page);

 private:
  friend class GOVGiveBackSelection;
  void KeepObject(GOObject& object, const GADict& dict);
  void GiveBack(GOObject& object, const GADict& dict) const;
  void GiveBackContents(GOPage& page) const;

  GOObjectTypeSet kinds_;
  std::unordered_map<std::uint32_t, GOSelectionMarks> objects_;  // by object number, as the next one
  std::unordered_map<std::uint32_t, GOSelectionMarks> contents_;
};

// Stands between the selectors of earlier parts and the part itself.
class GOVGiveBackSelection final : public GOVClass<GOVGiveBackSelection, GOVSettings> {
 public:
  explicit GOVGiveBackSelection(std::shared_ptr<const GOVKeptSelection> kept) : kept_(std::move(kept)) {}
  void VisitDocument(GODocument& document) override;
  void VisitOCGroup(GOOCGroup& layer) override;
  void BeginPage(GOPage& page) override;

 private:
  std::shared_ptr<const GOVKeptSelection> kept_;
};
