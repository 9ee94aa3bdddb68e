/*
 * Turns what a run left under its own IDs in an old report into messages for a GODBInterpreter.
 * IsSystemRecordID tells which IDs these are, and InterpretSystemRecords chooses the text and the
 * kind for each; failures are described entry by entry, from their message number, visitor and
 * pages. The single error beside the entries is passed on separately. Two checks look at entries
 * without interpreting them: whether a visitor can read their layouts, and whether one is marked
 * as an error. Messages are put with kAddNothing throughout.
 */
#include "ReportGenerationLayer/version1/GODBSystemRecords.h"

#include <iterator>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "ReportDatabaseLayer/version1/GrReportDatabaseV1.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

// The unsupported objects take a run of IDs from kFirstUnsupportedID on, two for each text in
// kUnsupportedTexts.
enum SystemRecordID : std::int32_t {
  kCriticalFailureID = 0,
  kEditRefusedID = 1,
  kFailureID = 3,
  kFirstUnsupportedID = 7
};
constexpr std::int32_t kSubjectTag = 17;  // a page index or a visitor ID
constexpr std::int32_t kFailureMessageTag = 20, kFailurePagesTag = 21;
constexpr std::uint32_t kFailureResult = 14;
constexpr std::int32_t kGeneralExceptionMessage = 2450;

const GText kCriticalFailureText{301007, "Critical PDF failure on page %1"};
const GText kEditRefusedText{301008, "Not allowed to edit the page content"};
const GText kFailureDuringText{309100, "Failure (%1) occurred during %2"};
const GText kFailureDuringOnPageText{309101, "Failure (%1) occurred during %2 on page %3"};
const GText kFailureOnPageText{309102, "Failure (%1) occurred on page %2"};
const GText kPlainFailureText{309103, "Failure (%1) occurred"};
// Each has two IDs: as a warning, and as an error.
const GText kUnsupportedTexts[] = {
    {308301, "Document contains unsupported shading objects"},
    {308302, "Document contains unsupported Type 3 fonts"},
    {308303, "Document contains unsupported form objects"},
    {308304, "Document contains unsupported uncolored patterns"},
    {308305, "Document contains unsupported colored patterns"},
    {308306, "Document contains unsupported smooth shade patterns"},
};
// With six texts this is 7 + 12 - 1 = 18. A text added at the end of the array extends the range
// by two IDs.
constexpr std::int32_t kLastUnsupportedID = kFirstUnsupportedID + 2 * std::size(kUnsupportedTexts) - 1;

// The parameter is the default and the result in one: it comes back unchanged unless the lookup
// writes to it.
std::int32_t TaggedIntegerOr(const GADict& entry, std::int32_t tag, std::int32_t value) {
  GOGetTaggedInteger(entry, tag, value);
  return value;
}

// The text depends on two things that may be unknown, the visitor's name and the pages; a null
// `pages` means that no page is told. Each of the four combinations has its own format, so that no
// placeholder is left without a value.
GString DescribeOldFailure(const GADict& entry, const GString* pages) {
  GString what = LookupMessage(TaggedIntegerOr(entry, kFailureMessageTag, kGeneralExceptionMessage));
  // The number in the entry may have no text in the message table; the general message then takes
  // its place.
  if (what.IsEmpty()) what = LookupMessage(kGeneralExceptionMessage);
  // Under this ID the subject tag holds a visitor ID. A visitor that isn't found and one without a
  // name are treated alike.
  const GOVisitorBase* visitor = GOVisitorRegistry::FindPrototype(TaggedIntegerOr(entry, kSubjectTag, -1));
  const GString name = visitor ? visitor->GetName() : GString();
  if (name.IsEmpty()) return pages ? kFailureOnPageText.Format(what, *pages) : kPlainFailureText.Format(what);
  return pages ? kFailureDuringOnPageText.Format(what, name, *pages) : kFailureDuringText.Format(what, name);
}

// Puts one message for the selected entry and returns its kind. An exact location takes precedence
// over page ranges, which are read only where there is none.
GODBKind InterpretFailure(GODBInterpreter& interpreter, const GADict& entry) {
  constexpr GODBCountMode kMode = GODBCountMode::kAddNothing;
  // The default is the failing result, so an entry that tells no result counts as an error.
  std::uint32_t result = kFailureResult;
  GOGetTaggedName(entry, GrTag::kResult, result);
  const GODBKind kind = result == kFailureResult ? GODBKind::kError : GODBKind::kWarning;
  const std::int32_t count = TaggedIntegerOr(entry, GrTag::kCount, 0);
  if (GrReportField location; GOGetTaggedLocation(entry, GrTag::kOtherLocation, location)) {
    const GODBPlace place = location.GetPlace();
    const GString page = GString::GStringFromLong(place.page), text = DescribeOldFailure(entry, &page);
    // A count that is missing or at most 1 leads to the message without a number.
    count > 1 ? interpreter.PutFreeObjectMessage(kind, text, count, place, kMode)
              : interpreter.PutPlacedMessage(kind, text, place, kMode);
    return kind;
  }
  GRangeSet ranges;
  GString pages;
  const bool hasPages = GOGetTaggedRangeSet(entry, kFailurePagesTag, ranges);
  ranges.ToString(pages, 1, GString(","), GString("-"));
  // Whether the tag was there decides, not whether the text is empty: without the tag the
  // description mentions no pages.
  const GString text = DescribeOldFailure(entry, hasPages ? &pages : nullptr);
  count > 1 ? interpreter.PutMessage(kind, text, count, kMode) : interpreter.PutMessageUncounted(kind, text, kMode);
  return kind;
}

}  // namespace

