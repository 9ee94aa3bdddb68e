#pragma once

#include <memory>
#include <unordered_set>

#include "VisitorFrameworkLayer/frame/GOVMarksAdded.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"
#include "pdf-core/objects/GAObject.h"

// Sets or clears the mark that GOVSelectLastAdded looks for, on every object, selected or not. Additions have it
// cleared before they run, see GOVScopes::ClearLastAdded, and set kGOVLastAdded on what they add.
class GOVSetLastAdded final : public GOVClass<GOVSetLastAdded, GOVSettings>, public GOVMarksAdded {
 public:
  explicit GOVSetLastAdded(bool mark = false);

  GOVFamily GetVisitorFamily() const override { return GOVFamily::kBlock; }
  void VisitObject(GOObject& object) override;
  bool ClearsMarks() const override { return !mark_; }

 private:
  static inline const GText kName{494160, "Set last added object"};

  bool mark_;
};

// The dictionaries of pages, whose numbers may change before they are visited. It is shared between an action that adds
// pages and the visitor below.
using GOPageSet = std::unordered_set<GAObject>;

// Stands behind an action that adds pages, and marks all on those that the action has noted.
class GOVSetLastAddedPages final : public GOVClass<GOVSetLastAddedPages, GOVSettings>, public GOVMarksAdded {
 public:
  explicit GOVSetLastAddedPages(std::shared_ptr<const GOPageSet> pages);

  GOVFamily GetVisitorFamily() const override { return GOVFamily::kBlock; }
  void BeginPage(GOPage& page) override;
  bool ClearsMarks() const override { return false; }

 private:
  std::shared_ptr<const GOPageSet> pages_;
};
