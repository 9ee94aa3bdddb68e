#pragma once

#include <set>

#include "PDFObjectActions/support/state/GOVGroupsAround.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Lets the fill and the stroke of elements overprint or knock out.
class GOVChangeOverprint final : public GOVClass<GOVChangeOverprint, GOVDefaultChange> {
 public:
  enum Request : std::int32_t { kKnockout = 0, kOverprint = 2, kLeave = 999 };
  // Only the words in the report differ: black or white text has to be selected in front. The numbers are the IDs.
  enum Mode : std::int32_t { kGeneral = 1003, kBlackText = 1016, kWhiteText = 1017 };

  explicit GOVChangeOverprint(Request fill = kOverprint, Request stroke = kOverprint, Mode mode = kGeneral);
  GString GetDescription() const override;
  Result ChangeElement(GOElement& element) override;
  void EndRun() override { mixedGroups_.Reset(), groups_.Reset(); }
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;
  // Whether a side begins to overprint, or one in a spot colour.
  bool Starts(GOElement& element, bool inSpotInk) const;
  bool StopBlending(GOElement& element);
  bool Isolate(GOForm& group);

  Request fill_, stroke_;
  GOVWork<std::set<std::uint32_t>> mixedGroups_;  // those that can't be isolated
  GOVWork<GOVGroupsAround> groups_;
};
