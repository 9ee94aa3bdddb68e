#pragma once

#include <memory>

#include "VisitorFrameworkLayer/GOVisitorModule.h"

// The one T of the process, which `make` makes when it is first asked for. It goes when the visitors' module stops,
// while the objects that it holds can still go too, and never at the end of the process.
template <class T, class Make>
T& GOKeptUntilStop(Make make) {
  static std::unique_ptr<T>& kept = *new std::unique_ptr<T>;
  if (!kept) {
    kept = make();
    GOVisitorModule::AtStop([] { kept.reset(); });
  }
  return *kept;
}

template <class T>
T& GOKeptUntilStop() {
  return GOKeptUntilStop<T>([] { return std::make_unique<T>(); });
}
