/*
 * Declares the resolution check around a single condition object, which filters the images, tests
 * the resolution and describes itself. The message has two forms, for one limit and for a range,
 * and a change of fields selects between them.
 */
#pragma once

#include "PDFObjectActions/support/images/GOVImageConditions.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports images, inline ones too, that are placed at a resolution which meets the condition.
class GOVCheckImageResolution final : public GOVClass<GOVCheckImageResolution, GOVDefaultCheck> {
 public:
  using Condition = GOVResolutionCondition;
  // The upper limit matters only for range relations and can be left out for the others.
  GOVCheckImageResolution(Condition::ImageKind kind, Condition::Relation relation, std::int32_t limit,
                          std::int32_t upperLimit = kUpperLimit);
  GString GetDescription() const override { return condition_.Describe(kWithLimit, kWithRange); }
  void CheckImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override;
  // CreateMessages fills different placeholders for each form, so both must go by IsRange.
  void FieldsChanged() override { SetFinding(condition_.IsRange() ? kInRange : kCompared); }
  std::int32_t VariantID() const override;
  void CreateMessages() override;
  GString GetSought() const override { return {}; }  // its messages tell all; the upper limit may be idle

  // kGeneralID is also what VariantID returns when the ID does not tell kind and relation.
  static constexpr std::int32_t kUpperLimit = 300, kGeneralID = 4781;
  static inline const GText kName{473880, "Check resolution"};
  static inline const GText kWithLimit{473881, "Check if resolution of %1 is %2 %3"};
  static inline const GText kWithRange{473882, "Check if resolution of %1 is %2 %3 and %4"};
  static inline const GText kCompared{4301182, "Resolution of %ImageType% is %Comparator% %ReferenceResolution% ppi"};
  static inline const GText kInRange{
      4301183, "Resolution of %ImageType% is %Comparator% %ReferenceResolutionLow% and %ReferenceResolutionHigh% ppi"};
  static inline const GText kStrictlyBetween{4310985, "strictly between"}, kBetween{4310986, "between"};
  // Indexed by image kind, so the order must follow that enumeration.
  static inline const GText kKinds[] = {
      {4309503, "image"}, {4309504, "color or grayscale image"}, {4309505, "1-bit image"}};

  Condition condition_;
};
