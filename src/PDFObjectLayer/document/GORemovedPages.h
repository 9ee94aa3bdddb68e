#pragma once

#include <unordered_set>

#include "pdf-core/objects/GAObjRef.h"
#include "pdf-core/objects/GADoc.h"

class GOPageTree;

// Takes the fields and tags of pages that have left the document out of its form and its structure, which would keep
// the pages in the file with all that they show.
void GOForgetRemovedPages(const GADoc& doc, GOPageTree& pages, const std::unordered_set<GAObjRef>& removed);
