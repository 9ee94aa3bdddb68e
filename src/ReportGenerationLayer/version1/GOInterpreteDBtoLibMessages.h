#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "ReportDatabaseLayer/version1/GrReportDatabaseV1.h"

// Turns the findings of an old report into lists of errors, warnings and fixes, only as far as it is asked. It is the
// current interpreter while it works on them.
class GOInterpreteDBtoLibMessages final : public GODBInterpreter, GNonCopyable {
 public:
  explicit GOInterpreteDBtoLibMessages(const GADoc& report);

  bool HasMessage(Kind kind, std::int32_t index);
  std::int32_t CountMessages(Kind kind);
  // Its `link` is the number of its objects.
  std::optional<GODBReadoutMessage> GetMessage(Kind kind, std::int32_t index);

  void PutMessage(Kind kind, const GString& text, std::int32_t count, Mode) override { Append(kind, text, count); }
  void PutMessageUncounted(Kind kind, const GString& text, Mode) override { Append(kind, text, 1); }
  void PutPlacedMessage(Kind kind, const GString& text, const Place& place, Mode) override {
    Append(kind, text, 1, &place);
  }
  void PutObjectMessage(Kind kind, const GString& text, std::int32_t count, const Place& place, Mode) override {
    Append(kind, text, count, &place);
  }
  void PutFreeMessage(Kind kind, const GString& text, std::int32_t count, Mode) override { Append(kind, text, count); }
  void PutFreeObjectMessage(Kind kind, const GString& text, std::int32_t count, const Place& place, Mode) override {
    Append(kind, text, count, &place);
  }

  // The readout has no information.
  void SetEntryIndex(std::int32_t) override {}
  void AddInfoItem(std::int32_t, std::int32_t) override {}
  void AddInfoNumber(const GString&, std::int32_t) override {}
  void AddInfoPages(const GString&, const GRangeSet&) override {}
  void AddFontRow(const GString&, std::int32_t, std::int32_t, std::int32_t, std::int32_t, const Place&) override {}
  void AddFontRowText(const GString&, std::int32_t, const GString&, std::int32_t, std::int32_t, const Place&) override {
  }
  void BeginColorEntry(std::int32_t, std::int32_t, const Place&) override {}
  void AddColorItem(std::int32_t, std::int32_t) override {}
  void AddColorText(std::int32_t, const GString&) override {}
  void AddColorNumber(std::int32_t, double, std::int32_t) override {}
  void AddColorNumbers(std::int32_t, const GTable<double>&, std::int32_t) override {}
  void EndColorEntry() override {}
  void AddImageRow(const GODBImageRow&, const Place&) override {}
  void BeginOPIEntry(const GOOpiInfo&, const Place&) override {}
  void AddOPIItem(std::int32_t, std::int32_t) override {}
  void EndOPIEntry() override {}

 private:
  std::vector<GODBMessageRecord>& ListOf(Kind kind);
  void Append(Kind kind, const GString& text, std::int32_t count, const Place* place = nullptr);
  // The entries of one more ID, and at last the single error. False when nothing was left.
  bool InterpretNext();

  GrReportDatabaseV1 database_;
  const GTable<std::int32_t> ids_;
  std::int32_t nextID_ = 0;
  std::int32_t visitorID_ = -1, sequence_ = 0;  // the k-th message of an ID is about its k-th entry
  std::vector<GODBMessageRecord> errors_, warnings_, fixes_;
};
