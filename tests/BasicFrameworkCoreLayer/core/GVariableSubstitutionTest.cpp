/*
 * Checks that folder paths inside a text turn into named variables and back again. Each row
 * collapses a text with the folders its flags choose, then expands the result, which must give the
 * first text again.
 */
#include "BasicFrameworkCoreLayer/core/GVariableSubstitution.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"

namespace {

TEST(GVariableSubstitution, FoldersBecomeVariablesAndBack) {
  using Imp = GVariableSubstitutionImp;
  GFileSystem::SetSpecialFolder(kResourceFolder, GPathName("/opt/r\u00E9s"));
  const struct {
    std::uint32_t flags;
    const char *text, *collapsed;
  } cases[] = {
      {0, "/tmp/a", "/tmp/a"},
      {Imp::kGlobalTemp, "/tmp/a:/tmp/b /opt/r\u00E9s", "%SystemGlobalTemp%/a:%SystemGlobalTemp%/b /opt/r\u00E9s"},
      {Imp::kGlobalTemp, "/data/tmp/a /tmp-old/b /tmp", "/data/tmp/a /tmp-old/b %SystemGlobalTemp%"},
      {Imp::kAll, "/opt/r\u00E9s/x.icc|/tmp", "%NorvaneResourceFolder%/x.icc|%SystemGlobalTemp%"},
      {Imp::kAll, "", ""},
  };
  // With kGlobalTemp, /tmp counts where a path starts with it and the folder name ends there, so
  // /data/tmp/a and /tmp-old/b stay as they are. Flags of 0 replace nothing.
  for (const auto& c : cases) {
    const Imp substitution(c.flags);
    GString text = GString::FromUTF8(c.text);
    substitution.Collapse(text);
    EXPECT_EQ(text.ToUTF8(), c.collapsed);
    substitution.Expand(text);
    EXPECT_EQ(text.ToUTF8(), c.text);
  }
  GString text = GFileSystem::GetSpecialFolder(kUserPreferencesFolder).GetText();
  Imp(Imp::kAll).Collapse(text);
  EXPECT_EQ(text.ToUTF8(), "%NorvaneUserPreferences%");
  GFileSystem::ClearSpecialFolders();
}

}  // namespace
