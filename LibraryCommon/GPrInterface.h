#pragma once

// The started library. It puts the library's colour settings in force while it lives, and takes them back.
class GPrInterface {
 public:
  GPrInterface();
  GPrInterface(const GPrInterface&) = delete;
  GPrInterface& operator=(const GPrInterface&) = delete;
  ~GPrInterface();

  // Forgets what only makes later work faster.
  void Reset();
};
