#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "LumarinLibrary/include/NLM.h"

class GDateTime;
class GLCItem;

// How data passes between the host's blocks and the library. Failures are GLCExceptions. The fields of a block may lie
// at odd addresses: copy them, never bind a reference to one.

// The version of a block: the place of its size in the list, from 1. 2201 for none, 2202 for a size that is not listed.
std::int32_t GLCCheckBlockSize(const void* block, std::initializer_list<std::size_t> sizes);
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

// Paths.
GPathName GLCReadFilePath(const NLM_FilePath* block);  // empty when the host gave none
// The path without links in it; 3003 for an empty one, the path itself where nothing is there.
GPathName GLCResolvePath(const GPathName& path);

// Leaves the zone as it is and tells the time there.
void GLCDateTimeToBlock(const GDateTime& date, NLM_DateTime* block);

// Handles are numbers that the library gave out and never gives out again, in the form of pointers: one that the host
// made up or kept too long is found out, and nothing is ever read through it.
class GLCHandles {
 public:
  // Handles on documents. A null address, a null handle and an unknown one give 2201.
  template <class Handle>
  static void Create(std::uint32_t key, Handle* field) {
    const std::uintptr_t handle = Add(key, nullptr, field);
    std::memcpy(field, &handle, sizeof handle);
  }
  template <class Handle>
  static std::uint32_t GetKey(const Handle* field) {
    return FindKey(field);
  }
  // Forgets the handle, clears the variable and returns the key.
  template <class Handle>
  static std::uint32_t Release(Handle* field) {
    const std::uint32_t key = FindKey(field);
    Forget(field);
    return key;
  }

  // Handles on configurations and iterators, which they do not own. What is null or unknown gives 2209, an object of
  // another family 2201.
  template <class Handle>
  static void CreateForItem(GLCItem& item, Handle* field) {
    const std::uintptr_t handle = Add(0, &item, field);
    std::memcpy(field, &handle, sizeof handle);
  }
  template <class Handle>
  static GLCItem& GetItem(const Handle* field, std::uint32_t family) {
    return FindItem(field, family);
  }
  // Before the object goes.
  static void ReleaseItem(const GLCItem& item);

  static void ReleaseAll();

 private:
  static std::uintptr_t Add(std::uint32_t key, GLCItem* item, const void* field);
  static std::uint32_t FindKey(const void* field);
  static GLCItem& FindItem(const void* field, std::uint32_t family);
  static void Forget(void* field);
};
