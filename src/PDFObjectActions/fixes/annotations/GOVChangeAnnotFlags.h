/*
 * Declares two changes of annotation flags that differ in what they let the user choose: any bits
 * with a direction, or just whether to print. Each passes its choices through Fields, and the
 * second also words its finding by them.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Sets flags of annotations, or clears them.
class GOVChangeAnnotFlags final : public GOVClass<GOVChangeAnnotFlags, GOVDefaultChange> {
 public:
  // The defaults change nothing: clearing no bits leaves the flags as they were.
  explicit GOVChangeAnnotFlags(std::int32_t flags = 0, bool set = false);
  Result ChangeAnnotation(GOAnnotation& annotation) override;

 private:
  void Fields(GOVFields& f) override {
    f("FlagBits", 1, flags_);
    f("Set", 2, set_);
  }

  static inline const GText kName{492695, "Change annotation flags"};
  static inline const GText kFinding{4309526, "Changed annotation flags"};

  std::int32_t flags_;
  bool set_;
};

// Has annotations printed, or not.
class GOVChangeAnnotPrintSetting final : public GOVClass<GOVChangeAnnotPrintSetting, GOVDefaultChange> {
 public:
  explicit GOVChangeAnnotPrintSetting(bool print = true);
  Result ChangeAnnotation(GOAnnotation& annotation) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override { f("SetPrint", 1, print_); }
  // Fills the placeholder in kFinding, so that the finding reads "Changed annotation to printing"
  // or "to non-printing".
  void CreateMessages() override { Constant("AnnotPrintSetting", print_ ? kPrinting : kNonPrinting); }

  static inline const GText kName{492690, "Change annotations' print setting"};
  static inline const GText kFinding{4308490, "Changed annotation to %AnnotPrintSetting%"};
  static inline const GText kPrinting{4309400, "printing"};
  static inline const GText kNonPrinting{4309401, "non-printing"};
  static inline const GText kOldPrinting{308490, "Changed annotation to print"};
  static inline const GText kOldNonPrinting{308491, "Changed annotation to non-printing"};
  // Marks the value in old records that InterpretRecord reads to choose between the two old texts.
  static constexpr std::int32_t kOldPrintTag = 17;

  bool print_;
};
