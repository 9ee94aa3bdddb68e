#pragma once

#include <optional>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// The encrypted form of a variable set. It hides a set from a glance only: the two key values travel in the package,
// and the third ingredient of the key is the preference "PackageKey" of the section "Variables", 32 hexadecimal digits,
// which has the same default everywhere.
struct GvKeyValues {
  GBuffer a, b;  // 16 bytes each
};

GBuffer GvDeriveVariableSetKey(const GvKeyValues& keys);
GBuffer GvEncrypt(const GBuffer& document, const GvKeyValues& keys);
// Throws for a payload that was made with another key.
GBuffer GvDecrypt(const GBuffer& payload, const GvKeyValues& keys);

struct GvPackage {
  GvKeyValues keys;
  GBuffer payload;
};
// With new salts each time.
GBuffer GvWrapPackage(const GvPackage& package);
// Nothing when the bytes do not match their digest.
std::optional<GvPackage> GvUnwrapPackage(const GBuffer& bytes);
