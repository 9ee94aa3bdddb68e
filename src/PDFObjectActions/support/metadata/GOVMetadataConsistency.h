#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

class GODocument;
class GOVFields;

// In what the Info dictionary and the XMP metadata of a document have to agree.
struct GOVMetadataConsistency {
  // Where an entry has to be when the other side has it. The last is that of PDF/A-1: in XMP as far as its schemas have
  // a place for it, which Trapped lacks.
  enum Location : std::int32_t { kInInfo, kInXMP, kInBoth, kInPredefinedXMP };
  enum Problem { kValuesDiffer, kMissingFromXMP, kMissingFromInfo, kWrongXMPType, kSeveralAuthors };
  struct Difference {
    Problem problem;
    GText entry;  // its name for users
  };

  void Fields(GOVFields& f);
  // Of the nine entries that the standards name.
  std::vector<Difference> FindDifferences(GODocument& document) const;
  // The same question about one entry that is no date, be it a further one.
  bool Differs(GODocument& document, const GInternedName& key) const;

  bool checkStandardList = true;  // else an entry may be missing anywhere
  Location location = kInInfo;
  bool allowMultipleAuthors = true;
};
