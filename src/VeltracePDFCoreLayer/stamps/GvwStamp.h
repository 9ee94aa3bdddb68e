#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GADoc;
class GAObject;
class GAPDFFile;
class GASavedFile;

// What ties a session to the bytes of its file (GvwFileDigest). It tells changes by mistake and by other programs, and
// is no secret: who wants to can make one that fits.
namespace GvwStamp {

// What stands in its place until the file is written.
GBuffer MakeEmpty();
bool IsEmpty(const GBuffer& stamp);
// Of the first bytes of a document's file.
GBuffer Compute(GAPDFFile& file, std::int64_t length);

// How many bytes of the document's file it covers; 0 for no stamp. It holds 32 bits of that: where these are too few,
// the length is the one at which a revision ends.
std::int64_t GetCoveredLength(const GBuffer& stamp, const GADoc& doc);

// Stamps a session's stream, which has an empty stamp, in the file that a save has written. The signature is the value
// that is to be filled in after this, or an empty handle. Throws when the stamp has no place there.
void WriteInto(const GASavedFile& saved, const GAObject& session, const GAObject& signature);

}  // namespace GvwStamp
