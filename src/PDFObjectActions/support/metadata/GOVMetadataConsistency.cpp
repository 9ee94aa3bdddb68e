/*
 * Compares the Info dictionary of a document with its XMP metadata and tells for an entry whether
 * the values differ, one side lacks it or XMP holds the wrong type. FindDifferences and Differs
 * share the judges below. These read both sides from the document, drop entries about which
 * neither side says anything, and leave the question of a missing counterpart to JudgeGap, which
 * applies `location`. An empty Verdict means that there is nothing to report. Keywords, authors
 * and Trapped have judges of their own, as they are not a single text on both sides.
 */
#include "PDFObjectActions/support/metadata/GOVMetadataConsistency.h"

#include <algorithm>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "PDFObjectActions/support/metadata/GOVMetadataTexts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

namespace {
namespace Consistency {

using Rules = GOVMetadataConsistency;
using Verdict = std::optional<Rules::Problem>;
using Equality = bool (*)(const GString&, const GString&);

const GText kCreationDate{4302012, "Creation Date"};
const GText kModificationDate{4302013, "Modification Date"};
const GText kTrapped{4302020, "Trapped"};

bool AreSameText(const GString& a, const GString& b) { return a == b; }

// Takes the text by value, as it turns the separators into semicolons in place. Since spaces
// separate too, a keyword of two words such as "offset print" is compared as "offset" and "print".
GTable<GString> SplitKeywords(GString text) {
  for (const char separator : {',', '"', '\'', ' '}) text.ReplaceChar(0, separator, ';');
  GTable<GString> words;
  text.Split(GString(";"), words, false);
  return words;
}

// Order and repetition count: "red;blue" and "blue;red" are not the same.
bool AreSameKeywords(const GString& a, const GString& b) {
  return std::ranges::equal(SplitKeywords(a), SplitKeywords(b));
}

// Two dates are compared as dates when both can be parsed, so that different spellings may still
// agree. If even one can't be, the texts themselves have to be equal.
bool AreSameDate(const GString& a, const GString& b) {
  const auto parse = [](const GString& text, GDateTime& date) {
    return date.FromPDFString(GBuffer::FromStdString(text.ToUTF8())) != 0;
  };
  GDateTime first, second;
  return parse(a, first) && parse(b, second) ? first == second : a == b;
}

// With kInInfo an entry may be missing from XMP, with kInXMP it may be missing from Info, with
// kInBoth from neither. kInPredefinedXMP complains about a gap in XMP but not about one in Info.
// When both flags are false there is no gap.
Verdict JudgeGap(const Rules& rules, bool isOnlyInInfo, bool isOnlyInXMP) {
  if (!rules.checkStandardList) return {};
  if (isOnlyInInfo && rules.location != Rules::kInInfo) return Rules::kMissingFromXMP;
  if (isOnlyInXMP && (rules.location == Rules::kInBoth || rules.location == Rules::kInInfo))
    return Rules::kMissingFromInfo;
  return {};
}

// A wrong type in XMP comes first, and neither it nor a difference of values depends on
// checkStandardList or `location`; these two matter for gaps alone. `areEqual` is looked at only
// when both sides have the entry, so callers may compute it from values that were never filled.
Verdict Judge(const Rules& rules, bool isInInfo, std::int32_t xmpStatus, bool areEqual) {
  if (xmpStatus == GOXMPMetadata::kBadPath) return Rules::kWrongXMPType;
  const bool isInXMP = xmpStatus == GOXMPMetadata::kFound;
  if (isInInfo && isInXMP) return areEqual ? Verdict() : Rules::kValuesDiffer;
  return JudgeGap(rules, isInInfo, isInXMP);
}

// Some programs write all properties, also those without a value; such a one lacks no counterpart in Info. Validators
// of PDF/A-1 look for the counterparts of empty entries of Info, though.
bool IsToldByInfo(const Rules& rules, bool isInInfo, const GString& info) {
  return isInInfo && (!info.IsEmpty() || rules.location == Rules::kInPredefinedXMP);
}

Verdict JudgeEntry(const Rules& rules, GODocument& document, const GInternedName& key, Equality areEqual) {
  GString info, xmp;
  const bool isInInfo = document.ReadInfoEntry(key, info);
  const std::int32_t status = document.ReadXMPInfoEntry(key, xmp);
  // A wrong type counts as something told, else it would go unreported when Info has no such
  // entry.
  const bool isToldByXMP = status != GOXMPMetadata::kAbsent && (status != GOXMPMetadata::kFound || !xmp.IsEmpty());
  if (!IsToldByInfo(rules, isInInfo, info) && !isToldByXMP) return {};
  // Judge gets isInInfo, not what IsToldByInfo answered. An empty Title in Info beside "Report" in
  // XMP is thus a difference of values, not an entry missing from Info.
  return Judge(rules, isInInfo, status, areEqual(info, xmp));
}

// XMP has them twice, as a list and as a text. One that says the same is enough, but PDF/A-1 asks for the text.
Verdict JudgeKeywords(const Rules& rules, GODocument& document) {
  GString info;
  const bool isInInfo = document.ReadInfoEntry("Keywords"_name, info);
  const GOXMPMetadata* xmp = document.GetXMPSnapshot();
  GString text;
  const bool hasText = xmp && xmp->GetText(GOXMPSchema::kPDF, "Keywords", text) == GOXMPMetadata::kFound;
  // A list alone does not help here: keywords in Info are then reported as missing from XMP, and
  // without any in Info there is nothing to say.
  if (!hasText && rules.location == Rules::kInPredefinedXMP) return JudgeGap(rules, isInInfo, false);
  const Verdict verdict = JudgeEntry(rules, document, "Keywords"_name, AreSameKeywords);
  // The text can only excuse a list with other values. A list of the wrong type or a gap stays
  // reported even if the text agrees with Info.
  return verdict == Rules::kValuesDiffer && hasText && AreSameKeywords(info, text) ? Verdict() : verdict;
}

// Answers up to two verdicts, since a document can have too many authors and also name another one
// in Info. Some of them may be empty, so callers have to test each.
std::vector<Verdict> JudgeAuthors(const Rules& rules, GODocument& document) {
  GTable<GString> creators;
  const std::int32_t status = document.ReadXMPInfoEntryList("Author"_name, creators);
  if (status == GOXMPMetadata::kBadPath) return {Rules::kWrongXMPType};
  GString author;
  const bool isTold = IsToldByInfo(rules, document.ReadInfoEntry("Author"_name, author), author);
  // A list of nothing but empty names is treated like none when Info is silent as well.
  const bool isNamed = std::ranges::any_of(creators, [](const GString& creator) { return !creator.IsEmpty(); });
  if (creators.IsEmpty() || !isTold) return {JudgeGap(rules, isTold, isNamed && !isTold)};
  // The first creator alone is enough: "Ann" in Info agrees with the list "Ann", "Bob". Where
  // several authors are allowed, an Info entry that splits into exactly that list, in that order,
  // agrees too.
  const bool areSame =
      creators[0] == author ||
      (rules.allowMultipleAuthors && std::ranges::equal(GODocument::SplitInfoList(author), creators));  // all of them
  return {!rules.allowMultipleAuthors && creators.GetCount() > 1 ? Rules::kSeveralAuthors : Verdict(),
          areSame ? Verdict() : Rules::kValuesDiffer};
}

// Both states start as unknown, so that the comparison has defined values even if a side has no
// entry. For PDF/A-1 a state that XMP lacks is no gap, but one that it does have is still
// compared.
Verdict JudgeTrapped(const Rules& rules, GODocument& document) {
  GODocument::TrappedState info = GODocument::kTrappedUnknown, xmp = GODocument::kTrappedUnknown;
  const bool isInInfo = document.GetInfoTrapped(info);
  const std::int32_t status = document.GetXMPTrapped(xmp);
  if (rules.location == Rules::kInPredefinedXMP && status == GOXMPMetadata::kAbsent) return {};
  return Judge(rules, isInInfo, status, info == xmp);
}

}  // namespace Consistency
}  // namespace

