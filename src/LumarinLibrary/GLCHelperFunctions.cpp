/*
 * Carries texts, byte strings, paths, dates and handles between the host's blocks and the
 * library's own types. A block's size field is checked before its other fields are used, and a
 * refusal leaves through GLCThrow with a number for the host. Lengths of texts count bytes in
 * every encoding. Handles live in one table shared by all callers: what comes from the host is
 * looked up there as a number and not followed as a pointer.
 */
#include "LumarinLibrary/GLCHelperFunctions.h"

#include <algorithm>
#include <filesystem>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/PMacFileOps.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "LibraryCommon/GLCDocument.h"
#include "LibraryCommon/GLCException.h"

void GLCThrow(std::int32_t errorCode) { throw GLCException(errorCode); }

// The order of `sizes` is the order of versions, so a new size belongs at the end. With {40, 48},
// a block that starts with 48 gives 2, and one that starts with 44 throws NLM_E_BLOCK_SIZE.
std::int32_t GLCGetBlockVersion(const void* block, std::initializer_list<std::size_t> sizes) {
  if (!block) GLCThrow(NLM_E_ARGUMENT);
  std::int32_t size;
  std::memcpy(&size, block, sizeof size);
  std::int32_t version = 1;
  for (const std::size_t known : sizes) {
    if (size == static_cast<std::int32_t>(known)) return version;
    ++version;
  }
  GLCThrow(NLM_E_BLOCK_SIZE);
}

// Texts.

const GEncoding* GLCEncodingFromEnum(std::int32_t encoding) {
  // Null is an answer here and not a failure. Callers that go on to convert something use
  // GLCCheckEncodingEnum, which turns it into an error.
  switch (encoding) {
    case NLM_ENCODING_NONE:
      return nullptr;
    case NLM_ENCODING_ASCII:
      return GEncoding::GetDefault();
    case NLM_ENCODING_SYSTEM:
      return GPlatformEncoding::GetSystemEncoding();
    case NLM_ENCODING_UTF8:
      return GUTF8Encoding::GetInstance();
    case NLM_ENCODING_UTF16:
      return GUnicodeEncoding::GetInstance();
    default:
      GLCThrow(NLM_E_ENCODING);
  }
}

void GLCCheckEncodingEnum(std::int32_t encoding) {
  if (!GLCEncodingFromEnum(encoding)) GLCThrow(NLM_E_ENCODING);
}

std::int32_t GLCCharPtrLength(const char* text, std::int32_t encoding) {
  // Without a text even NLM_ENCODING_NONE will do, but an unknown number is still refused.
  if (!text) {
    GLCEncodingFromEnum(encoding);
    return 0;
  }
  GLCCheckEncodingEnum(encoding);
  std::size_t length = 0;
  // A UTF-16 text ends at two zero bytes on an even offset, as one zero byte may be half of a
  // character: 41 00 00 00 has length 2, where strlen would say 1.
  if (encoding == NLM_ENCODING_UTF16) {
    while (text[length] || text[length + 1]) length += 2;
  } else {
    length = std::strlen(text);
  }
  // At most 536,870,911 bytes pass, so the cast below can't overflow.
  if (length > INT32_MAX / 4) GLCThrow(NLM_E_ARGUMENT);
  return static_cast<std::int32_t>(length);
}

GString GLCStringFromCharPtr(const char* text, std::int32_t encoding) {
  const std::int32_t length = GLCCharPtrLength(text, encoding);
  // Length 0 may come with a null text and a null encoding, and neither must reach the conversion.
  return length == 0 ? GString() : GString::GStringFromDataEncoding(text, length, GLCEncodingFromEnum(encoding));
}

GBuffer GLCStringToBytes(const GString& text, std::int32_t encoding) {
  GLCCheckEncodingEnum(encoding);
  GBuffer bytes;
  if (!text.IsEmpty() && text.ConvertTo(bytes, GLCEncodingFromEnum(encoding)) != GEncoding::kComplete) {
    GLCThrow(NLM_E_NOT_ENCODABLE);
  }
  return bytes;
}

GBuffer GLCBufferFromBlock(const NLM_Text* block) {
  GLCCheckBlock(block);
  // A null text is fine with length 0 and gives an empty buffer.
  if (block->length < 0 || (block->length > 0 && !block->text)) GLCThrow(NLM_E_ARGUMENT);
  return GBuffer::FromData(block->text, block->length);
}

