/*
 * Declares a selector that has one switch for each sign of transparency, and a scope that can
 * narrow it to objects which also overprint or have a spot colour.
 */
#pragma once

#include "PDFObjectActions/support/state/GOVTransparencyScope.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects objects that use transparency; on request only those that also overprint or have a spot colour.
class GOVSelectTransparency final : public GOVClass<GOVSelectTransparency, GOVDefaultSelect> {
 public:
  // Joins only the conditions of the scope with each other; transparency is required in addition,
  // even with CombineAny.
  enum CombineAction : std::int32_t { CombineAll, CombineAny };

  explicit GOVSelectTransparency(bool fillOverprints = false, bool strokeOverprints = false, bool hasSpotColor = false);
  bool CheckSettings(GString& message) const override;
  void ExpandInto(GOVisitorList& list) const override;
  bool SelectElement(GOElement& element) override;
  bool SelectText(GOText& text) override;
  bool SelectImage(GOImage& image) override;
  bool SelectBeginForm(GOForm& form) override;
  bool SelectAnnotation(GOAnnotation& annotation) override;

 private:
  void Fields(GOVFields& f) override;
  // Follows the scope, so one class goes by two IDs.
  std::int32_t VariantID() const override { return scope_.all ? 3143 : 4222; }

  GOVTransparencyScope scope_;
  CombineAction combine_ = CombineAll;
  bool fillAlpha_ = true, strokeAlpha_ = true, softMask_ = true, blendModes_ = true;
  // The last two have an effect only while scope_.all is set.
  bool imageSoftMask_ = true, textKnockout_ = true, groups_ = true, annotations_ = true;
};

template <>
struct GValueType<GOVSelectTransparency::CombineAction> : GValueTypeCode<0xC8F5A3DC> {};
