#pragma once

#include <filesystem>
#include <string>
#include <vector>

class GValue;
class GmProfile;
class GpetParam;
class GpetProfileItem;

// Profiles and action lists as text; docs/profile-items.md and docs/actions.md tell the form. A wrong line throws
// std::runtime_error with its number and the names that would do. Files that a text names lie in `folder`, or among
// the library's ICC profiles.

// Into a profile without items.
void FillProfileFromText(GmProfile& profile, const std::string& text, const std::filesystem::path& folder = ".");
// A profile or an action list, as the first line says. A profile that the library would refuse to run is not written.
// Answers what the writer of one that is may want to change.
std::vector<std::string> WriteMutatorFile(const std::string& text, const std::filesystem::path& folder,
                                          const std::filesystem::path& out);

// Those two documents, from the registries.
std::string MakeActionReference();
std::string MakeItemReference();

// The name of a class without its namespaces; that of an item also without "Gpet" or "GpetFix".
std::string GetPlainClassName(const std::type_info& type);
std::string GetItemWord(const GpetProfileItem& item);
// As a text would give it.
std::string ShowItemParameter(const GpetProfileItem& item, const GpetParam& param);
