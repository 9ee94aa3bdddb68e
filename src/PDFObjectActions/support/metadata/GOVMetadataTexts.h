/*
 * Keeps the numbered texts for metadata entries, comparisons and findings in one place, so that
 * those who use them say the same.
 */
#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

// Texts that several checks and fixes of metadata use.
namespace GOVMetadataTexts {

inline const GText kProducer{4302014, "Producer"};
inline const GText kCreator{4302015, "Creator"};
inline const GText kAuthor{4302016, "Author"};
inline const GText kTitle{4302017, "Title"};
inline const GText kSubject{4302018, "Subject"};
inline const GText kKeywords{4302019, "Keywords"};

inline const GText kEquals{492154, "equals"};
inline const GText kDoesNotEqual{492155, "does not equal"};
inline const GText kContains{492156, "contains"};
inline const GText kDoesNotContain{492157, "does not contain"};
inline const GText kIsEmpty{492174, "is empty"};

// The part between the percent signs is a placeholder for the name of the entry and has to stay as
// it is in the text.
inline const GText kInconsistent{4310155, "%[]InfoType% values are inconsistent"};
inline const GText kMissingFromXMP{4310161, "%[]InfoType% is missing from document XMP metadata"};
inline const GText kNoXMP{4310177, "Document XMP metadata is missing"};

inline const GText kCreationDate{4309412, "Creation date"};
inline const GText kModificationDate{4309413, "Modification date"};
inline const GText kBothDates{4309414, "Creation and modification date"};
// At least one of them.
inline const GText& NameDates(bool creation, bool modification) {
  // The creation date is also the answer when both flags are false, so callers must ask only after
  // finding one. With both true it is kBothDates.
  return !modification ? kCreationDate : creation ? kBothDates : kModificationDate;
}

}  // namespace GOVMetadataTexts
