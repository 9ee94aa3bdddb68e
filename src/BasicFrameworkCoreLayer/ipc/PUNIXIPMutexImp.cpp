#include "BasicFrameworkCoreLayer/ipc/PUNIXIPMutexImp.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <chrono>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GProcessInfo.h"
#include "BasicFrameworkCoreLayer/platform/GSystemInfo.h"

namespace {

using Word = std::int32_t;

// Takes the word for this process. Whether its holder still runs is asked once a second.
void SpinLock(Word& target) {
  using Clock = std::chrono::steady_clock;
  std::atomic_ref<Word> word(target);
  const Word me = GProcessInfo::GetCurrentProcessId();
  const Clock::time_point start = Clock::now();
  std::int64_t asked = 0;
  for (Word expected = 0; !word.compare_exchange_strong(expected, me);) {
    SleepMilliseconds(1);
    const std::int64_t second = std::chrono::duration_cast<std::chrono::seconds>(Clock::now() - start).count();
    const Word holder = word.load();
    const bool dead = second != asked && holder != 0 && !GProcessInfo::IsProcessRunning(holder);
    asked = second;
    expected = dead ? holder : 0;
  }
}

void Release(Word& target) { std::atomic_ref<Word>(target).store(0); }

}  // namespace

// As all processes see it. A new object is all zeros, which is a free lock that nobody has set up yet.
struct PUNIXIPMutexImp::Shared {
  static constexpr Word kMagic = 0x4D555458;
  static constexpr Word kVersion = 1;

  Word magic;
  Word version;
  Word openCount;
  Word lock;      // process that holds the lock
  Word metaLock;  // process that changes the fields above
  Word reserved[15];
};

PUNIXIPMutexImp::PUNIXIPMutexImp(const GBuffer& identifier) : name_(GBuffer::Concat(GBuffer("/"), identifier)) {
  constexpr std::int32_t kMaxLength = 29;
  if (identifier.IsEmpty() || identifier.GetLength() > kMaxLength) throw GSimpleException(40201);
  while (!Attach()) Close();
}

// False when the object was removed meanwhile.
bool PUNIXIPMutexImp::Attach() {
  static_assert(sizeof(Shared) == 80);
  const auto fail = [this](std::int32_t code) {
    Close();
    throw GSimpleException(code);
  };
  descriptor_ = shm_open(name_.CStr(), O_RDWR | O_CREAT, 0600);
  struct stat status;
  // What another user has made there could keep us waiting for ever.
  if (descriptor_ < 0 || fstat(descriptor_, &status) != 0 || status.st_uid != geteuid()) fail(40200);
  // Never shrinks what is there, and fails here rather than at the first write when memory is short.
  if (posix_fallocate(descriptor_, 0, sizeof(Shared)) != 0) fail(40170);
  void* mapped = mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED, descriptor_, 0);
  if (mapped == MAP_FAILED) fail(40167);
  shared_ = static_cast<Shared*>(mapped);

  SpinLock(shared_->metaLock);
  const bool removed = fstat(descriptor_, &status) != 0 || status.st_nlink == 0;
  if (!removed && shared_->magic == 0) {
    shared_->version = Shared::kVersion;
    shared_->openCount = 0;
    shared_->magic = Shared::kMagic;
  }
  const bool known = shared_->magic == Shared::kMagic && shared_->version == Shared::kVersion;
  if (!removed && known) ++shared_->openCount;
  Release(shared_->metaLock);
  if (!removed && !known) fail(40154);
  return !removed;
}

void PUNIXIPMutexImp::Close() {
  if (shared_) munmap(shared_, sizeof(Shared));
  if (descriptor_ >= 0) close(descriptor_);
  shared_ = nullptr;
  descriptor_ = -1;
}

PUNIXIPMutexImp::~PUNIXIPMutexImp() {
  if (held_) Unlock();
  SpinLock(shared_->metaLock);
  if (--shared_->openCount < 1) {
    shared_->openCount = 0;
    shm_unlink(name_.CStr());
  }
  Release(shared_->metaLock);
  Close();
}

void PUNIXIPMutexImp::Lock() {
  SpinLock(shared_->lock);
  held_ = true;
}

void PUNIXIPMutexImp::Unlock() {
  held_ = false;
  Release(shared_->lock);
}
