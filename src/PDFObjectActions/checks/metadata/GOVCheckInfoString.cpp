/*
 * Compares one entry of the document's metadata with a reference text, either plainly or as a
 * regular expression. Fields reads and writes the settings, including those of the first version,
 * and FieldsChanged and CreateMessages fit the wording to them. CheckDocument runs the comparison
 * through GOVMetadataSource::TestEntry and fills in the values that matched. A second kind of the
 * same class is fixed to looking for PDFWriter as the producer.
 */
#include "PDFObjectActions/checks/metadata/GOVCheckInfoString.h"

#include "PDFObjectActions/support/metadata/GOVMetadataTexts.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {
namespace InfoString {

const GText kName{410551, "Check document info"};
const GText kNameForPDFWriter{410550, "Check if document is produced by PDFWriter"};
const GText kDescription{410552, "Check document %1"};
const GText kFindingWithoutText{4309490, "Document %InfoType% %Comparator%"};
const GText kFinding{4309491, "Document %InfoType% %Comparator% : %ReferenceInfo%"};
const GText kIsEmpty{4309492, "is empty"}, kIsNotEmpty{4309493, "is not empty"};
const GText kComparators[] = {
    {4309494, "equals"}, {4309495, "does not equal"}, {4309496, "contains"}, {4309497, "does not contain"}};
const GText kMatches{4309596, "matches regular expression"};
const GText kDoesNotMatch{4309597, "does not match regular expression"};
const GText kReadout{410549, "Document %1 %2: %3"}, kReadoutWithoutText{410553, "Document %1 %2"};
const GText kIsNotEmptyReadout{492175, "is not empty"};
const GText kPDFWriterReadout{301016, "Document is produced by Adobe PDFWriter"};
const GText kOldestReadout{301126, "Document %1 is incorrect"};

constexpr char kPDFWriterText[] = "PDFWriter";
// These are tags of stored fields and most are numbered by position, from kFirstTextTag as 2 to
// kTextTag as 7. A new name in the middle would shift those after it and make saved settings
// unreadable.
enum Tag : std::int32_t { kIndexTag = 1, kFirstTextTag, kMatchCaseTag, kTypeTag, kUnusedTag, kOperationTag, kTextTag };
enum OldTag : std::int32_t { kOldTextTag = 16, kOldOperationTag, kOldIndexTag = 19, kOldTypeTag };

// Must hold before operation - kEquals is used as an index, because the operation may come from
// stored data.
bool IsKnown(GOVCheckInfoString::Operation operation) {
  return operation >= GOVCheckInfoString::kEquals && operation <= GOVCheckInfoString::kDoesNotContain;
}
// Tells the operations that look for the text from their negations. The wording for an empty text
// and the value shown in a finding depend on it.
bool IsPositive(GOVCheckInfoString::Operation operation) {
  return operation == GOVCheckInfoString::kEquals || operation == GOVCheckInfoString::kContains;
}
GOVMetadataSource::InfoType TypeOf(GOVMetadataSource::InfoIndex index) {
  const GOVMetadataSource::InfoEntry* entry = GOVMetadataSource::FindEntry(index);
  // An unknown index gives the zero value of the type, which callers pass on to FindEntry or
  // EntryOf.
  return entry ? entry->type : GOVMetadataSource::InfoType();
}
// The title stands for what is none of them.
const GOVMetadataSource::InfoEntry& EntryOf(GOVMetadataSource::InfoType type) {
  const GOVMetadataSource::InfoEntry* entry = GOVMetadataSource::FindEntry(type);
  return entry ? *entry : *GOVMetadataSource::FindEntry(GOVMetadataSource::kTitle);
}

}  // namespace InfoString
}  // namespace

GOVCheckInfoString::GOVCheckInfoString(GOVMetadataSource::InfoType type, Operation operation, bool matchCase,
                                       const GString& text, GOVMetadataSource::Location readFrom, bool useRegex)
    : GOVClass({.name = InfoString::kName,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .version = 2}),
      type_(type),
      operation_(operation),
      matchCase_(matchCase),
      text_(text),
      readFrom_(readFrom),
      useRegex_(useRegex) {
  Ready();
}

