/*
 * Runs the steps forwards and undoes them backwards, with done_ as the count of those that ran.
 */
#include "LibraryCommon/GPrStartChain.h"

void GPrStartChain::Start(const GPrInitializeInfo& info) {
  try {
    // Raised only after a step has returned, so one that throws is not stopped itself.
    for (; done_ < steps_.size(); ++done_) {
      if (steps_[done_].start) steps_[done_].start(info);
    }
  } catch (...) {
    Stop();
    throw;
  }
}

void GPrStartChain::Stop() {
  while (done_ > 0) {
    --done_;
    if (!steps_[done_].stop) continue;
    try {
      steps_[done_].stop();
    } catch (...) {
    }
  }
}
