#pragma once

class GmProfile;
enum class GmtRelation;

// Both profiles need the keys of the last release of version 2.
GmtRelation GmtCompareVersion2Profiles(GmProfile& first, GmProfile& second);
// Only whether two profiles of version 1 demand the same.
bool GmtAreVersion1ProfilesEqual(const GmProfile& first, const GmProfile& second);