// A null text asks for the size only. With 4 bytes to write and room for 10, all ten are cleared,
// four copied and the length becomes 4. With room for 3, three are copied, the length becomes 3,
// and then the error is thrown.
void GLCBytesToBlock(const GBuffer& bytes, NLM_Text* block) {
  GLCCheckBlock(block);
  const std::int32_t needed = bytes.GetLength();
  if (!block->text) {
    block->length = needed;
    return;
  }
  // A negative length counts as no room; as a size_t it would become huge in the memset.
  const std::int32_t room = std::max(block->length, 0), written = std::min(needed, room);
  std::memset(block->text, 0, static_cast<std::size_t>(room));
  if (written > 0) std::memcpy(block->text, bytes.GetData(), static_cast<std::size_t>(written));
  block->length = written;
  // Thrown last, so that the host already has the cut bytes and their number.
  if (written < needed) GLCThrow(NLM_E_BUFFER_TOO_SMALL);
}

void GLCStringToBlock(const GString& text, std::int32_t encoding, NLM_Text* block) {
  GLCBytesToBlock(GLCStringToBytes(text, encoding), block);
}

void GLCBufferToBlock(const GBuffer& bytes, NLM_Text* block) {
  GLCCheckBlock(block);
  const std::int32_t needed = bytes.GetLength();
  if (block->text) {
    // Tested before anything is written, so a refused block keeps its text and length. Bytes
    // beyond the copied ones are not cleared, unlike in GLCBytesToBlock.
    if (block->length < needed) GLCThrow(NLM_E_BUFFER_TOO_SMALL);
    if (needed > 0) std::memcpy(block->text, bytes.GetData(), static_cast<std::size_t>(needed));
  }
  block->length = needed;
}

void GLCJoinToBlock(const std::vector<GBuffer>& parts, const GBuffer& separator, NLM_Text* block) {
  GLCCheckBlock(block);
  GBuffer joined;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    if (i > 0) joined.AppendBuffer(separator);
    joined.AppendBuffer(parts[i]);
  }
  // GLCBufferToBlock overwrites the length, so it is kept here. Parts of 3 and 4 bytes with a
  // separator of 1 need 8: a null text gets 8 as its length, while a text with room for 20 keeps
  // 20.
  const std::int32_t room = block->length;
  GLCBufferToBlock(joined, block);
  if (block->text) block->length = room;
}

// Paths.

namespace {

// Where ".." leads hangs on the links before it, which are gone once it is taken out of a path.
std::string FollowParents(const std::string& path) {
  if (!path.starts_with('/')) return path;
  // The last whole ".." is enough, since canonical() also resolves what stands before it. If
  // /a/link leads to /x/y, "/a/link/../b" becomes "/x/b". A name such as "..b" is passed over, and
  // `at > 0` keeps `at - 1` from wrapping round.
  for (std::size_t at = path.size(); at > 0 && (at = path.rfind("/..", at - 1)) != std::string::npos;) {
    const std::size_t end = at + 3;
    if (end < path.size() && path[end] != '/') continue;
    std::error_code failure;
    const std::filesystem::path folder = std::filesystem::canonical(path.substr(0, end), failure);
    return failure ? path : folder.native() + path.substr(end);
  }
  return path;
}

}  // namespace

GPathName GLCFilePath::Read(const NLM_FilePath* block) {
  GLCCheckBlock(block);
  if (block->reference) GLCThrow(NLM_E_ARGUMENT);
  if (!block->path) return GPathName();  // whatever the other fields are
  const std::int32_t length = GLCCharPtrLength(block->path, block->encoding);
  // Other texts get a sign for each byte that is no ASCII. Here the files of two customers would get one name.
  const auto isASCII = [](char byte) { return (byte & 0x80) == 0; };
  if (block->encoding == NLM_ENCODING_ASCII && !std::all_of(block->path, block->path + length, isASCII)) {
    GLCThrow(NLM_E_ENCODING);
  }
  // Other texts in UTF-16 are composed. In a path that would name another file: those from some systems keep letters
  // and accents apart.
  const GString text = GString::GStringFromDataEncoding(block->path, length, GLCEncodingFromEnum(block->encoding),
                                                        block->encoding != NLM_ENCODING_UTF16);
  GPathName path;
  if (text.IsEmpty()) return path;
  // An empty text has returned by now, so its style is never looked at.
  switch (block->style) {
    case NLM_PATH_COLON:
      path.SetFromColonPath(text);
      break;
    case NLM_PATH_NATIVE:
      path.SetPath(FollowParents(text.ToUTF8()));
      break;
    default:
      GLCThrow(NLM_E_ENUM_VALUE);
  }
  return path;
}

GBuffer GLCFilePath::ToBytes(const GPathName& path, std::int32_t encoding) {
  GLCCheckEncodingEnum(encoding);
  const GBuffer bytes(path.GetNative());
  // File names need not be valid texts.
  if (encoding == NLM_ENCODING_UTF8 || encoding == NLM_ENCODING_SYSTEM) return bytes;
  if (!path.GetText().IsValidInEncoding(GUTF8Encoding::GetInstance())) GLCThrow(NLM_E_NOT_ENCODABLE);
  return GLCStringToBytes(GString(bytes, GUTF8Encoding::GetInstance(), false), encoding);
}

