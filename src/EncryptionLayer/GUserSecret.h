#pragma once

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// Passwords in stored settings, so that only this user on this machine can read them. The key lies in the user's
// preferences; where it can't be kept, it serves as long as the process lives.
GBuffer GGuardSecret(const GBuffer& secret);
// False, and an empty secret, for one that was guarded with another key or changed since.
bool GRevealSecret(const GBuffer& guarded, GBuffer& secret);
