/*
 * Declares a check steered by a mask of Test bits. The mask comes from the constructor or from
 * Fields, and CheckEndVisitDocument reads it to decide which of the private helpers to call.
 */
#pragma once

#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

class GOOCProperties;

// Reports that a document has layers, or flaws of their configurations.
class GOVCheckOptionalContent final : public GOVClass<GOVCheckOptionalContent, GOVDefaultCheck>,
                                      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // The values are bits to be combined and are stored with the settings through Fields, so
  // changing one would alter the meaning of saved checks.
  enum Test : std::int32_t {
    kHasLayers = 1,
    kHasProperties = 2,
    kUnnamed = 8,
    kSameNames = 16,
    kMissingFromOrder = 32,
    kUsageApplication = 64,
    kAlternates = 128
  };

  explicit GOVCheckOptionalContent(std::int32_t tests = kHasLayers);
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override;
  void InterpretEntry(GOVOldEntry& entry) override;
  void CheckNames(GOOCProperties& properties);
  void CheckGroupsInOrder(GOOCProperties& properties);
  void CheckUsageApplication(GOOCProperties& properties);

  std::int32_t tests_;
};
