#pragma once

#include <cstdint>
#include <initializer_list>

#include "ReportDatabaseLayer/records/GrWarningLevel.h"
#include "colour/GCICCProfile.h"

class GAStream;
class GmProfile;
struct GSize;

// Reading the numbered texts of profiles of the versions 1 and 2. An absent key, and a text that is no number, are 0.
// Numbers may have a decimal comma, as the system that wrote them had.

constexpr std::int32_t kNoOldKey = 0;

std::int32_t GmtGetOldKeyLong(const GmProfile& profile, std::int32_t key);
double GmtGetOldKeyDouble(const GmProfile& profile, std::int32_t key);
GSize GmtGetOldKeySize(const GmProfile& profile, std::int32_t key);  // two numbers with white space between them
inline bool GmtIsOldKeySet(const GmProfile& profile, std::int32_t key) { return GmtGetOldKeyLong(profile, key) != 0; }
void GmtRemoveOldKeys(GmProfile& profile, std::initializer_list<std::int32_t> keys);

// An old item is switched on by the key of its own number, and has two more: the permission to sign its findings off
// (99999 for an unknown item) and its severity (0).
std::int32_t GmtOldItemEnableKey(std::int32_t item);
std::int32_t GmtOldItemSeverityKey(std::int32_t item);
// Whether its findings may be signed off.
bool GmtIsOldItemEnabled(const GmProfile& profile, std::int32_t item);
GrWarningLevel GmtGetOldItemSeverity(const GmProfile& profile, std::int32_t item);
// For comparing, the strictest first.
enum class GmtOldCheckLevel : std::int32_t { kError = 0, kSignOff = 1, kWarning = 2, kOff = 3 };
GmtOldCheckLevel GmtGetOldCheckLevel(const GmProfile& profile, std::int32_t item);

// False for a profile that wants all data of a document in ASCII.
bool GmtCheckOldProfileDataFormat(const GmProfile& profile);

// The key whose value stands for a key of the colour management. GpetResolveColorManagementParameter does the same for
// current profiles.
std::int32_t GmtRemapOldItemKey(const GmProfile& profile, std::int32_t key);

// An ICC profile has its name under the key, and its data 20 keys further. It counts only with both.
constexpr std::int32_t kOldICCDataOffset = 20;
bool GmtGetOldKeyICCStream(const GmProfile& profile, std::int32_t key, GAStream& stream);
GCICCProfileRef GmtFindOldKeyICCProfile(const GmProfile& profile, std::int32_t key);
GString GmtIdentifyOldKeyICCProfile(const GmProfile& profile, std::int32_t key);  // to compare it
bool GmtGetOldKeyICCProfile(const GmProfile& profile, std::int32_t key, GCICCProfileRef& icc);
// One that is null or not valid clears the key.
void GmtSetOldKeyICCProfile(GmProfile& profile, std::int32_t key, const GCICCProfileRef& icc);
void GmtCopyOldKeyICCProfile(GmProfile& profile, std::int32_t source, std::int32_t target);
