#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"

class GString;

// Lets paths inside stored texts survive a move to another machine or user: before a text is stored, the paths of
// special folders in it collapse to variables; after it is read, the variables expand to the folders of the machine.
class GVariableSubstitution : public GNonCopyable {
 public:
  virtual ~GVariableSubstitution() = default;
  virtual void Collapse(GString& text) const = 0;
  virtual void Expand(GString& text) const = 0;
  virtual bool EchoFlag(bool flag) const { return flag; }
};

class GVariableSubstitutionImp : public GVariableSubstitution {
 public:
  enum Flags : std::uint32_t {
    kGlobalPreferences = 0x0001,  // %NorvaneGlobalPreferences%
    kUserPreferences = 0x0002,    // %NorvaneUserPreferences%
    kGlobalTemp = 0x0004,         // %SystemGlobalTemp%
    kResources = 0x1000,          // %NorvaneResourceFolder%
    kAll = 0xFFFFFFFF,
  };
  explicit GVariableSubstitutionImp(std::uint32_t flags) : flags_(flags) {}

  void Collapse(GString& text) const override;
  void Expand(GString& text) const override;

 protected:
  // For variables of derived classes, by the folder's kind.
  static void CollapseFolder(GString& text, std::int32_t folder, const char* variable);
  static void ExpandFolder(GString& text, std::int32_t folder, const char* variable);

 private:
  std::uint32_t flags_;
};
