/*
 * Reads an old report step by step into lists of messages. A question about a message runs
 * InterpretNext until the list is long enough or nothing is left; meanwhile visitors and system
 * records put their messages back into this object, which sorts them by kind.
 */
#include "ReportGenerationLayer/version1/GOInterpreteDBtoLibMessages.h"

#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "ReportGenerationLayer/version1/GODBSystemRecords.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOInterpreteDBtoLibMessages::GOInterpreteDBtoLibMessages(const GADoc& report)
    : database_(report, false), ids_(database_.ListVisitorIDs()) {}

std::vector<GODBMessageRecord>& GOInterpreteDBtoLibMessages::ListOf(Kind kind) {
  return kind == Kind::kFixed ? fixes_ : kind == Kind::kWarning ? warnings_ : errors_;
}

// The sequence number runs across all three lists, because it counts the messages of an ID
// whatever their kind.
void GOInterpreteDBtoLibMessages::Append(Kind kind, const GString& text, std::int32_t count, const Place* place) {
  ListOf(kind).push_back(
      {kind, visitorID_, text, place ? place->page : -1, place ? place->box : GRect(), count, 0, sequence_++});
}

// With three IDs, steps 0 to 2 interpret them, step 3 the single error, and the next call returns
// false. True means a step was taken, even if it gave no message.
bool GOInterpreteDBtoLibMessages::InterpretNext() {
  if (nextID_ > ids_.GetCount()) return false;
  const GODBInterpreterScope current(*this);
  sequence_ = 0;
  if (nextID_++ == ids_.GetCount()) {
    visitorID_ = -1;
    InterpretSingleError(*this, database_);
    return true;
  }
  visitorID_ = ids_[nextID_ - 1];
  const std::unique_ptr<GOVisitorBase> visitor = GOVisitorRegistry::CreateByID(visitorID_);
  if (visitor ? visitor->GetVisitorFamily() == GOVFamily::kInform : !IsSystemRecordID(visitorID_)) return true;
  GrReportDataV1 data(database_, visitorID_, 0);
  if (!visitor) {
    InterpretSystemRecords(*this, data, visitorID_);
  } else if (CanVisitorReadEntries(*visitor, data)) {
    visitor->InterpretRecord(data);
  }
  return true;
}

// A negative index skips the loop and is refused at the end.
bool GOInterpreteDBtoLibMessages::HasMessage(Kind kind, std::int32_t index) {
  while (std::ssize(ListOf(kind)) <= index) {
    if (!InterpretNext()) return false;
  }
  return index >= 0;
}

std::int32_t GOInterpreteDBtoLibMessages::CountMessages(Kind kind) {
  while (InterpretNext()) {
  }
  return static_cast<std::int32_t>(ListOf(kind).size());
}

std::optional<GODBReadoutMessage> GOInterpreteDBtoLibMessages::GetMessage(Kind kind, std::int32_t index) {
  if (!HasMessage(kind, index)) return std::nullopt;
  const GODBMessageRecord& record = ListOf(kind)[index];
  GODBReadoutMessage message{record.kind, record.visitorID, record.text, record.count};
  const GODBInterpreterScope current(*this);
  // The single error has the ID -1 and no entry to count objects in.
  if (record.visitorID >= 0)
    message.link = GrReportDataV1::CountSubArray(GrReportDataV1(database_, record.visitorID, record.sequence));
  return message;
}
