#pragma once

#include <unordered_set>

#include "pdf-core/objects/GAObjRef.h"
#include "pdf-core/objects/GADoc.h"

class GOPageTree;

// Takes the fields, tags and parts of pages that have left the document out of its form and its structures, and all
// that they hold out of the pages: whatever still names one would keep it in the file with all that it shows.
void GOForgetRemovedPages(const GADoc& doc, GOPageTree& pages, const std::unordered_set<GAObjRef>& removed);

// Puts an attached file into the document's list, which gives it a number of its own when it has none.
GADict GOListFile(const GADict& file);

// Gives the attached files of a page that is about to go to the page before it, or behind the first one, and lists them
// in the document.
void GOHandOnFiles(const GADict& page);
