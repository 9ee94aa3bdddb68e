#pragma once

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"

class GOContextGuard;
class GOObject;

// The context that a walk would have at an object, for work on it outside any walk: the guards of its document, page,
// forms and contents, as far as they are not current already, and its own.
class GOContextChain : GNonCopyable {
 public:
  // Throws 1122500 for what lies neither on a page nor in a form: a resource, an object of a pattern.
  explicit GOContextChain(GOObject* object);
  ~GOContextChain();

 private:
  void AppendContextOf(GOObject* object);
  void Release();

  std::vector<std::unique_ptr<GOContextGuard>> guards_;
};
