#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GString;
template <class T>
class GTable;

// Names of the objects that processes share. They are made of ASCII letters, digits and underscores; anything else
// raises 40162.
constexpr std::int32_t GIPCMaxNameLength() { return 28; }

enum GIPCObjectKind : std::int32_t { kIPCDefault = 0, kIPCMutex = 1, kIPCSharedData = 2, kIPCSharedLock = 3 };
// Null for any other kind.
const char* GIPCNamePrefix(std::int32_t kind);
// Numbered pieces of names; empty for a number without one.
GBuffer GetIPCName(std::int32_t number);

GBuffer ValidateIdentifier(const char* text);
GBuffer IdentifierFromString(const GString& text);
GBuffer JoinIdentifiers(const GBuffer& first, const GBuffer& second);
// "P417MQ2" for queue 2 of process 417.
GBuffer MakeQueueName(std::int32_t process, std::int32_t queue);

// Login sessions. Here all processes of the machine are in one.
class GSessionInfo {
 public:
  static constexpr std::int32_t GetSessionID() { return -1; }
  static void GetSessionIDs(GTable<std::int32_t>& sessions);
};
