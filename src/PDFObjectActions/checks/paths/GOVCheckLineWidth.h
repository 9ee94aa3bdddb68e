/*
 * Declares a common base for limit checks on paths and texts, and the two checks built on it. The
 * base owns the limit and the bound and derives the failing comparison from them. A derived check
 * supplies its field key, its texts and its selector, and passes its old texts to PutOldEntry.
 */
#pragma once

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// The base of the checks that hold a line parameter of paths and texts against a minimum or a maximum.
class GOVLineLimitCheck : public GOVFindSelected<GOVAt::kPath | GOVAt::kText> {
 public:
  // The values are used as numbers: kBounds is indexed by the distance from kMinimum, and old
  // entries are compared with kMinimum.
  enum Bound : std::int32_t { kMinimum = 1, kMaximum };
  GString GetDescription() const override;

 protected:
  // Just stores the values. The derived constructors call Ready() themselves, once the base is
  // built.
  GOVLineLimitCheck(const GOVIdentity& card, double limit, Bound bound)
      : GOVFindSelected(card), limit_(limit), bound_(bound) {}
  void LimitFields(GOVFields& f, const char* key);
  // Turns the demand into its violation. Both operators leave out equality, so a value equal to
  // the limit is allowed: with a minimum of 1, a width of 0.5 fails and 1 passes.
  GComparatorBase::Operator GetFailing() const {
    return bound_ == kMinimum ? GComparatorBase::Less : GComparatorBase::Greater;
  }
  // Static because it works from the entry and the two given texts alone; the current limit and
  // bound play no part.
  static void PutOldEntry(GOVOldEntry& entry, const GText& less, const GText& more);

  double limit_;
  Bound bound_;

 private:
  // Must keep the order of Bound: minimum first, then maximum.
  static inline const GText kBounds[] = {{472117, "minimum"}, {472118, "maximum"}};
};

// Reports strokes that are too thin or too thick on the page.
class GOVCheckLineWidth final : public GOVClass<GOVCheckLineWidth, GOVLineLimitCheck> {
 public:
  explicit GOVCheckLineWidth(double width = 1, Bound bound = kMinimum);

 private:
  void Fields(GOVFields& f) override { LimitFields(f, "LineWidth"); }
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override { PutOldEntry(entry, kOldLess, kOldMore); }

  static inline const GText kName{492370, "Check line weight"};
  static inline const GText kDescription{492371, "Check %1 line weight"};
  // One finding covers both bounds, because the comparator is filled in. The old texts below have
  // it fixed in the wording, so they come as a pair.
  static inline const GText kFinding{4308435, "Line weight is %Comparator% %ReferenceLineWidth%"};
  static inline const GText kOldLess{308435, "Line weight is less than %1 pt"};
  static inline const GText kOldMore{308436, "Line weight is more than %1 pt"};
};

// Reports paths and texts whose flatness tolerance is too low or too high.
class GOVCheckFlatness final : public GOVClass<GOVCheckFlatness, GOVLineLimitCheck> {
 public:
  // A limit of 0 as minimum asks for values below zero, so a useful check needs other arguments.
  explicit GOVCheckFlatness(double flatness = 0, Bound bound = kMinimum);

 private:
  void Fields(GOVFields& f) override { LimitFields(f, "Flatness"); }
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override { PutOldEntry(entry, kOldLess, kOldMore); }

  static inline const GText kName{492400, "Check flatness"};
  static inline const GText kDescription{492401, "Check %1 flatness"};
  static inline const GText kFinding{4308437, "Flatness is %Comparator% %ReferenceFlatness%"};
  static inline const GText kOldLess{308437, "Flatness is less than %1"};
  static inline const GText kOldMore{308438, "Flatness is more than %1"};
};
