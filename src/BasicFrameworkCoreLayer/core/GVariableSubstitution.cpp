/*
 * Swaps the paths of special folders in a text for variables and back. Both directions go through
 * one table, whose rows are switched on by the flags given to the constructor. Collapsing has to
 * check what surrounds a path, while expanding is a plain replacement, since percent signs mark
 * where a variable begins and ends.
 */
#include "BasicFrameworkCoreLayer/core/GVariableSubstitution.h"

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"

namespace {

// Collapse follows this order: if two folders have the same path, the earlier row that is switched
// on takes it.
constexpr struct {
  std::uint32_t flag;
  std::int32_t folder;
  const char* variable;
} kVariables[] = {
    {GVariableSubstitutionImp::kGlobalPreferences, kGlobalPreferencesFolder, "%NorvaneGlobalPreferences%"},
    {GVariableSubstitutionImp::kUserPreferences, kUserPreferencesFolder, "%NorvaneUserPreferences%"},
    {GVariableSubstitutionImp::kGlobalTemp, kSystemGlobalTempFolder, "%SystemGlobalTemp%"},
    {GVariableSubstitutionImp::kResources, kResourceFolder, "%NorvaneResourceFolder%"},
};

// Units from 0x80 on count as parts of a name, so letters outside ASCII also keep a path from
// matching.
bool IsNameChar(std::uint16_t unit) {
  return (unit >= '0' && unit <= '9') || (unit >= 'A' && unit <= 'Z') || (unit >= 'a' && unit <= 'z') || unit == '-' ||
         unit == '.' || unit == '_' || unit >= 0x80;
}

}  // namespace

void GVariableSubstitutionImp::CollapseFolder(GString& text, std::int32_t folder, const char* variable) {
  const GString path = GFileSystem::GetSpecialFolder(folder).GetText();
  const GString by(variable);
  const std::int32_t length = path.GetCharCount();
  // An empty path would take up no text, yet put in the variable.
  if (length == 0) return;
  for (std::int32_t at = 0; (at = text.Find(path, at)) >= 0;) {
    // "/tmp" is neither in "/data/tmp" nor in "/tmp-old": elsewhere these would become other folders.
    const std::int32_t end = at + length;
    if ((at > 0 && IsNameChar(text.GetChar(at - 1))) || (end < text.GetCharCount() && IsNameChar(text.GetChar(end)))) {
      ++at;
      continue;
    }
    text.Remove(at, length);
    text.Insert(at, by);
    // Goes on behind the variable: "/tmp" found at 2 becomes the 18 characters of
    // "%SystemGlobalTemp%", and the search resumes at 20.
    at += by.GetCharCount();
  }
}

void GVariableSubstitutionImp::ExpandFolder(GString& text, std::int32_t folder, const char* variable) {
  text.Replace(0, GString(variable), GFileSystem::GetSpecialFolder(folder).GetText());
}

void GVariableSubstitutionImp::Collapse(GString& text) const {
  for (const auto& v : kVariables) {
    if (flags_ & v.flag) CollapseFolder(text, v.folder, v.variable);
  }
}

void GVariableSubstitutionImp::Expand(GString& text) const {
  for (const auto& v : kVariables) {
    if (flags_ & v.flag) ExpandFolder(text, v.folder, v.variable);
  }
}
