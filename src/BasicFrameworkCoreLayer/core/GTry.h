#pragma once

#include "BasicFrameworkCoreLayer/core/GException.h"

// Runs a step that the rest can do without, such as reading data that may be damaged; false when it failed. A
// cancellation and a lack of memory pass.
template <class Step>
bool GTry(Step&& step) {
  try {
    step();
    return true;
  } catch (const GAbortException&) {
    throw;
  } catch (const GMemoryException&) {
    throw;
  } catch (const GException&) {
    return false;
  }
}
