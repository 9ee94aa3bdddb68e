/*
 * Declares a check whose settings are kept in one tagging object, from which its stored fields,
 * messages and selector are all derived.
 */
#pragma once

#include "PDFObjectActions/support/colour/GOVICCTagging.h"
#include "PDFObjectActions/support/colour/GOVSideMode.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports objects whose colours are not tagged with ICC profiles in the way that is asked for.
class GOVCheckICCTag final : public GOVClass<GOVCheckICCTag, GOVDefaultCheck> {
 public:
  using CheckType = GOVICCTagging::CheckType;

  // Covers both fills and strokes; a caller that wants other sides has to use the constructor
  // below.
  explicit GOVCheckICCTag(CheckType type = GOVICCTagging::kTagged, const GCICCProfileRef& profile = {})
      : GOVCheckICCTag(type, kGOVFillsAndStrokes, profile) {}
  GOVCheckICCTag(CheckType type, GOVSideMode sides, const GCICCProfileRef& profile);

  GString GetDescription() const override;
  void CheckPath(GOPath&) override;
  void CheckText(GOText&) override;
  void CheckImageInterface(GOImageInterface&) override;
  void CheckShading(GOShading&) override;

 private:
  // Reading and writing is left to the tagging object, so a new setting belongs there.
  void Fields(GOVFields& f) override { tagging_.Fields(f, GetVisitorID(), 3); }
  void FieldsChanged() override;
  // The constant is set for every type, though only the finding about a given profile shows it.
  void CreateMessages() override { Constant("ICCProfileDescription", tagging_.description); }
  void InterpretEntry(GOVOldEntry& entry) override;

  GOVICCTagging tagging_;
};
