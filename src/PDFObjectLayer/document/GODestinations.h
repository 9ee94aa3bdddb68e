#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjRef.h"

class GODocument;
class GOPageTree;

// The page and the view, for a destination or the name of one. An empty handle when it leads nowhere.
GAArray GOResolveDestination(const GODocument& document, GAObject target);

// Remembers what became of pages to which bookmarks, links, other actions and names may lead. Each of them may lead to
// any page, so all are put right in one walk when the changes are over. The document keeps it.
class GODestinations {
 public:
  // What the page shows has moved.
  void PageMoved(const GADict& page, const GMatrix& matrix);
  // A page came behind another. When both have the same contents, and their boxes show different parts of those in the
  // end, what led to a part leads to the page that shows it.
  void PageInserted(const GADict& page, const GADict& before);
  // The page left the document, and may come back.
  void PageRemoved(const GADict& page);
  // Moves the destinations along, and takes away those to pages that are gone, with the actions that lead there and the
  // bookmarks that then lead nowhere.
  void Settle(GODocument& document, GOPageTree& pages);

 private:
  std::unordered_map<GAObjRef, GMatrix> moved_;
  std::unordered_set<GAObjRef> removed_;
  std::vector<GADict> held_;  // the removed ones: another object would get the number of one that was new
  std::unordered_map<GAObjRef, GAObjRef> originals_;  // of pages with the same contents
};
