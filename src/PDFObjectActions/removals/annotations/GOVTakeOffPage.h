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

// The same for annotations that leave the document: fields go from its form too, since what somebody filled in must not
// stay in the file. Whether there were any.
bool GOVRemoveFromPage(GOPage& page, const std::unordered_set<GAObject>& annotations);
