#pragma once

#include <string>

#include "pdf-core/objects/GADoc.h"

class GOXMPMetadata;
class TXMPMeta;

// The history's record as a part of its own in the text of a document's XMP packet. All other metadata stay as they are
// written there: the toolkit would mend them, and bring them into step with the document information.
namespace GvwRecordText {

// Writes the record into the document, and into the metadata, which must be the document's. Files that say they are
// PDF/A get descriptions of it.
void Add(const GADoc& doc, const TXMPMeta& record, GOXMPMetadata& metadata);
// Takes it out again. Metadata with nothing else go.
void Remove(const GADoc& doc, GOXMPMetadata& metadata);

}  // namespace GvwRecordText
