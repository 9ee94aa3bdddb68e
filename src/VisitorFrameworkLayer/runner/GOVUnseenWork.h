#pragma once

#include <cstdint>

#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

class GOObjectTypeSet;
class GOVTable;

// Finds what visitors of a list would do for nobody, and keeps them from it: most of the time of a run goes into
// reading contents. The answers of the list stay the same. `wantedBehind`: what the next parts of the list want to see.
namespace GOVUnseenWork {

// Checks, informs and what removes whole pages go by what they want to see. Others may search a page for what is
// selected, even if they want to see no more than the page.
bool GoesByWhatItSees(GOVisitorBase& visitor);
// How many entries of the selection stack a visitor and those behind it go by that stand on it before.
std::int32_t CountEntriesNeeded(const GOVisitorBase& visitor, std::int32_t neededBehind);

// When nobody goes by what a selector says of contents, no page needs to be parsed for it.
void KeepSelectorsOutOfContents(const GOVisitorList& visitors, const GOObjectTypeSet& wantedBehind);
// A page may hold millions of sub-paths, which become objects when somebody is to see them. Nobody needs to judge those
// that no other visitor asks for.
void KeepSelectorsFromSubPaths(const GOVisitorList& visitors, const GOObjectTypeSet& wantedBehind);

// Whether it only marks what was added, or clears such marks.
bool IsMarker(const GOVisitorBase& visitor);
// Whether marks that are there at the start are of use to somebody from there on.
bool AreMarksWantedFrom(const GOVisitorList& list, std::int32_t start);
// To mark what is on a page, or to clear marks, takes reading all of it. A list that merges hundreds of documents would
// do so for each page with each of them.
void DropMarks(GOVTable& table, bool areWantedBehind);

}  // namespace GOVUnseenWork
