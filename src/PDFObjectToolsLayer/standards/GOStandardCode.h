#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/text/GText.h"

namespace GOPDFXSupport {

// The standard that a check tests, or a fix writes.
enum StandardCode : std::int32_t {
  kPDFX1a2001,
  kPDFX32002,
  kPDFX1a2003,
  kPDFX32003,
  kPDFX4,
  kPDFX4p,
  kPDFA1,
  kPDFA2,
};
// The conformance that a profile asks for.
enum PDFALevel : std::int32_t { kPDFA1a, kPDFA1b, kPDFA2a, kPDFA2b, kPDFA2u };

constexpr bool IsPDFAStandard(std::int32_t code) { return code == kPDFA1 || code == kPDFA2; }
constexpr bool IsPDFXStandard(std::int32_t code) { return !IsPDFAStandard(code); }
constexpr bool IsPDFX1a(std::int32_t code) { return code == kPDFX1a2001 || code == kPDFX1a2003; }
constexpr bool IsPDFX3(std::int32_t code) { return code == kPDFX32002 || code == kPDFX32003; }
constexpr bool IsPDFX4(std::int32_t code) { return code == kPDFX4 || code == kPDFX4p; }

// "PDF/X-4"; a fixed text for an unknown code.
const GString& GetStandardName(std::int32_t code);
// The same as a message, and "PDF/A-1b"; they are none for an unknown code.
GText GetStandardText(std::int32_t code);
GText GetPDFALevelText(std::int32_t level);

}  // namespace GOPDFXSupport

constexpr GOPDFXSupport::StandardCode GOPDFAStandardCode(std::int32_t level) {
  return level >= GOPDFXSupport::kPDFA2a && level <= GOPDFXSupport::kPDFA2u ? GOPDFXSupport::kPDFA2
                                                                            : GOPDFXSupport::kPDFA1;
}

namespace GOPDFXVersionSupport {

// A second base of the fixes that together change a standard's version key: whether one of them did so in this run.
// Clones share the flag.
class GOPartialPDFXVersionChange {
 public:
  void ShareFlag(std::shared_ptr<bool> flag) { changed_ = std::move(flag); }
  bool HasHolder() const { return changed_ != nullptr; }
  bool GetFlag() const { return changed_ && *changed_; }
  void SetFlag(bool changed) {
    if (changed_) *changed_ = changed;
  }

 protected:
  ~GOPartialPDFXVersionChange() = default;

 private:
  std::shared_ptr<bool> changed_;
};

}  // namespace GOPDFXVersionSupport
