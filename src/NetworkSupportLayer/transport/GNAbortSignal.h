#pragma once

#include <atomic>

// Ends what a thread waits for from any other thread, at once. It stays raised until somebody clears it.
class GNAbortSignal {
 public:
  GNAbortSignal();
  GNAbortSignal(const GNAbortSignal&) = delete;
  GNAbortSignal& operator=(const GNAbortSignal&) = delete;
  ~GNAbortSignal();

  void Raise();
  void Clear();
  bool IsRaised() const { return raised_; }
  // Readable while the signal is raised.
  int GetDescriptor() const { return descriptor_; }

 private:
  std::atomic<bool> raised_ = false;
  int descriptor_;
};
