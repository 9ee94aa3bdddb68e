/*
 * Declares a document check with two settings: the state to report and the place to read it from.
 * The state also selects the message word, and the number stored in an old entry selects a
 * readout, both through tables that start at kTrappedUnknown. IsKnown() guards both lookups.
 */
#pragma once

#include "PDFObjectActions/support/metadata/GOVMetadataSource.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document whose trapped flag has the given state.
class GOVCheckTrappedFlag final : public GOVClass<GOVCheckTrappedFlag, GOVDefaultCheck>,
                                  public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckTrappedFlag(GODocument::TrappedState state = GODocument::kNotTrapped,
                               GOVMetadataSource::Location readFrom = GOVMetadataSource::kMostRecent);
  void CheckDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override {
    f("TrappedFlag", 2, state_);
    f("ReadFrom", 3, readFrom_, 3);
  }
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
  // Takes a plain integer because old entries supply numbers that need not be a valid state. Both
  // ends of the range are included.
  static bool IsKnown(std::int32_t state) {
    return state >= GODocument::kTrappedUnknown && state <= GODocument::kNotTrapped;
  }

  static inline const GText kName{410422, "Check document trapped flag"};
  static inline const GText kFinding{4308417, "Document trapped flag is %TrappedFlag%"};
  static inline const GText kInconsistent{4310150, "Trapped flags are inconsistent"};
  // One row for each state from kTrappedUnknown to kNotTrapped, in that order. kReadouts must keep
  // the same order and length, since IsKnown() is the only bounds test for both.
  static inline const GText kStates[] = {{4309439, "Unknown"}, {4309440, "\"True\""}, {4309441, "\"False\""}};
  static inline const GText kReadouts[] = {{308417, "Document trapped flag is Unknown"},
                                           {308418, "Document trapped flag is \"True\""},
                                           {308419, "Document trapped flag is \"False\""}};
  static constexpr std::int32_t kOldStateTag = 16;

  GODocument::TrappedState state_;
  GOVMetadataSource::Location readFrom_;
};
