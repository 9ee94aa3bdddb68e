#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GvVariableSet;

// The variable set of the current configuration. It is read when it is first asked for, and again once the file has
// changed. There is one while the module runs.
class GvAppliedVariableSet final : private GObserver {
 public:
  static void CreateInstance();
  static void DestroyInstance();
  static GvAppliedVariableSet* GetInstance();

  // Answers the collection of managed files that lists a file, or null. Such a collection tells of changes itself.
  using CollectionFinder = GSubject* (*)(const GPathName& path);
  static void SetCollectionFinder(CollectionFinder finder);

  void SetPath(const GPathName& path);
  void Clear() { SetPath(GPathName()); }
  // Null without a path. A file that can't be read gives a set that is not valid.
  std::shared_ptr<const GvVariableSet> GetVariableSet();

 private:
  void UpdateWithMessage(GSubject& subject, std::int32_t message) override;
  void Drop();

  GPathName path_;
  std::shared_ptr<const GvVariableSet> set_;
  GFileIdentity identity_;
  GSubject* collection_ = nullptr;
};