GOVCheckInfoString::GOVCheckInfoString(Kind kind, GOVMetadataSource::InfoIndex index, const GString& text,
                                       bool matchCase)
    : GOVCheckInfoString(InfoString::TypeOf(index), kContains, matchCase, text) {
  kind_ = kind;
  // The other constructor has already called Ready() while kind_ was not yet set, so it is called
  // again for the name to follow the kind.
  Ready();
}

void GOVCheckInfoString::Fields(GOVFields& f) {
  // This kind ignores the stored settings and puts its fixed ones back. matchCase_ is not among
  // them and keeps its value.
  if (f.IsReading() && kind_ == kPDFWriter) {
    type_ = GOVMetadataSource::kProducer, operation_ = kContains, text_ = GString(InfoString::kPDFWriterText);
    readFrom_ = GOVMetadataSource::kMostRecent, useRegex_ = false;
    return;
  }
  f("ExactMatch", InfoString::kMatchCaseTag, matchCase_);
  f("InfoType", InfoString::kTypeTag, type_, 2);
  f("Operation", InfoString::kOperationTag, operation_, 2, kContains);
  f("CompareString", InfoString::kFirstTextTag, text_);
  f("ReadFrom", 8, readFrom_, 3);
  f("RegularExpression", 9, useRegex_, 4);
  if (f.IsReading()) ReadFields(f);
  if (!f.IsWriting()) return;
  // Repeats the settings in the form of the first version, with the index in place of the type and
  // the text under its second tag.
  f.GetTarget().SetLong(InfoString::kIndexTag, InfoString::EntryOf(type_).index);
  f.GetTarget().SetString(InfoString::kUnusedTag, GString());
  f.GetTarget().SetString(InfoString::kTextTag, text_);
}

// The entry and the text are stored twice: as the first version had them, and anew.
void GOVCheckInfoString::ReadFields(GOVFields& f) {
  GOVMetadataSource::InfoIndex index = GOVMetadataSource::kProducerIndex;
  f(InfoString::kIndexTag, index);
  // The type is used only if it was stored and is known. Otherwise it is derived from the index,
  // which starts out as the producer.
  if (!f.Has(InfoString::kTypeTag) || !GOVMetadataSource::FindEntry(type_)) type_ = InfoString::TypeOf(index);
  // Keeps the value within the range that the tables of comparators can be indexed with.
  if (!InfoString::IsKnown(operation_)) operation_ = kEquals;
  GString text;
  f(InfoString::kTextTag, text, 2);
  // The newer copy of the text wins, but an empty one leaves the text read from kFirstTextTag in
  // place.
  if (!text.IsEmpty()) text_ = text;
}

void GOVCheckInfoString::FieldsChanged() {
  SetName(kind_ == kPDFWriter ? InfoString::kNameForPDFWriter : InfoString::kName);
  // Without a reference text there is nothing to show after the colon, so a shorter finding is
  // used.
  SetFinding(text_.IsEmpty() ? InfoString::kFindingWithoutText : InfoString::kFinding);
}

GString GOVCheckInfoString::GetDescription() const {
  return kind_ == kPDFWriter ? GetName() : InfoString::kDescription.Format(InfoString::EntryOf(type_).indexWord);
}

const GText& GOVCheckInfoString::GetComparator() const {
  // With an empty text, equals and contains are both worded as "is empty", and their negations as
  // "is not empty". This comes first, so it holds for regular expressions too.
  if (text_.IsEmpty()) return InfoString::IsPositive(operation_) ? InfoString::kIsEmpty : InfoString::kIsNotEmpty;
  if (useRegex_ && operation_ == kEquals) return InfoString::kMatches;
  if (useRegex_ && operation_ == kDoesNotEqual) return InfoString::kDoesNotMatch;
  // Needs a known operation, which CreateMessages tests before the call. A regular expression with
  // contains or its negation also gets its wording here.
  return InfoString::kComparators[operation_ - kEquals];
}

void GOVCheckInfoString::CreateMessages() {
  const GText& label = InfoString::EntryOf(type_).label;
  // This finding has a text of its own and needs the label separately from the usual one.
  Message(GOVMetadataTexts::kInconsistent).Constant("InfoType", label);
  Constant("InfoType", label);
  if (InfoString::IsKnown(operation_)) Constant("Comparator", GetComparator());
  // A negated comparison has no matching value to show, so the reference text is fixed here. For
  // the others CheckDocument supplies the value with each finding.
  if (!InfoString::IsPositive(operation_)) Constant("ReferenceInfo", text_);
}

