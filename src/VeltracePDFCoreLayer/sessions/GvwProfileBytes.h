#pragma once

#include "pdf-core/objects/GADoc.h"

// A profile as a document embeds it, and as the bytes of a profile file. Both throw when they have no room to work in.
GBuffer GvwExtractProfile(const GADict& profile);
// An empty handle when the bytes are no profile.
GADict GvwEmbedProfile(const GBuffer& bytes, const GADoc& target);
