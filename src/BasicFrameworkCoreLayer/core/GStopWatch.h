/*
 * Measures on the steady clock, which changes of the system time do not move, as finished seconds
 * plus the current run.
 */
#pragma once

#include <chrono>

// Adds up the seconds it runs.
class GStopWatch {
 public:
  bool IsRunning() const { return running_; }
  void Start() {
    if (running_) return;
    running_ = true;
    start_ = Now();
  }
  void Stop() {
    // Read before the flag falls, since GetElapsed adds the current run only while it is set.
    elapsed_ = GetElapsed();
    running_ = false;
  }
  void Restart() {
    running_ = true;
    elapsed_ = 0;
    start_ = Now();
  }
  double GetElapsed() const { return running_ ? elapsed_ + Now() - start_ : elapsed_; }

 private:
  static double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
  }

  double start_ = 0;
  double elapsed_ = 0;
  bool running_ = false;
};
