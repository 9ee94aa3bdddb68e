#pragma once

#include <unordered_set>

#include "pdf-core/objects/GAObject.h"

class GOAnnotation;
class GOPage;

// Throws when the document's permissions forbid it.
void GOVCheckMayTakeOff(GOPage& page, const GOAnnotation& annotation);

// Removes the annotations with these dictionaries from the page, when its walk is over. One by one, each would move
// those behind it.
void GOVTakeOffPage(GOPage& page, const std::unordered_set<GAObject>& annotations);
