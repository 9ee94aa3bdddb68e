#pragma once

// Work that can wait until the host is idle. While the base library runs, clients take part from their construction to
// their destruction.
class GIdleTimeClient {
 public:
  GIdleTimeClient();
  GIdleTimeClient(const GIdleTimeClient&) = delete;
  GIdleTimeClient& operator=(const GIdleTimeClient&) = delete;
  virtual ~GIdleTimeClient();

  // A small piece of the work; false when none is left, which ends the calls.
  virtual bool DoIdle() = 0;
};

// Hands out the idle time: a kIdleSliceSignal gives the clients 50 ms in turn, at most four times a second.
class GIdleTimeManager {
 public:
  static void Create();
  static void Destroy();
};
