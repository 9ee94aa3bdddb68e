#pragma once

#include "BasicFrameworkCoreLayer/core/GString.h"

// The printing conditions that the ICC registers, as texts by number: row i has its identifier at 500000 + i, the name
// of the registry at 500100 + i, the name to show at 500200 + i, an information text at 500300 + i and its colour space
// at 500400 + i. Identifiers, registry names and colour spaces are the same in all languages.
void GCRegisterOutputConditions();

// The name of the ICC's registry, as output intents give it.
inline constexpr char kGCICCRegistry[] = "http://www.color.org";

// Number of rows: of the identifiers without a gap.
std::int32_t GCCountNeutralTextsFrom500000();
// First row with both texts, or -1.
std::int32_t GCFindOutputCondition(const GString& identifier, const GString& registryName);
// Whether it is one for CMYK that the rows don't have, but the registry does.
bool GCIsNewerOutputCondition(const GString& identifier, const GString& registryName);
// Empty for -1, the other text for an index that is no row.
GString GCGetRegisteredIdentifier(std::int32_t index, const GString& other);
GString GCGetRegisteredRegistryName(std::int32_t index, const GString& other);
GString GCGetRegisteredColorSpace(std::int32_t index, const GString& other);
GString GCGetRegisteredShownName(std::int32_t index, const GString& other);
GString GCGetRegisteredInformation(std::int32_t index, const GString& other);