// Accepts 0, 1, 3 and 7 to 18. Callers ask this before InterpretSystemRecords, which doesn't check
// the ID again.
bool IsSystemRecordID(std::int32_t id) {
  return id == kCriticalFailureID || id == kEditRefusedID || id == kFailureID ||
         (id >= kFirstUnsupportedID && id <= kLastUnsupportedID);
}

// The ID has to be one that IsSystemRecordID accepts. Whatever isn't handled by the first three
// branches is taken for an unsupported object and used to compute an index into kUnsupportedTexts.
bool InterpretSystemRecords(GODBInterpreter& interpreter, GrReportDataV1& data, std::int32_t id) {
  constexpr GODBCountMode kMode = GODBCountMode::kAddNothing;
  if (id == kCriticalFailureID) {
    GrReportField location;
    // Here the subject tag holds a page index, not a visitor ID as in a failure entry.
    location.pageIndex = TaggedIntegerOr(data, kSubjectTag, 0);
    interpreter.PutFreeMessage(GODBKind::kError, kCriticalFailureText.Format(location.GetPlace().page), 1, kMode);
    return false;
  }
  if (id == kEditRefusedID) {
    interpreter.PutMessageUncounted(GODBKind::kError, kEditRefusedText.ToString(), kMode);
    return false;
  }
  if (id == kFailureID) {
    bool passed = true;
    for (std::int32_t i = 0; i < data.CountEntries(id); ++i) {
      data.SelectEntry(id, i);
      // The call stands on the right of &=, which doesn't short-circuit, so the entries after an
      // error are still interpreted. Without entries the result stays true.
      passed &= InterpretFailure(interpreter, data) != GODBKind::kError;
    }
    return passed;
  }
  // An even distance from the first ID is a warning, an odd one the error with the same text. ID
  // 12 has the distance 5: an error, with text 5 / 2 = 2, the form objects.
  const bool isWarning = (id - kFirstUnsupportedID) % 2 == 0;
  interpreter.PutMessage(isWarning ? GODBKind::kWarning : GODBKind::kError,
                         kUnsupportedTexts[(id - kFirstUnsupportedID) / 2].ToString(),
                         TaggedIntegerOr(data, GrTag::kCount, 0), kMode);
  return isWarning;
}

void InterpretSingleError(GODBInterpreter& interpreter, const GrReportDatabaseV1& database) {
  const GAObject message = database.GetDictionary().Get("NVRL:Norvane_SingleErrorString"_name);
  if (!message.IsNull())
    interpreter.LogMessage(GODBKind::kError, GANumber::FromObject(message).GetInteger(), GODBCountMode::kAddNothing);
}

// Looks at each entry, since a report can hold entries of different versions. One version below 1
// is enough to refuse them all.
bool CanVisitorReadEntries(const GOVisitorBase& visitor, GrReportDataV1& data) {
  const std::int32_t id = visitor.GetVisitorID();
  for (std::int32_t i = data.CountAllEntries(id) - 1; i >= 0; --i) {
    data.SelectAnyEntry(id, i);
    if (GrReportDataV1::GetEntryVersion(data, visitor.GetReportDataVersion()) < 1) return false;
  }
  // The loop has moved the selection, so it is set back to the first entry for the visitor that
  // reads next. After a refusal it stays where the loop stopped.
  data.SelectEntry(id, 0);
  return true;
}

// Reads the raw array and needs neither a visitor nor a known layout. An entry without a result
// isn't an error here, in contrast to InterpretFailure.
bool HasErrorEntry(const GrReportDatabaseV1& database, std::int32_t id) {
  const GAArray entries = database.GetDictionary().GetArray(GrTagKey(static_cast<std::uint32_t>(id)));
  for (std::int32_t i = 0; i < entries.GetCount(); ++i) {
    // Starts anew for each entry, so that one that isn't a dictionary can't inherit the result
    // before it.
    std::uint32_t result = 0;
    if (entries.GetAt(i).Is(kGADict)) GOGetTaggedName(entries.GetDictAt(i), GrTag::kResult, result);
    if (result == kFailureResult) return true;
  }
  return false;
}
