#pragma once

#include "colour/GCICCProfile.h"
#include "pdf-core/objects/GAStream.h"

class GOColorSpaceResource;
class GODocument;
class GOOutputIntent;

// Empty unless it embeds one.
GCICCProfileRef GOVGetOutputProfile(const GOOutputIntent* intent);
// The profile of an ICCBased space, for an output intent of the document: the stream that one of them has already, else
// a copy.
GAStream GOVGetOutputProfileStream(GODocument& document, const GOColorSpaceResource& space);
