#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GMD4.h"

class GAPDFFile;
class GBuffer;
class GFileBase;

// Reads bytes of a file at a position, fewer only at its end.
using GvwFileReader = std::function<std::int64_t(std::int64_t position, void* out, std::int64_t count)>;
// What is read must outlive them.
GvwFileReader GvwReadFrom(const GFileBase& file);
GvwFileReader GvwReadFrom(GAPDFFile& file);

// A range of a file that counts as something else: what it was when the digest was taken first.
struct GvwFileMask {
  enum Kind {
    kOmitted,
    kContents,   // of a signature to be: "<", zeros, ">"
    kByteRange,  // of one
    kDigit,      // one character
  };
  std::int64_t start, end;
  Kind kind;
  char digit = 0;
};

// Computes stamps: the first 12 bytes of the MD4 digest of a file's first bytes, then how many these are, in 32 bits.
// It goes on where the last one left off, so the stamps of rising lengths cost little more than one.
class GvwFileDigest {
 public:
  static constexpr std::int32_t kStampLength = 16;

  explicit GvwFileDigest(GvwFileReader read);
  // Masks beyond the length don't count. Throws when the file is shorter.
  GBuffer ComputeStamp(std::int64_t length, std::vector<GvwFileMask> masks = {});
  // Whether the stamp is the one of these bytes.
  bool IsStampOf(const GBuffer& stamp, std::int64_t length, std::vector<GvwFileMask> masks);

 private:
  struct State {
    GMD4Context context;
    std::int64_t position = 0;
    std::vector<GvwFileMask> masks;  // in front of the position
  };
  void Advance(State& state, std::int64_t end);
  static void Fill(State& state, const GvwFileMask& mask);

  const GvwFileReader read_;
  std::vector<std::uint8_t> block_;
  State reached_;
};
