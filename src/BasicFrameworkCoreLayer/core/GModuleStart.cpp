/*
 * Counts a module's users and runs its table of steps only when the count leaves zero or returns
 * to it.
 */
#include "BasicFrameworkCoreLayer/core/GModuleStart.h"

void GModuleStart::Start() {
  if (count_ == 0) {
    std::size_t done = 0;
    try {
      for (; done < steps_.size(); ++done) {
        if (steps_[done].start) steps_[done].start();
      }
    } catch (...) {
      // The step that threw is not undone itself, since done still holds its index.
      Undo(done);
      throw;
    }
  }
  ++count_;
}

void GModuleStart::Stop() {
  if (count_ > 0 && --count_ == 0) Undo(steps_.size());
}

void GModuleStart::Undo(std::size_t count) {
  while (count-- > 0) {
    if (!steps_[count].stop) continue;
    try {
      steps_[count].stop();
    } catch (...) {
    }
  }
}
