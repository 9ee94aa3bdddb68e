#pragma once

#include <cstdint>

#include "PDFObjectToolsLayer/colour/GOVGatherColorInfo.h"
#include "PDFObjectToolsLayer/standards/GOICCProfileInfo.h"
#include "PDFObjectToolsLayer/standards/GOOutputCondition.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "pdf-core/objects/GAObject.h"

class GOContainer;
class GODocument;
class GOOutputIntent;

// What PDF/X and PDF/A ask of a document's output intent. A fault of the document is a status, never an exception.
namespace GOPDFXSupport {

enum OutputColorSpace : std::int32_t { kUndeterminedOutput = 1, kNoOutput, kGrayOutput, kCMYKOutput, kRGBOutput };

enum OutputIntentStatus : std::int32_t {
  kIntentConforms = 0,
  kNoIntent,
  kSeveralIntents,
  kNoIdentifier,
  kNoConditionAndNoProfile,
  kConditionNotRegistered = 7,
  kBadRegistryName,
  kNoProfile,
  kUnsupportedStandard,
  kProfileTooNew,
  kBadProfile,
  kProfileNotAllowed,
  kProfileRefNotAllowed,
  kBadProfileRef,
  kOtherCondition,  // than the one that is required
  kOtherProfile,
  kProfilesDiffer,  // among the intents
  kOtherConditionAndProfile,
};

// What the user asks for on top of the standard. No condition, or a profile that is not set, asks that there be none.
struct OutputIntentRequirement {
  bool checkCondition = false;
  OutputCondition condition;
  bool checkProfile = false;
  ICCProfileInfo profile;
};

struct OutputIntentInfo {
  OutputIntentStatus status = kIntentConforms;
  GString identifier, registryName;
  bool isNamed = false;  // the identifier is neither empty nor "Custom"
  GAObject profile;      // the stream, else the reference to one, else null
};

struct UsedColorFamilies {
  bool UsesDevice() const { return gray || rgb || cmyk; }
  bool gray = false, rgb = false, cmyk = false;  // device spaces
  bool cieBased = false;
};

// "GTS_PDFX" or "GTS_PDFA1".
GString GetOutputIntentSubtype(StandardCode standard);
bool HasSubtypeOf(const GOOutputIntent* intent, StandardCode standard);  // false for null
// The one that the standard looks at, or null with the reason.
GOOutputIntent* FindOutputIntent(GODocument& document, StandardCode standard, OutputIntentStatus& status);
OutputIntentInfo GetOutputIntentInfo(GODocument& document, StandardCode standard);
OutputColorSpace GetOutputIntentColorSpace(GODocument& document, StandardCode standard);
// Of a registered condition, else by the text "CMYK", "RGB" or "GRAY".
OutputColorSpace GetRegisteredConditionColorSpace(const GString& identifier, const GString& registryName,
                                                  const GString& fallback = {});

// "ProfileCS" of a reference to a profile of that family, and back; empty and 0 for others.
GString GetProfileRefColorSpace(std::int32_t family);
std::int32_t GetProfileRefFamily(const GAObject& reference);

// 0 for a family that no output has.
std::int32_t GetProfileComponentCount(std::int32_t family);
// Whether the stream of a profile of that family states its number of components. Ghostscript may write another.
bool HasComponentCountOf(std::int32_t family, const GAStream& profile);

// Whether the profile can be the output profile of the standard.
OutputIntentStatus CheckICCProfileInfo(const ICCProfileInfo& profile, StandardCode standard);
// Whether a document could meet both.
bool IsOutputIntentRequirementValid(StandardCode standard, const OutputIntentRequirement& requirement);
// All rules together. `description` gets that of the embedded profile when it is compared with a required one.
OutputIntentStatus CheckOutputIntent(GODocument& document, StandardCode standard,
                                     const OutputIntentRequirement& requirement, GString* description = nullptr);

// Whose device colours a standard ties to the output intent: those of pages, and for PDF/A of annotations too.
GOVGatherColorInfo::Options GetColorScope(StandardCode standard);
// Spot colours count as their alternates.
UsedColorFamilies GetUsedColorFamilies(GOContainer& container, const GOVGatherColorInfo::Options& options);

}  // namespace GOPDFXSupport
