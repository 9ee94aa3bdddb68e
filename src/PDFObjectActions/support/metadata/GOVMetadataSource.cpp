/*
 * Answers questions about the descriptive entries of a document by reading them from Info, from
 * XMP, or merged, as a Location asks. TestEntry and TestTrapped each supply a way to read one
 * place, and TestAtLocation combines the answers for kBoth and kAny. FindMissingDates builds on
 * TestEntry except for kBoth. The table gives the key and the words for an entry by either of its
 * two numbers.
 */
#include "PDFObjectActions/support/metadata/GOVMetadataSource.h"

#include "PDFObjectActions/support/metadata/GOVMetadataConsistency.h"
#include "PDFObjectActions/support/metadata/GOVMetadataTexts.h"

namespace GOVMetadataSource {
namespace {

// The rows must stay in the order of InfoType, as FindEntry uses the type as a position.
const InfoEntry kInfoEntries[] = {
    {kTitle, kTitleIndex, "Title"_name, GOVMetadataTexts::kTitle, {492160, "title"}, {471356, "title"}},
    {kSubject, kSubjectIndex, "Subject"_name, GOVMetadataTexts::kSubject, {492161, "subject"}, {471357, "subject"}},
    {kAuthor, kAuthorIndex, "Author"_name, GOVMetadataTexts::kAuthor, {492162, "author"}, {471358, "author"}},
    {kKeywords,
     kKeywordsIndex,
     "Keywords"_name,
     GOVMetadataTexts::kKeywords,
     {492163, "keywords"},
     {471360, "keywords"}},
    {kProducer,
     kProducerIndex,
     "Producer"_name,
     GOVMetadataTexts::kProducer,
     {492164, "producer"},
     {471355, "producer"}},
    {kCreator, kCreatorIndex, "Creator"_name, GOVMetadataTexts::kCreator, {492165, "creator"}, {471359, "creator"}},
};

// `read` gets one of the three single locations.
template <class Read, class Test>
Answer TestAtLocation(Location location, const Read& read, const Test& test) {
  // For kBoth the values must be equal before the test counts; then testing one of them is enough.
  // For kAny one side that passes is enough, also for a negative test such as "does not contain".
  if (location == kBoth && read(kInfo) != read(kXMP)) return kInconsistent;
  if (location == kBoth) return test(read(kInfo)) ? kYes : kNo;
  if (location == kAny) return test(read(kInfo)) || test(read(kXMP)) ? kYes : kNo;
  // The range check keeps unknown locations away from `read`, which would take them for the merged
  // entry.
  return location >= kMostRecent && location <= kInfo && test(read(location)) ? kYes : kNo;
}

}  // namespace

Answer TestEntry(GODocument& document, const GInternedName& key, Location location,
                 const std::function<bool(const GString&)>& test) {
  const auto read = [&](Location at) {
    return at == kInfo  ? document.GetInfoEntry(key)
           : at == kXMP ? document.GetXMPInfoEntry(key)
                        : document.GetMergedInfoEntry(key);
  };
  // The two sides write lists in different ways.
  const bool agree =
      location == kBoth && !GOVMetadataConsistency{.location = GOVMetadataConsistency::kInBoth}.Differs(document, key);
  // When the consistency rules find no difference, Info speaks for both, though its text may not
  // equal that of XMP. Otherwise kBoth stays, and texts that are unequal give kInconsistent.
  return TestAtLocation(agree ? kInfo : location, read, test);
}

MissingDates FindMissingDates(GODocument& document, Location location) {
  const auto isMissing = [&](const GInternedName& key) {
    // The two sides need not write a date alike.
    if (location == kBoth) return document.GetInfoEntry(key).IsEmpty() || document.GetXMPInfoEntry(key).IsEmpty();
    // An entry that is not there reads as the empty text and so fails the test. With kAny a date
    // is missing only if neither side has it.
    return TestEntry(document, key, location, [](const GString& date) { return !date.IsEmpty(); }) != kYes;
  };
  return {isMissing("CreationDate"_name), isMissing("ModDate"_name)};
}

Answer TestTrapped(GODocument& document, Location location, GODocument::TrappedState wanted) {
  const auto read = [&](Location at) {
    return at == kInfo  ? document.GetInfoTrappedState()
           : at == kXMP ? document.GetXMPTrappedState()
                        : document.GetTrapped();
  };
  return TestAtLocation(location, read, [&](GODocument::TrappedState state) { return state == wanted; });
}

const InfoEntry* FindEntry(InfoType type) {
  // Types begin at 1: kKeywords is 4 and gives row 3. The check comes first, as settings may hold
  // other numbers.
  return type >= kTitle && type <= kCreator ? &kInfoEntries[type - kTitle] : nullptr;
}

const InfoEntry* FindEntry(InfoIndex index) {
  // The rows are not in the order of this number, so it has to be searched for: kProducerIndex is
  // 0 but stands in row 4.
  for (const InfoEntry& entry : kInfoEntries) {
    if (entry.index == index) return &entry;
  }
  return nullptr;
}

}  // namespace GOVMetadataSource
