#include "BasicFrameworkCoreLayer/ipc/GIPCQueue.h"

#include <mutex>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/ipc/GIPCNames.h"
#include "BasicFrameworkCoreLayer/platform/GProcessInfo.h"

namespace {

constexpr std::int32_t kUnknownVersion = 40154;
constexpr std::int32_t kNoSpace = 40160;
constexpr std::int32_t kDamaged = 40161;
constexpr std::int32_t kNoSuchMemory = 40165;

using Guard = std::lock_guard<PUNIXIPMutexImp>;

GBuffer MakeObjectName(GIPCObjectKind kind, const GBuffer& name) {
  return JoinIdentifiers(GBuffer(GIPCNamePrefix(kind)), name);
}

// Queue: version, end of the messages, messages. Each message: state, number of bytes that follow, sender, type, length
// of the payload, payload.
constexpr std::int32_t kQueueVersion = 1;
constexpr std::int32_t kQueueEndAt = 4;
constexpr std::int32_t kQueueStart = 8;
constexpr std::int32_t kStateMessage = 1;
constexpr std::int32_t kMessageFields = 12;  // sender, type, length

// Directory: two numbers of its creator, end of the entries, entries of two numbers.
constexpr std::int32_t kDirectoryEndAt = 8;
constexpr std::int32_t kDirectoryStart = 12;
constexpr std::int32_t kEntrySize = 8;
constexpr std::int32_t kMaxEntries = 1024;

}  // namespace

GIPCQueue::GIPCQueue(std::int32_t process, std::int32_t queue)
    : mutex_(MakeObjectName(kIPCSharedLock, MakeQueueName(process, queue))) {
  Guard guard(mutex_);
  memory_ = std::make_unique<GIPCSharedMemory>(MakeObjectName(kIPCSharedData, MakeQueueName(process, queue)));
  if (memory_->ReadLong(0) == kQueueVersion) return;
  memory_.reset();
  throw GSimpleException(kUnknownVersion);
}

GIPCQueue::GIPCQueue(std::int32_t process, std::int32_t queue, std::int32_t capacity)
    : mutex_(MakeObjectName(kIPCSharedLock, MakeQueueName(process, queue))) {
  Guard guard(mutex_);
  memory_ = std::make_unique<GIPCSharedMemory>(MakeObjectName(kIPCSharedData, MakeQueueName(process, queue)),
                                               kQueueStart + capacity);
  memory_->WriteLong(0, kQueueVersion);
  memory_->WriteLong(kQueueEndAt, kQueueStart);
}

std::unique_ptr<GIPCQueue> GIPCQueue::Create(std::int32_t queue, std::int32_t capacity) {
  return std::unique_ptr<GIPCQueue>(new GIPCQueue(GProcessInfo::GetCurrentProcessId(), queue, capacity));
}

GIPCQueue::~GIPCQueue() {
  Guard guard(mutex_);
  memory_.reset();
}

std::int32_t GIPCQueue::ReadEnd() const {
  const std::int32_t end = memory_->ReadLong(kQueueEndAt);
  if (end < kQueueStart || end > memory_->GetDataSize()) throw GSimpleException(kDamaged);
  return end;
}

// Until `use` answers false.
template <class Use>
void GIPCQueue::ForEachMessage(Use use) const {
  const std::int32_t end = ReadEnd();
  for (std::int64_t at = kQueueStart; at < end;) {
    const std::int32_t state = memory_->ReadLong(at);
    const std::int32_t size = memory_->ReadLong(at + 4);
    const std::int64_t fields = at + 8;
    at = fields + size;
    if (size < 0 || at > end) throw GSimpleException(kDamaged);
    if (state != kStateMessage) continue;
    const std::int32_t length = memory_->ReadLong(fields + 8);
    if (length > size - kMessageFields) throw GSimpleException(kDamaged);
    if (!use(GIPCMessage{memory_->ReadLong(fields), memory_->ReadLong(fields + 4),
                         memory_->ReadBuffer(fields + kMessageFields, length)})) {
      return;
    }
  }
}

bool GIPCQueue::Contains(std::int32_t type, const GBuffer& payload) const {
  bool found = false;
  ForEachMessage([&](const GIPCMessage& message) {
    found = message.type == type && message.payload == payload;
    return !found;
  });
  return found;
}

