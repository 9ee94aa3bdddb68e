#pragma once

#include <vector>

#include "ReportGenerationLayer/annotated/GrAnnotatedItems.h"

class GODocument;

struct GrAnnotatedBookmarksRequest {
  const std::vector<GrAnnotatedItem>& items;  // with their layers
  GADict emptyLayer;
  bool byPage = false;            // else by finding
  GString addressTitle, address;  // of a web page; an empty address is none
};
// Puts a tree of bookmarks before those of the document, which move into one: each finding with its pages, or each page
// with its findings. They go to the page and show the finding's layer.
void GrAddAnnotatedBookmarks(GODocument& report, const GrAnnotatedBookmarksRequest& request);
