#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GOVTable;
class GmAcquiredActionList;
class GmAcquiredProfile;
class GmActionList;
class GmProfile;
class GvVariableContext;

// The profile and the action lists of a configuration, and the visitors that they stand for. It holds working copies
// and never changes one: a file that has changed gets a new copy, so reports may share the old one.
class GPrMutators {
 public:
  struct Inspection {
    bool hasActions = false, hasChecks = false, removesVeltraceInfo = false;
  };
  struct Reloaded {
    bool profile = false, actionLists = false;
  };

  // False, and nothing changes, when the file is not of that kind.
  bool SetProfileFromFile(const GPathName& path);
  bool AddActionListFromFile(const GPathName& path);
  void SetProfileFromObject(const GmProfile& source);
  void AddActionListFromObject(const GmActionList& source);
  void RemoveProfile() { profile_ = {}; }
  void RemoveAllActionLists() { actionLists_.clear(); }
  // One whose file is gone or damaged stays, as one that is not valid.
  Reloaded ReloadChangedMutators();

  bool IsEmpty() const { return !HasProfile() && actionLists_.empty(); }
  bool HasProfile() const { return profile_.file != nullptr; }
  // Both null unless there is a valid one.
  GmProfile* GetProfileMutator() const;
  std::shared_ptr<GmAcquiredProfile> ShareProfile() const { return GetProfileMutator() ? profile_.file : nullptr; }
  // Empty when it has none.
  const GPathName& GetProfilePath() const { return profile_.path; }
  // The first one that is damaged, gone or not understood; null when all are valid.
  const GPathName* FindInvalidActionList() const;
  // Of the action lists and the host's OPI functions; the profile does not count.
  Inspection InspectMutators() const;
  // Each name once.
  GTable<GString> CollectRequiredVariables() const;

  // These answer a result code. The first appends all that a run does; `profileCopy` may be null, and gets the profile
  // with the values of its variables. The second evaluates no variable.
  std::int32_t BuildVisitorList(GvVariableContext& variables, GOVTable& out, GmProfile* profileCopy) const;
  std::int32_t CheckMutatorSyntax() const;

 private:
  template <class File>
  struct Entry {
    std::shared_ptr<File> file;
    GPathName path;  // empty for the copy of an object
    GFileIdentity identity;

    static Entry Load(const GPathName& path);
    bool ReloadIfChanged();
  };
  std::int32_t BuildActionListVisitors(GvVariableContext& variables, GOVTable& out) const;
  void UpgradeOldProfile();

  Entry<GmAcquiredProfile> profile_;
  std::vector<Entry<GmAcquiredActionList>> actionLists_;
};

// Whether the selections and settings of all its visitors are right. Else `reason` says what is not; it may be null.
bool GPrHasCorrectSyntax(const GOVTable& table, GString* reason = nullptr);

// For a file that gave no profile and no action list. Nothing is wrong with one that the system lets nobody read or
// copy: this fails again, and tells why.
void GPrRequireCopy(const GPathName& path);