GPathName GLCFilePath::Normalize(const GPathName& path) {
  if (path.IsEmpty()) GLCThrow(NLM_E_FILE_NOT_FOUND);
  const GPathName real = PMacFileOps::GetRealPath(path);
  if (!real.IsEmpty()) return real;
  // For a file still to be made, only the folder can be resolved. Two ways to the same folder then
  // still give one path.
  const GPathName folder = PMacFileOps::GetRealPath(path.GetParent());
  if (folder.IsEmpty()) return path;
  // The leaf "x" only holds the place until the native name replaces it.
  GPathName result(folder, GPathName("x"));
  result.SetNativeLeaf(path.GetNativeLeaf());
  return result;
}

void GLCFilePath::CheckFileExists(const GPathName& path) {
  const GExceptionLocation location(path);
  if (path.IsRelative() || !GFileSystem::FileExistsNoThrow(path)) GLCThrow(NLM_E_FILE_NOT_FOUND);
}

GLCPasswordPair GLCPasswordPair::Read(const NLM_Passwords* block) {
  GLCPasswordPair passwords;
  if (!block) return passwords;
  GLCCheckBlock(block);
  // Absent and empty stay apart: a block of length 0 gives a password that is present but empty.
  if (block->user) passwords.user = GLCBufferFromBlock(block->user);
  if (block->owner) passwords.owner = GLCBufferFromBlock(block->owner);
  return passwords;
}

GLCDateTime GLCDateTime::FromDateTime(const GDateTime& date) {
  const GDateTime local = date.ToLocal();
  GLCDateTime result;
  NLM_DateTime& fields = result.fields_;
  fields.day = local.GetDay();
  fields.month = local.GetMonth();
  fields.year = local.GetYear();
  fields.hour = local.GetHour();
  fields.minute = local.GetMinute();
  fields.second = local.GetSecond();
  // The zone is read from `date` itself, not from the converted copy.
  fields.zoneSign = date.GetZoneSign();
  fields.zoneHours = date.GetZoneHours();
  fields.zoneMinutes = date.GetZoneMinutes();
  return result;
}

void GLCDateTime::WriteBlock(NLM_DateTime* block) const {
  GLCCheckBlock(block);
  *block = fields_;
}

std::int32_t GLCUnitFromInterface(std::int32_t unit) {
  if (unit < NLM_UNIT_POINT || unit > NLM_UNIT_MILLIMETRE) GLCThrow(NLM_E_ARGUMENT);
  // A plain shift, so both enumerations must keep their units in the same order.
  return unit - NLM_UNIT_POINT;
}

// Handles.

namespace {

// A null item marks a document, known by its key; handles on objects carry the item and key 0.
struct Entry {
  std::uint32_t key;
  GLCItem* item;
};

// Never destroyed, so the table still works for calls made while the program exits.
GDict<std::uintptr_t, Entry>& Entries() {
  static auto& entries = *new GDict<std::uintptr_t, Entry>;
  return entries;
}

// Only ever grows, also across GLCReleaseAllHandles, so an old handle can't come to mean a new
// object. It is raised before use, which keeps 0 free for the null handle.
std::uintptr_t lastHandle = 0;

}  // namespace

std::uintptr_t GLCReadHandle(const void* field) {
  std::uintptr_t handle = 0;
  if (field) std::memcpy(&handle, field, sizeof handle);
  return handle;
}

std::uintptr_t GLCAddHandle(std::uint32_t key, GLCItem* item) {
  Entries().Put(++lastHandle, {key, item});
  return lastHandle;
}

std::uint32_t GLCFindHandleKey(std::uintptr_t handle) {
  const Entry* entry = Entries().Find(handle);
  // An entry with an item is an object, and its key 0 must not pass for a document's.
  if (!entry || entry->item) GLCThrow(NLM_E_ARGUMENT);
  return entry->key;
}

// The table does not keep the item alive. Its handle has to be removed before the object is
// destroyed, or the reference returned here would dangle.
GLCItem& GLCFindHandleItem(std::uintptr_t handle, std::uint32_t family) {
  const Entry* entry = Entries().Find(handle);
  if (!entry) GLCThrow(NLM_E_HANDLE);
  if (!entry->item || !GLCIsOfFamily(entry->item->GetClassCode(), family)) GLCThrow(NLM_E_ARGUMENT);
  return *entry->item;
}

void GLCRemoveHandle(std::uintptr_t handle) { Entries().Remove(handle); }
void GLCReleaseAllHandles() { Entries().RemoveAll(); }