void GOVMetadataConsistency::Fields(GOVFields& f) {
  f("CheckStandardList", 1, checkStandardList);
  f("Location", 2, location);
  f("AllowMultipleAuthors", 3, allowMultipleAuthors, 2, true);
}

// The differences come in the order of the calls below. There can be ten for the nine entries, as
// the author may add two.
std::vector<GOVMetadataConsistency::Difference> GOVMetadataConsistency::FindDifferences(GODocument& document) const {
  std::vector<Difference> differences;
  const auto note = [&](const Consistency::Verdict& verdict, const GText& name) {
    if (verdict) differences.push_back({*verdict, name});
  };
  const auto compare = [&](const GInternedName& key, const GText& name, Consistency::Equality areEqual) {
    note(Consistency::JudgeEntry(*this, document, key, areEqual), name);
  };
  compare("Subject"_name, GOVMetadataTexts::kSubject, Consistency::AreSameText);
  compare("Creator"_name, GOVMetadataTexts::kCreator, Consistency::AreSameText);
  note(Consistency::JudgeKeywords(*this, document), GOVMetadataTexts::kKeywords);
  compare("Producer"_name, GOVMetadataTexts::kProducer, Consistency::AreSameText);
  compare("Title"_name, GOVMetadataTexts::kTitle, Consistency::AreSameText);
  for (const Consistency::Verdict& verdict : Consistency::JudgeAuthors(*this, document))
    note(verdict, GOVMetadataTexts::kAuthor);
  compare("CreationDate"_name, Consistency::kCreationDate, Consistency::AreSameDate);
  compare("ModDate"_name, Consistency::kModificationDate, Consistency::AreSameDate);
  note(Consistency::JudgeTrapped(*this, document), Consistency::kTrapped);
  return differences;
}

bool GOVMetadataConsistency::Differs(GODocument& document, const GInternedName& key) const {
  if (key == "Keywords"_name) return Consistency::JudgeKeywords(*this, document).has_value();
  if (key == "Author"_name) {
    return std::ranges::any_of(Consistency::JudgeAuthors(*this, document),
                               [](const Consistency::Verdict& verdict) { return verdict.has_value(); });
  }
  // Texts are compared as they stand, which is why dates don't belong here: two spellings of one
  // moment would differ.
  return Consistency::JudgeEntry(*this, document, key, Consistency::AreSameText).has_value();
}
