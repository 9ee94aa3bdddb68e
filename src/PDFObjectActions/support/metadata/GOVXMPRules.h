#pragma once

#include <vector>

#include "PDFObjectLayer/metadata/GOXMPMetadata.h"

class GODocument;

// Questions about a document's XMP metadata that a check, a selector and a fix share.
namespace GOVXMPRules {

// Those of "VersionID", "DocumentID" and "RenditionClass" that it lacks.
std::vector<const char*> FindMissingFileIdentifiers(const GOXMPMetadata& xmp);

// The namespaces whose prefixes PDF/X-4 prescribes.
const GOXMPMetadata::Namespaces& GetStandardPrefixes();
struct WrongPrefix {
  GBuffer uri, used, required;
};
std::vector<WrongPrefix> FindWrongPrefixes(GODocument& document);

// For a fix that has to write there; made when there are none. Throws for a packet that can't be read, as such a one is
// never written over.
GOXMPMetadata& GetForWriting(GODocument& document);
// The PDF/X keys in the namespaces where older programs put them; whether there was any.
bool RemoveOldPDFXKeys(GODocument& document);

}  // namespace GOVXMPRules
