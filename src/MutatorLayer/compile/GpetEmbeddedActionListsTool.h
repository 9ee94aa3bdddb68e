#pragma once

#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GSubject.h"

class GmProfile;
class GmProfileFile;

// Looks after the action lists of one GmProfile::Section. Observers hear of its changes.
class GpetEmbeddedActionListsTool final : public GSubject {
 public:
  GpetEmbeddedActionListsTool(std::int32_t section, GmProfile& profile) : section_(section), profile_(&profile) {}
  // This one outlives the file's saves.
  GpetEmbeddedActionListsTool(std::int32_t section, const GmProfileFile& file) : section_(section), file_(&file) {}

  // Whether those that may run are understood and right; else the message names the first that is not.
  bool CheckActionLists(GString& message);

  // The variable that decides whether a list runs; an empty name is none. Setting it does not stamp the profile.
  bool GetVariableText(std::int32_t index, GString& text) const;
  GString GetListVariableText(std::int32_t index) const;
  bool HasVariableTexts() const;
  void SetVariableText(std::int32_t index, const GString& text);

 private:
  GmProfile& GetProfile() const;
  std::optional<GString> FindFaultyList() const;

  const std::int32_t section_;
  GmProfile* const profile_ = nullptr;
  const GmProfileFile* const file_ = nullptr;
  std::optional<GString> complaint_;  // of the last check; empty when all was right
};
