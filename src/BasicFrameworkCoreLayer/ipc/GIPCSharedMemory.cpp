/*
 * Maps a named shared-memory object that starts with a list of the attached processes and has the
 * caller's data behind it. One constructor joins an existing object after dropping dead processes
 * from its list; the other replaces whatever has the name. Both go through Map, which sets the
 * bounds for later access, and then Register, which enters this process. The destructor takes the
 * entry out again and removes the name when the list is empty. Nothing here locks, so the caller
 * must hold its lock around construction and destruction too.
 */
#include "BasicFrameworkCoreLayer/ipc/GIPCSharedMemory.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GProcessInfo.h"

namespace {

constexpr std::int32_t kVersion = 1;
constexpr std::int32_t kMaxProcesses = 1024;

GBuffer MakeName(const GBuffer& identifier) {
  constexpr std::int32_t kMaxLength = 28;
  if (identifier.IsEmpty() || identifier.GetLength() > kMaxLength) throw GSimpleException(40162);
  return GBuffer::Concat(GBuffer("/"), identifier);
}

}  // namespace

struct GIPCSharedMemory::Header {
  std::int32_t totalSize;
  std::int32_t version;
  std::int32_t listLength;  // in bytes
  std::int32_t processes[kMaxProcesses];

  // Forces the count into the array whatever another process wrote: a length of 5000 gives 1250,
  // then 1024, and -8 gives 0.
  std::int32_t GetCount() const { return std::clamp(listLength / 4, 0, kMaxProcesses); }
  // Fills the gap with the last entry, so the order changes; the list must not be empty.
  void RemoveAt(std::int32_t index) {
    const std::int32_t last = GetCount() - 1;
    processes[index] = processes[last];
    listLength = 4 * last;
  }
};

GIPCSharedMemory::GIPCSharedMemory(const GBuffer& identifier) : name_(MakeName(identifier)) {
  descriptor_ = shm_open(name_.CStr(), O_RDWR, 0);
  if (descriptor_ < 0) throw GSimpleException(40165);
  try {
    Map();
    if (header_->version != kVersion) throw GSimpleException(40154);
    // Goes backwards because RemoveAt moves the last entry into the gap, and that one has been
    // looked at already.
    for (std::int32_t i = header_->GetCount(); i-- > 0;) {
      if (!GProcessInfo::IsProcessRunning(header_->processes[i])) header_->RemoveAt(i);
    }
    if (header_->GetCount() == 0) {
      shm_unlink(name_.CStr());
      throw GSimpleException(40165);
    }
    Register();
  } catch (...) {
    // No destructor runs when a constructor throws, so the mapping and the descriptor must go
    // here.
    Close();
    throw;
  }
}

GIPCSharedMemory::GIPCSharedMemory(const GBuffer& identifier, std::int32_t dataSize) : name_(MakeName(identifier)) {
  // Processes still attached to an older object keep their mapping of it; the name leads to the
  // new one.
  shm_unlink(name_.CStr());
  descriptor_ = shm_open(name_.CStr(), O_RDWR | O_CREAT | O_EXCL, 0600);
  if (descriptor_ < 0) throw GSimpleException(40165);
  try {
    // For 100 bytes of data this is 4108 + 100 = 4208. It must be in the object before Map, which
    // reads it from there.
    const std::int32_t size = static_cast<std::int32_t>(sizeof(Header)) + dataSize;
    // Takes the memory now: a full shared-memory file system would end the process at the first write.
    if (posix_fallocate(descriptor_, 0, size) != 0 || pwrite(descriptor_, &size, sizeof(size), 0) != sizeof(size)) {
      throw GSimpleException(40170);
    }
    Map();
    header_->version = kVersion;
    Register();
  } catch (...) {
    shm_unlink(name_.CStr());
    Close();
    throw;
  }
}

GIPCSharedMemory::~GIPCSharedMemory() {
  std::int32_t* const end = header_->processes + header_->GetCount();
  const std::int32_t* me = std::find(header_->processes, end, GProcessInfo::GetCurrentProcessId());
  if (me != end) header_->RemoveAt(static_cast<std::int32_t>(me - header_->processes));
  if (header_->GetCount() == 0) shm_unlink(name_.CStr());
  Close();
}

void GIPCSharedMemory::Map() {
  struct stat status;
  std::int32_t total = 0;
  // A total beyond the real size is refused, because touching mapped pages behind the end would
  // kill the process.
  if (fstat(descriptor_, &status) != 0 || status.st_uid != geteuid() ||
      pread(descriptor_, &total, sizeof(total), 0) != sizeof(total) ||
      total < static_cast<std::int32_t>(sizeof(Header)) || total > status.st_size) {
    throw GSimpleException(40167);
  }
  void* mapped = mmap(nullptr, static_cast<std::size_t>(total), PROT_READ | PROT_WRITE, MAP_SHARED, descriptor_, 0);
  if (mapped == MAP_FAILED) throw GSimpleException(40167);
  header_ = static_cast<Header*>(mapped);
  // Kept outside the shared memory, so that a later change of the stored total can't move the
  // bounds that At checks.
  size_ = total;
}

void GIPCSharedMemory::Register() {
  const std::int32_t count = header_->GetCount();
  if (count == kMaxProcesses) throw GSimpleException(40171);
  header_->processes[count] = GProcessInfo::GetCurrentProcessId();
  header_->listLength = 4 * (count + 1);
}

void GIPCSharedMemory::Close() {
  if (header_) munmap(header_, static_cast<std::size_t>(size_));
  close(descriptor_);
}

std::int32_t GIPCSharedMemory::GetDataSize() const { return size_ - static_cast<std::int32_t>(sizeof(Header)); }

std::uint8_t* GIPCSharedMemory::At(std::int64_t offset, std::int64_t length, std::int32_t error) const {
  if (offset < 0 || length < 0 || offset + length > GetDataSize()) throw GSimpleException(error);
  return reinterpret_cast<std::uint8_t*>(header_ + 1) + offset;
}

std::int32_t GIPCSharedMemory::ReadLong(std::int64_t offset) const {
  std::int32_t value;
  std::memcpy(&value, At(offset, sizeof(value), 40161), sizeof(value));
  return value;
}

GBuffer GIPCSharedMemory::ReadBuffer(std::int64_t offset, std::int32_t length) const {
  return GBuffer::FromData(At(offset, length, 40161), length);
}

void GIPCSharedMemory::WriteLong(std::int64_t offset, std::int32_t value) {
  std::memcpy(At(offset, sizeof(value), 40160), &value, sizeof(value));
}

void GIPCSharedMemory::WriteBuffer(std::int64_t offset, const GBuffer& bytes) {
  std::uint8_t* target = At(offset, bytes.GetLength(), 40160);
  if (!bytes.IsEmpty()) std::memcpy(target, bytes.GetData(), static_cast<std::size_t>(bytes.GetLength()));
}
