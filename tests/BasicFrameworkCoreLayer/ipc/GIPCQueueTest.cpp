/*
 * Tests locks, message queues and a directory that processes share through objects in shared
 * memory. Work for a second process runs in a forked child, and since a failed expectation there
 * would not reach the test program, the child reports by its exit status alone. Other tests write
 * damaged or foreign numbers straight into the objects' files and check the error code that comes
 * back. Names of locks and queues carry a process number, so that test programs running side by
 * side do not meet in one object.
 */
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <vector>
#include <functional>
#include <mutex>
#include <thread>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/ipc/GIPCManager.h"
#include "BasicFrameworkCoreLayer/ipc/GIPCNames.h"

namespace {

// Runs in a process of its own; its end skips all destructors, as a crash would.
pid_t Start(const std::function<bool()>& work) {
  const pid_t pid = fork();
  if (pid != 0) return pid;
  bool good = false;
  try {
    // Locals of the work are still destroyed when it returns; what the caller holds is not. An
    // exception counts as failure, like false.
    good = work();
  } catch (...) {
  }
  _exit(good ? 0 : 1);
}

// Waits for the child and reaps it, so it can be asked once for a process. A child killed by a
// signal fails at WIFEXITED.
bool Succeeded(pid_t pid) {
  int status = 0;
  return waitpid(pid, &status, 0) == pid && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

// Gives 0 when nothing is thrown; exceptions of other types pass through and fail the test.
std::int32_t CodeOf(const std::function<void()>& action) {
  try {
    action();
  } catch (const GException& exception) {
    return exception.GetCode();
  }
  return 0;
}

std::string SharedFile(const std::string& name) { return "/dev/shm/" + name; }

// Overwrites 32-bit numbers of a shared object from outside.
void Patch(const std::string& name, off_t offset, std::initializer_list<std::int32_t> values) {
  // O_CREAT lets a test put up an object before any class has made it. Nothing is truncated, so
  // bytes outside the written numbers keep their values.
  const int file = open(SharedFile(name).c_str(), O_WRONLY | O_CREAT, 0600);
  for (const std::int32_t value : values) {
    ASSERT_EQ(pwrite(file, &value, sizeof(value), offset), ssize_t{sizeof(value)});
    offset += sizeof(value);
  }
  close(file);
}

// Offset of the part that holds the messages. Its end mark stands at +4 and the first record at
// +8, so a queue made for 100 bytes has 4108 + 8 + 100 in total.
constexpr off_t kQueueData = 4108;

// To be called before Start: in the child getpid() gives another number and so another name.
GBuffer UniqueName(const char* kind) { return GBuffer::Concat(GBuffer(kind), GBuffer::FromLong(getpid())); }

TEST(IPCNames, Identifiers) {
  EXPECT_EQ(MakeQueueName(417, 2), "P417MQ2");
  EXPECT_EQ(MakeQueueName(5, 0), "P5MQ0");
  EXPECT_EQ(ValidateIdentifier("NrvShL_P1MQ0"), "NrvShL_P1MQ0");
  EXPECT_TRUE(ValidateIdentifier("").IsEmpty());
  EXPECT_EQ(GetIPCName(201), "GIPC");
  EXPECT_TRUE(GetIPCName(999).IsEmpty());
  EXPECT_STREQ(GIPCNamePrefix(2), "NrvShD");
  EXPECT_EQ(GIPCNamePrefix(-1), nullptr);
  EXPECT_EQ(CodeOf([] { ValidateIdentifier("P-1"); }), 40162);
  EXPECT_EQ(CodeOf([] { MakeQueueName(-1, 0); }), 40162);
  EXPECT_EQ(CodeOf([] { IdentifierFromString(GString::FromUTF8("\u00e9")); }), 40162);
}

TEST(IPMutex, ExcludesOtherProcesses) {
  const GBuffer name = UniqueName("Excl");
  const std::string counter = SharedFile("Count" + std::to_string(getpid()));
  const int file = open(counter.c_str(), O_RDWR | O_CREAT, 0600);
  constexpr std::int32_t kProcesses = 4, kRounds = 50;
  std::int32_t value = 0;
  ASSERT_EQ(pwrite(file, &value, sizeof(value), 0), ssize_t{sizeof(value)});
  std::vector<pid_t> children;
  for (std::int32_t i = 0; i < kProcesses; ++i) {
    children.push_back(Start([&] {
      // Made after the fork, so each child opens the lock by its name. It is destroyed when the
      // lambda returns, before _exit.
      PUNIXIPMutexImp mutex(name);
      for (std::int32_t round = 0; round < kRounds; ++round) {
        std::lock_guard guard(mutex);
        std::int32_t seen = 0;
        // The children share one descriptor and its file position, hence pread and pwrite with a
        // fixed offset.
        if (pread(file, &seen, sizeof(seen), 0) != sizeof(seen)) return false;
        // Widens the gap between reading and writing. Without the lock two children could read the
        // same number, and the sum would fall short of 4 * 50 = 200.
        std::this_thread::yield();
        if (pwrite(file, &++seen, sizeof(seen), 0) != sizeof(seen)) return false;
      }
      return true;
    }));
  }
  for (const pid_t child : children) EXPECT_TRUE(Succeeded(child));
  ASSERT_EQ(pread(file, &value, sizeof(value), 0), ssize_t{sizeof(value)});
  EXPECT_EQ(value, kProcesses * kRounds);
  close(file);
  std::filesystem::remove(counter);
  EXPECT_FALSE(std::filesystem::exists(SharedFile(name.ToStdString()))) << "the last one removes the lock";
}

TEST(IPMutex, PassesOnFromADeadHolder) {
  const GBuffer name = UniqueName("Dead");
  PUNIXIPMutexImp mutex(name);
  ASSERT_TRUE(Succeeded(Start([&] {
    // Left on the heap on purpose: a local would be destroyed when the lambda returns, and the
    // process would not end as the holder.
    PUNIXIPMutexImp& lost = *new PUNIXIPMutexImp(name);
    lost.Lock();
    return true;
  })));
  const auto start = std::chrono::steady_clock::now();
  mutex.Lock();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
  mutex.Unlock();
  // The lost object never ran its destructor, so the test removes the file itself.
  std::filesystem::remove(SharedFile(name.ToStdString()));
}

TEST(IPMutex, RefusesBadNamesAndForeignVersions) {
  EXPECT_EQ(CodeOf([] { PUNIXIPMutexImp mutex{GBuffer()}; }), 40201);
  // The limit lies between 29 characters, accepted below, and these 30.
  EXPECT_EQ(CodeOf([] { PUNIXIPMutexImp mutex{GBuffer("abcdefghijklmnopqrstuvwxyz1234")}; }), 40201);
  EXPECT_EQ(CodeOf([] { PUNIXIPMutexImp mutex{GBuffer("abcdefghijklmnopqrstuvwxyz123")}; }), 0);
  const std::string name = UniqueName("Vers").ToStdString();
  // The second number is the version and the third, at offset 8, the open count. A refused
  // constructor must leave that count at 7.
  Patch(name, 0, {0x4D555458, 2, 7, 0, 0});
  EXPECT_EQ(CodeOf([&] { PUNIXIPMutexImp mutex{GBuffer(name)}; }), 40154);
  std::int32_t openCount = 0;
  const int file = open(SharedFile(name).c_str(), O_RDONLY);
  EXPECT_EQ(pread(file, &openCount, sizeof(openCount), 8), ssize_t{sizeof(openCount)});
  close(file);
  EXPECT_EQ(openCount, 7);
  std::filesystem::remove(SharedFile(name));
}

TEST(IPMutex, UsesNothingOfOtherUsers) {
  if (geteuid() != 0) GTEST_SKIP() << "only root can make files of others";
  const std::string name = UniqueName("Other").ToStdString();
  // Version 1 is accepted, so the refusal below can come only from the owner of the file.
  Patch(name, 0, {0x4D555458, 1, 1, 1, 1});  // held by a process that never ends
  ASSERT_EQ(chown(SharedFile(name).c_str(), 65534, 65534), 0);
  EXPECT_EQ(CodeOf([&] { PUNIXIPMutexImp mutex{GBuffer(name)}; }), 40200);
  std::filesystem::remove(SharedFile(name));

  const std::unique_ptr<GIPCQueue> inbox = GIPCQueue::Create(6, 100);
  const std::string data = SharedFile("NrvShD" + MakeQueueName(getpid(), 6).ToStdString());
  ASSERT_EQ(chown(data.c_str(), 65534, 65534), 0);
  EXPECT_EQ(CodeOf([] { GIPCQueue queue(getpid(), 6); }), 40167);
}

TEST(IPCQueue, CarriesMessagesInOrder) {
  const std::unique_ptr<GIPCQueue> inbox = GIPCQueue::Create(3, 100);
  const pid_t receiver = getpid();
  const pid_t sender = Start([&] {
    GIPCQueue queue(receiver, 3);
    // A record takes 20 bytes and its payload, so "first" needs 25. SendUnique reports success but
    // adds nothing, as the same message is still waiting. After 100 bytes even an empty message,
    // which needs 20, is refused.
    return queue.Send(7, GBuffer("first")) && queue.SendUnique(7, GBuffer("first")) && queue.Send(-8, GBuffer()) &&
           queue.Send(9, GBuffer("01234567890123456789012345678901234")) /* 25 + 20 + 55: full */ &&
           !queue.Send(9, GBuffer());
  });
  ASSERT_TRUE(Succeeded(sender));
  GTable<GIPCMessage> messages;
  inbox->ReadAllMessages(messages);
  ASSERT_EQ(messages.GetCount(), 3);
  EXPECT_EQ(messages[0].sender, sender);
  EXPECT_EQ(messages[0].type, 7);
  EXPECT_EQ(messages[0].payload, "first");
  EXPECT_EQ(messages[1].type, -8);
  EXPECT_EQ(messages[2].payload.GetLength(), 35);
  // The first reading emptied the queue, and the second one clears the table it is given.
  inbox->ReadAllMessages(messages);
  EXPECT_TRUE(messages.IsEmpty());
}

TEST(IPCQueue, SurvivesWhatOthersWrite) {
  const std::unique_ptr<GIPCQueue> inbox = GIPCQueue::Create(4, 100);
  const std::string name = "NrvShD" + MakeQueueName(getpid(), 4).ToStdString();
  GTable<GIPCMessage> messages;
  // The numbers of end go to the end mark and those of record to +29, behind 8 bytes and the good
  // message: 29 + 20 gives the end of 49. A size of 12 goes with a record of 20 bytes, so it
  // leaves out 8, and a size of -8 would make a step of zero. The count tells how many messages
  // are kept although the reader throws.
  struct Case {
    const char* what;
    std::initializer_list<std::int32_t> end, record;  // the record stands behind a good message of 21 bytes
    std::int32_t code, count;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"a size below zero", {49}, {1, -8, 0, 0, 0}, 40161, 1},
           {"a size beyond the end", {49}, {1, 1 << 30, 0, 0, 0}, 40161, 1},
           {"a payload beyond its record", {49}, {1, 12, 0, 0, 1 << 30}, 40161, 1},
           {"a payload below zero", {49}, {1, 12, 0, 0, -1}, 40161, 1},
           {"an end behind the memory", {1 << 30}, {}, 40161, 0},
           {"an end before the start", {-1}, {}, 40161, 0},
           {"another state", {49}, {2, 12, 0, 0, 0}, 0, 1},
       }) {
    // This must succeed in each round, also after a reading that threw.
    ASSERT_TRUE(inbox->Send(1, GBuffer("x"))) << c.what;
    Patch(name, kQueueData + 4, c.end);
    Patch(name, kQueueData + 29, c.record);
    EXPECT_EQ(CodeOf([&] { inbox->ReadAllMessages(messages); }), c.code) << c.what;
    EXPECT_EQ(messages.GetCount(), c.count) << c.what;
  }
  Patch(name, 0, {1 << 30});
  EXPECT_EQ(CodeOf([&] { GIPCQueue queue(getpid(), 4); }), 40167) << "a total beyond the object";
  // The total is right again, so that only version 2 can be the reason for the other code.
  Patch(name, 0, {4108 + 108, 2});
  EXPECT_EQ(CodeOf([&] { GIPCQueue queue(getpid(), 4); }), 40154);
  // The inbox is still open and its destructor runs after this, so the version goes back to 1.
  Patch(name, 4, {1});
}

