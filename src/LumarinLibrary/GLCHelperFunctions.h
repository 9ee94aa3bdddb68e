#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "LumarinLibrary/include/NLM.h"

class GDateTime;
class GLCItem;

// How data passes between the host's blocks and the library. Failures are GLCExceptions. The fields of a block may lie
// at odd addresses: copy them, never bind a reference to one.

[[noreturn]] void GLCThrow(std::int32_t errorCode);

// The version of a block: the place of its size in the list, from 1. 2201 for none, 2202 for a size that is not listed.
std::int32_t GLCGetBlockVersion(const void* block, std::initializer_list<std::size_t> sizes);
template <class Block>
std::int32_t GLCCheckBlockSize(const Block* block, std::initializer_list<std::size_t> sizes) {
  static_assert(alignof(Block) == 4, "with padding at its end, two versions of a block could have one size");
  return GLCGetBlockVersion(block, sizes);
}
template <class Block>
void GLCCheckBlock(const Block* block) {
  GLCCheckBlockSize(block, {sizeof(Block)});
}

// Texts. An encoding is a number of NLM_Encoding; 2203 for others.
const GEncoding* GLCEncodingFromEnum(std::int32_t encoding);  // null for NLM_ENCODING_NONE
void GLCCheckEncodingEnum(std::int32_t encoding);             // refuses that one too
std::int32_t GLCCharPtrLength(const char* text, std::int32_t encoding);
GString GLCStringFromCharPtr(const char* text, std::int32_t encoding);
GBuffer GLCStringToBytes(const GString& text, std::int32_t encoding);  // 2206 when that would lose something
GBuffer GLCBufferFromBlock(const NLM_Text* block);
// These two cut what does not fit, and then throw 2204.
void GLCBytesToBlock(const GBuffer& bytes, NLM_Text* block);
void GLCStringToBlock(const GString& text, std::int32_t encoding, NLM_Text* block);
// All or nothing; the joined form leaves the length field alone when it writes.
void GLCBufferToBlock(const GBuffer& bytes, NLM_Text* block);
void GLCJoinToBlock(const std::vector<GBuffer>& parts, const GBuffer& separator, NLM_Text* block);

class GLCFilePath {
 public:
  static GPathName Read(const NLM_FilePath* block);  // empty when the host gave none
  // By which the host can open the file; 2206 for a name that this encoding can't hold.
  static GBuffer ToBytes(const GPathName& path, std::int32_t encoding);
  // The path without links in it, also where nothing is there yet; 3003 for an empty one.
  static GPathName Normalize(const GPathName& path);
  static void CheckFileExists(const GPathName& path);  // 3003, also for a folder and a relative path
};

struct GLCPasswordPair {
  std::optional<GBuffer> user, owner;
  // Both absent without a block.
  static GLCPasswordPair Read(const NLM_Passwords* block);
};

// A moment as a clock in its own time zone shows it.
class GLCDateTime {
 public:
  static GLCDateTime FromDateTime(const GDateTime& date);
  void WriteBlock(NLM_DateTime* block) const;

 private:
  NLM_DateTime fields_ = {sizeof fields_, 0, 0, 0, 0, 0, 0, -1, 0, 0};
};

// The number that GUnits has for an NLM_Unit; 2201 for others.
std::int32_t GLCUnitFromInterface(std::int32_t unit);

// Handles are numbers that the library gave out and never gives out again, in the form of pointers: one that the host
// made up or kept too long is found out, and nothing is ever read through it. `field` is the address of the host's
// variable.

std::uintptr_t GLCReadHandle(const void* field);  // 0 for a null address
std::uintptr_t GLCAddHandle(std::uint32_t key, GLCItem* item);
std::uint32_t GLCFindHandleKey(std::uintptr_t handle);
GLCItem& GLCFindHandleItem(std::uintptr_t handle, std::uint32_t family);
void GLCRemoveHandle(std::uintptr_t handle);
void GLCReleaseAllHandles();

template <class Handle>
void GLCWriteHandle(std::uintptr_t handle, Handle* field) {
  static_assert(sizeof(Handle) == sizeof handle);
  std::memcpy(field, &handle, sizeof handle);
}
// For a handle that is to be made: 2201 without a place for it. Test this before anything is opened, as nobody could
// close what has no handle.
inline void GLCCheckHandleField(const void* field) {
  if (!field) GLCThrow(NLM_E_ARGUMENT);
}

// Handles on documents: a null address, a null handle and an unknown one give 2201.
template <class Handle>
void GLCNewDocHandle(std::uint32_t key, Handle* field) {
  GLCCheckHandleField(field);
  GLCWriteHandle(GLCAddHandle(key, nullptr), field);
}
template <class Handle>
std::uint32_t GLCGetDocHandleKey(const Handle* field) {
  return GLCFindHandleKey(GLCReadHandle(field));
}
// Forgets the handle and clears the variable.
template <class Handle>
void GLCReleaseDocHandle(Handle* field) {
  GLCRemoveHandle(GLCReadHandle(field));
  GLCWriteHandle(0, field);
}

// Handles on configurations and iterators, which they do not own: what is null or unknown gives 2209, an object of
// another family 2201.
template <class Handle>
void GVLSetObjectHandle(GLCItem& item, Handle* field) {
  GLCCheckHandleField(field);
  GLCWriteHandle(GLCAddHandle(0, &item), field);
}
template <class Handle>
GLCItem& GVLGetObjectHandle(const Handle* field, std::uint32_t family) {
  return GLCFindHandleItem(GLCReadHandle(field), family);
}
// Before the object goes.
template <class Handle>
void GVLReleaseObjectHandle(Handle* field) {
  GLCReleaseDocHandle(field);
}
