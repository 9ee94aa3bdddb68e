#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/ipc/GIPCSharedMemory.h"
#include "BasicFrameworkCoreLayer/ipc/PUNIXIPMutexImp.h"

struct GIPCMessage {
  std::int32_t sender = 0;  // process
  std::int32_t type = 0;
  GBuffer payload;
};

// Messages for one process, in memory that it shares with the senders. Failures are those of the lock and of the
// memory; one thread at a time uses the object.
class GIPCQueue : GNonCopyable {
 public:
  // Attaches to the queue that another process has made.
  GIPCQueue(std::int32_t process, std::int32_t queue);
  // Makes a queue of this process, with room for `capacity` bytes: each message takes its payload and 20 more.
  static std::unique_ptr<GIPCQueue> Create(std::int32_t queue, std::int32_t capacity);
  ~GIPCQueue();

  // False when the queue is full.
  bool Send(std::int32_t type, const GBuffer& payload);
  // Does nothing when the same type and payload wait already.
  bool SendUnique(std::int32_t type, const GBuffer& payload);
  bool ContainsMessage(std::int32_t type, const GBuffer& payload);
  // Empties the queue, also when damaged content raises 40161; `messages` then holds what stood before it.
  void ReadAllMessages(GTable<GIPCMessage>& messages);

 private:
  GIPCQueue(std::int32_t process, std::int32_t queue, std::int32_t capacity);

  template <class Use>
  void ForEachMessage(Use use) const;
  bool Contains(std::int32_t type, const GBuffer& payload) const;
  bool Append(std::int32_t type, const GBuffer& payload);
  std::int32_t ReadEnd() const;

  PUNIXIPMutexImp mutex_;
  std::unique_ptr<GIPCSharedMemory> memory_;
};

// Lists the queues of all listening processes. What this object has registered goes with it.
class GIPCDirectory : GNonCopyable {
 public:
  using Entry = GPair<std::int32_t, std::int32_t>;  // process, queue

  GIPCDirectory();
  ~GIPCDirectory();
  void Register(std::int32_t process, std::int32_t queue);  // 40160 when full
  void Unregister(std::int32_t process, std::int32_t queue);
  GTable<Entry> GetEntries();

 private:
  std::int32_t ReadEnd() const;
  void Remove(const Entry& entry);

  PUNIXIPMutexImp mutex_;
  std::unique_ptr<GIPCSharedMemory> memory_;
  GTable<Entry> own_;
};