void GOVCheckInfoString::CheckDocument(GODocument& document) {
  const GOVMetadataSource::InfoEntry* entry = GOVMetadataSource::FindEntry(type_);
  if (!entry || !InfoString::IsKnown(operation_)) return;
  // Indexed by operation - kEquals, so the order must be that of Operation: equals, does not
  // equal, contains, does not contain.
  constexpr GOVTextCompare::Operation kComparisons[] = {GOVTextCompare::kEquals, GOVTextCompare::kDoesNotEqual,
                                                        GOVTextCompare::kContains, GOVTextCompare::kDoesNotContain};
  GTable<GString> matched;
  const GOVMetadataSource::Answer answer =
      GOVMetadataSource::TestEntry(document, entry->key, readFrom_, [&](const GString& value) {
        return GOVTextCompare::CompareText(value, text_, matchCase_, kComparisons[operation_ - kEquals], useRegex_,
                                           &matched);
      });
  // Metadata that disagrees gets its own finding and then leaves at the next line, as the answer
  // is not kYes.
  if (answer == GOVMetadataSource::kInconsistent) Finding(GOVMetadataTexts::kInconsistent);
  if (answer != GOVMetadataSource::kYes) return;
  // Created before the return below, so that negated comparisons are reported as well, with the
  // constant text from CreateMessages.
  GOVFinding finding = Finding();
  if (!InfoString::IsPositive(operation_)) return;
  // Several matches are shown as a list and a single one by itself. If the comparison noted none,
  // the reference text takes their place.
  finding.Value("ReferenceInfo",
                matched.GetCount() > 1 ? GOVValue(matched) : GOVValue(matched.IsEmpty() ? text_ : matched[0]));
}

GString GOVCheckInfoString::DescribeStoredEntry(const GOVOldEntry& entry) {
  const auto operation = static_cast<Operation>(entry.GetInteger(InfoString::kOldOperationTag));
  const GText& word =
      InfoString::EntryOf(static_cast<GOVMetadataSource::InfoType>(entry.GetInteger(InfoString::kOldTypeTag))).word;
  const GString text = entry.GetText(InfoString::kOldTextTag);
  // Handled before the verbs are needed, so an unknown operation is worded here as "is not empty".
  if (text.IsEmpty()) {
    return InfoString::kReadoutWithoutText.Format(
        word, InfoString::IsPositive(operation) ? GOVMetadataTexts::kIsEmpty : InfoString::kIsNotEmptyReadout);
  }
  const GText verbs[] = {GOVMetadataTexts::kEquals, GOVMetadataTexts::kDoesNotEqual, GOVMetadataTexts::kContains,
                         GOVMetadataTexts::kDoesNotContain};
  // An unknown operation leaves the place of the verb empty instead of reading past the table.
  return InfoString::kReadout.Format(
      word, InfoString::IsKnown(operation) ? verbs[operation - kEquals].ToString() : GString(), text);
}

void GOVCheckInfoString::InterpretEntry(GOVOldEntry& entry) {
  // An operation of -1 leads to the oldest wording, which is a fixed sentence for PDFWriter or
  // else names the entry found by its index.
  if (entry.GetInteger(InfoString::kOldOperationTag) != -1) return entry.Put(DescribeStoredEntry(entry));
  if (kind_ == kPDFWriter) return entry.Put(InfoString::kPDFWriterReadout.ToString());
  const auto index = static_cast<GOVMetadataSource::InfoIndex>(entry.GetInteger(InfoString::kOldIndexTag));
  entry.Put(InfoString::kOldestReadout.Format(InfoString::EntryOf(InfoString::TypeOf(index)).indexWord));
}

// Registers two presets. The first has kEquals with an empty text and is thus worded as the
// producer being empty, and the second is the fixed search for PDFWriter.
const GOVRegistration<GOVCheckInfoString> kRegisterCheckInfoString([](auto add) {
  add(GOVMetadataSource::kProducer, GOVCheckInfoString::kEquals, false, GString());
  add(GOVCheckInfoString::kPDFWriter, GOVMetadataSource::kProducerIndex, GString(InfoString::kPDFWriterText), false);
});