TEST(IPCQueue, OfADeadProcessIsRemoved) {
  // release() keeps the destructor from running, so the queue outlives its process. Waiting for
  // the child also reaps it; until then its process number would still be taken.
  const pid_t owner = Start([] { return GIPCQueue::Create(5, 100).release() != nullptr; });
  ASSERT_TRUE(Succeeded(owner));
  const std::string name = MakeQueueName(owner, 5).ToStdString();
  EXPECT_TRUE(std::filesystem::exists(SharedFile("NrvShD" + name)));
  // The failed attempt to open the queue is what clears the data object away.
  EXPECT_EQ(CodeOf([&] { GIPCQueue queue(owner, 5); }), 40165);
  EXPECT_FALSE(std::filesystem::exists(SharedFile("NrvShD" + name)));
  std::filesystem::remove(SharedFile("NrvShL" + name));
}

TEST(IPCDirectory, ListsTheListeners) {
  // Every program of this user shares the directory: only our own entries count.
  const std::int32_t first = 100000000 + getpid() * 4;
  GIPCDirectory reader;
  const auto getOwn = [&] {
    std::vector<std::int32_t> own;
    for (const GIPCDirectory::Entry& entry : reader.GetEntries()) {
      if (entry.first >= first && entry.first < first + 4) own.push_back(entry.first - first);
    }
    return own;
  };
  {
    GIPCDirectory directory;
    for (const std::int32_t process : {1, 2, 3}) directory.Register(first + process, 1);
    // This number was never registered; taking it out must do no harm.
    directory.Unregister(first, 1);
    directory.Unregister(first + 1, 1);
    EXPECT_EQ(getOwn(), (std::vector<std::int32_t>{3, 2}));
  }
  // The entries 2 and 3 were not unregistered, but went with the directory that had registered
  // them.
  EXPECT_TRUE(getOwn().empty());
}

