#pragma once

#include <cstdint>
#include <functional>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/document/GODocument.h"

// The entries that describe a document, and where checks and selectors read them.
namespace GOVMetadataSource {

enum Location : std::int32_t { kMostRecent, kXMP, kInfo, kBoth, kAny };
// The last one only for kBoth, when the two differ. An unknown location answers no.
enum Answer { kNo, kYes, kInconsistent };

// `test` gets the empty text for an entry that is not there.
Answer TestEntry(GODocument& document, const GInternedName& key, Location location,
                 const std::function<bool(const GString&)>& test);
struct MissingDates {
  bool creation, modification;
};
MissingDates FindMissingDates(GODocument& document, Location location);
Answer TestTrapped(GODocument& document, Location location, GODocument::TrappedState wanted);

// Settings number the six texts in two ways.
enum InfoType : std::int32_t { kTitle = 1, kSubject, kAuthor, kKeywords, kProducer, kCreator };
enum InfoIndex : std::int32_t {
  kProducerIndex,
  kTitleIndex,
  kSubjectIndex,
  kAuthorIndex,
  kCreatorIndex,
  kKeywordsIndex
};

struct InfoEntry {
  InfoType type;
  InfoIndex index;
  GInternedName key;
  GText label;      // "Title"
  GText word;       // "title", as those that know it by its type say
  GText indexWord;  // and those that know it by its index
};
// Null for other numbers.
const InfoEntry* FindEntry(InfoType type);
const InfoEntry* FindEntry(InfoIndex index);

}  // namespace GOVMetadataSource
