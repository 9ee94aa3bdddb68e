#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"

// What kind of check a certificate speaks of, and in which version.
struct GvwCertificateID {
  enum Kind : std::int32_t { kNone, kGeneric, kPreflight };

  GBuffer type;     // "com.norvane.preflight"
  GBuffer version;  // "1.0"
  GString description;
  Kind kind = kNone;

  // The same type in the same major version.
  bool Matches(const GvwCertificateID& other) const;
};

// What a certificate concludes.
enum class GvwCertificateResult : std::int32_t { kNotPreflighted, kErrors, kWarnings, kSuccess, kInfo };

// How a certificate keeps an item of data.
enum class GvwDataStorage : std::int32_t {
  kAutomatic,  // as suits the bytes
  kText,
  kBase64,
  kReference,  // apart, in the document's private data
};

// What is known of a session of a document's history.
enum class GvwSessionState : std::int32_t {
  kOriginal,       // the document before its history began
  kIntact,         //
  kEditedOutside,  // nobody vouches for what changed in it
  kCorrupt,        // damaged, or not what the file was then
};