// Answers every message with the same text and "!".
struct Answerer : GIPCMessageHandler {
  explicit Answerer(GIPCManager& owner) : manager(owner) {}
  void HandleIPCMessage(const GIPCMessage& message) override {
    manager.Post({message.sender, 1, message.type + 1, GBuffer::Concat(message.payload, GBuffer("!")), true});
    ++count;
  }
  GIPCManager& manager;
  int count = 0;
};

struct Listener : GIPCMessageHandler {
  void HandleIPCMessage(const GIPCMessage& message) override { text = message.payload.ToStdString(); }
  std::string text;
};

TEST(IPCManager, TwoProcessesTalk) {
  GIPCManager& manager = AcquireIPCManager();
  manager.OpenInbox(1);
  Answerer answerer(manager);
  manager.AddHandler(70, answerer);
  const pid_t here = getpid();
  const pid_t there = Start([&] {
    // The child builds a manager of its own, as the one it inherited was set up for the parent's
    // inbox.
    GIPCManager other;
    other.OpenInbox(1);
    Listener listener;
    other.AddHandler(71, listener);
    // No inbox 99 is open in the parent. This message must not hold up the next one.
    other.Post({here, 99, 70, GBuffer("nobody listens"), false});
    other.Post({here, 1, 70, GBuffer("hello"), false});
    // Gives up after 2000 * 5 ms, about ten seconds. The child calls Receive itself, while the
    // parent below is driven by the idle notice.
    for (int i = 0; i < 2000 && listener.text.empty(); ++i) {
      other.Receive(kIdleSliceSignal, {});
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return listener.text == "hello!";
  });
  for (int i = 0; i < 2000 && answerer.count == 0; ++i) {
    GEmitNotice(kIdleSliceSignal);
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  // One more slice before the count is checked, so that a second delivery could still show.
  GEmitNotice(kIdleSliceSignal);
  EXPECT_TRUE(Succeeded(there));
  EXPECT_EQ(answerer.count, 1);
  manager.RemoveHandler(70, answerer);
  ReleaseIPCManager();
}

}  // namespace
