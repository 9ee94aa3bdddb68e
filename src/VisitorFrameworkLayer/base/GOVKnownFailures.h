#pragma once

#include <exception>
#include <string>
#include <unordered_map>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"

class GString;

// While this lives, one damage is filed once and not for each visitor that meets it: a content that can't be parsed
// fails with one and the same exception for all who come by, and several checks of one name fail in the same words. A
// run forgets it from page to page.
class GOVKnownFailures : public GNonCopyable {
 public:
  GOVKnownFailures();
  ~GOVKnownFailures();
  void Forget();

  // For the exception that is being handled, on the current object; false when it was filed already.
  static bool AddCurrent(const GException& exception, const GString& actionTitle);
  // For the news that damaged contents stay as they are, which one fix tells for all on the page.
  static bool AddRefusal();

 private:
  std::unordered_map<const GException*, std::exception_ptr> exceptions_;  // kept, so that no other gets the address
  std::unordered_set<std::string> lines_;
  bool refused_ = false;
  GOVKnownFailures* outer_;
};

// While it lives, nobody files that a content is damaged: the report that a run works on says so already.
class GOVKnownDamage : GNonCopyable {
 public:
  GOVKnownDamage();
  ~GOVKnownDamage();

 private:
  const bool before_;
};
