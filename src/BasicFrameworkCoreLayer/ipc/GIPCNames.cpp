#include "BasicFrameworkCoreLayer/ipc/GIPCNames.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

namespace {

constexpr std::int32_t kInvalidIdentifier = 40162;

bool IsIdentifierByte(std::uint8_t byte) {
  return (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z') || (byte >= '0' && byte <= '9') || byte == '_';
}

}  // namespace

const char* GIPCNamePrefix(std::int32_t kind) {
  switch (kind) {
    case kIPCDefault:
      return "NrvDef";
    case kIPCMutex:
      return "NrvMtx";
    case kIPCSharedData:
      return "NrvShD";
    case kIPCSharedLock:
      return "NrvShL";
    default:
      return nullptr;
  }
}

GBuffer GetIPCName(std::int32_t number) {
  switch (number) {
    case 1:
      return GBuffer("P");
    case 2:
      return GBuffer("G");
    case 3:
      return GBuffer("M");
    case 101:
      return GBuffer("MQ");
    case 102:
      return GBuffer("PS");
    case 201:
      return GBuffer("GIPC");
    case 202:
      return GBuffer("GIPCTest");
    default:
      return {};
  }
}

GBuffer ValidateIdentifier(const char* text) {
  GBuffer identifier(text);
  for (const std::uint8_t byte : identifier) {
    if (!IsIdentifierByte(byte)) throw GSimpleException(kInvalidIdentifier);
  }
  return identifier;
}

GBuffer IdentifierFromString(const GString& text) {
  // A character outside ASCII has bytes here that no identifier has.
  return ValidateIdentifier(text.ToUTF8().c_str());
}

GBuffer JoinIdentifiers(const GBuffer& first, const GBuffer& second) {
  return ValidateIdentifier(GBuffer::Concat(first, second).CStr());
}

GBuffer MakeQueueName(std::int32_t process, std::int32_t queue) {
  const GBuffer owner = JoinIdentifiers(GetIPCName(1), GBuffer::FromLong(process));
  return JoinIdentifiers(JoinIdentifiers(owner, GetIPCName(101)), GBuffer::FromLong(queue));
}

void GSessionInfo::GetSessionIDs(GTable<std::int32_t>& sessions) {
  sessions.Clear();
  sessions.Append(GetSessionID());
}