bool GIPCQueue::Append(std::int32_t type, const GBuffer& payload) {
  const std::int32_t at = ReadEnd();
  const std::int64_t end = at + 8LL + kMessageFields + payload.GetLength();
  if (end > memory_->GetDataSize()) return false;
  memory_->WriteLong(at, kStateMessage);
  memory_->WriteLong(at + 4, kMessageFields + payload.GetLength());
  memory_->WriteLong(at + 8, GProcessInfo::GetCurrentProcessId());
  memory_->WriteLong(at + 12, type);
  memory_->WriteLong(at + 16, payload.GetLength());
  memory_->WriteBuffer(at + 20, payload);
  memory_->WriteLong(kQueueEndAt, static_cast<std::int32_t>(end));
  return true;
}

bool GIPCQueue::Send(std::int32_t type, const GBuffer& payload) {
  Guard guard(mutex_);
  return Append(type, payload);
}

bool GIPCQueue::SendUnique(std::int32_t type, const GBuffer& payload) {
  Guard guard(mutex_);
  return Contains(type, payload) || Append(type, payload);
}

bool GIPCQueue::ContainsMessage(std::int32_t type, const GBuffer& payload) {
  Guard guard(mutex_);
  return Contains(type, payload);
}

void GIPCQueue::ReadAllMessages(GTable<GIPCMessage>& messages) {
  messages.Clear();
  Guard guard(mutex_);
  try {
    ForEachMessage([&](GIPCMessage message) {
      messages.Append(std::move(message));
      return true;
    });
  } catch (const GException&) {
    memory_->WriteLong(kQueueEndAt, kQueueStart);
    throw;
  }
  memory_->WriteLong(kQueueEndAt, kQueueStart);
}

GIPCDirectory::GIPCDirectory() : mutex_(MakeObjectName(kIPCSharedLock, GetIPCName(201))) {
  const GBuffer name = MakeObjectName(kIPCSharedData, GetIPCName(201));
  Guard guard(mutex_);
  try {
    memory_ = std::make_unique<GIPCSharedMemory>(name);
  } catch (const GSimpleException& exception) {
    if (exception.GetCode() != kNoSuchMemory) throw;
    memory_ = std::make_unique<GIPCSharedMemory>(name, kDirectoryStart + kMaxEntries * kEntrySize);
    memory_->WriteLong(kDirectoryEndAt, kDirectoryStart);
  }
}

GIPCDirectory::~GIPCDirectory() {
  Guard guard(mutex_);
  try {
    while (!own_.IsEmpty()) {
      Remove(own_.GetLast());
      own_.RemoveLast();
    }
  } catch (const GException&) {  // damaged by others: nothing to leave
  }
  memory_.reset();
}

std::int32_t GIPCDirectory::ReadEnd() const {
  const std::int32_t end = memory_->ReadLong(kDirectoryEndAt);
  if (end < kDirectoryStart || end > memory_->GetDataSize() || (end - kDirectoryStart) % kEntrySize != 0) {
    throw GSimpleException(kDamaged);
  }
  return end;
}

void GIPCDirectory::Register(std::int32_t process, std::int32_t queue) {
  Guard guard(mutex_);
  const std::int32_t end = ReadEnd();
  if (end + kEntrySize > memory_->GetDataSize()) throw GSimpleException(kNoSpace);
  memory_->WriteLong(end, process);
  memory_->WriteLong(end + 4, queue);
  memory_->WriteLong(kDirectoryEndAt, end + kEntrySize);
  own_.Append({process, queue});
}

void GIPCDirectory::Unregister(std::int32_t process, std::int32_t queue) {
  Guard guard(mutex_);
  Remove({process, queue});
  own_.RemoveValue({process, queue});
}

// The last entry takes its place.
void GIPCDirectory::Remove(const Entry& entry) {
  const std::int32_t end = ReadEnd();
  for (std::int32_t at = kDirectoryStart; at < end; at += kEntrySize) {
    if (memory_->ReadLong(at) != entry.first || memory_->ReadLong(at + 4) != entry.second) continue;
    memory_->WriteBuffer(at, memory_->ReadBuffer(end - kEntrySize, kEntrySize));
    memory_->WriteLong(kDirectoryEndAt, end - kEntrySize);
    return;
  }
}

GTable<GIPCDirectory::Entry> GIPCDirectory::GetEntries() {
  Guard guard(mutex_);
  GTable<Entry> entries;
  for (std::int32_t at = kDirectoryStart, end = ReadEnd(); at < end; at += kEntrySize) {
    entries.Append({memory_->ReadLong(at), memory_->ReadLong(at + 4)});
  }
  return entries;
}
