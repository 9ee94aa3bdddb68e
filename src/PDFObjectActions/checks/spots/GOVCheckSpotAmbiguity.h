#pragma once

#include <unordered_set>

#include "PDFObjectActions/support/colour/GOSpotColorList.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports at the end of a document the spot colours that may print on several plates though one ink is meant, or on one
// though two are.
class GOVCheckSpotAmbiguity final : public GOVClass<GOVCheckSpotAmbiguity, GOVDefaultCheck>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  struct Options {
    bool operator==(const Options&) const = default;

    // Without these two only names that are equivalent are reported.
    bool oneLookForAName = true;
    bool oneNameForALook = true;
    bool ignoreSuffixes = false;
    bool ignoreCase = true;
    bool withDeviceN = false;
    GOSpotColorList::EvaluationMethod method = GOSpotColorList::kByValues;
  };
  // What PDF/X and PDF/A ask for; it has an ID of its own.
  static Options StandardOptions() { return {true, false, false, false, true, GOSpotColorList::kByDefinition}; }

  explicit GOVCheckSpotAmbiguity(bool ignoreSuffixes = false);
  explicit GOVCheckSpotAmbiguity(const Options& options);

  void BeginRun() override { work_.Reset(); }
  void EndRun() override { work_.Reset(); }
  void CheckElement(GOElement& element) override;
  // Whether the document is selected or not.
  void EndVisitDocument(GODocument&) override;

 private:
  struct Work {
    std::unique_ptr<GOSpotColorList> colors;
    std::unordered_set<GOColorSpaceRef> spaces;
  };

  void Fields(GOVFields& f) override;
  std::int32_t VariantID() const override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
  void ReportConflicts(const GOSpotColorList& colors);
  void ReportSameLooks(GOSpotColorList& colors);

  Options options_;
  GOVWork<Work> work_;
};
