/*
 * Loads the flattening library at run time and calls its functions by name, each with a block that
 * begins with its own size. GVLLoadFlattener has to come first: it settles the path and starts the
 * library, and both path and library then stay in statics that the other functions share. A
 * wrapper fills its block, keeps any texts and paths in an Arguments object until the call is
 * over, and hands the block to GVLFlattenerCall. GVLFlattenerUnload stops the library before
 * closing it.
 */
#include "LumarinLibrary/GVLFlattener.h"

#include <deque>
#include <string>

#include "BasicFrameworkCoreLayer/platform/GDynamicLibrary.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "LibraryCommon/GDCErrorContext.h"
#include "LibraryCommon/GPrInitializeInfo.h"
#include "LumarinLibrary/GLCHelperFunctions.h"

namespace {

// Never deleted, so no destructor runs at exit and the library is given up only by an explicit
// Close.
GDynamicLibrary& Library() {
  static auto& library = *new GDynamicLibrary;
  return library;
}
GPathName& Path() {
  static auto& path = *new GPathName;
  return path;
}

// The blocks of its functions. Paths and texts are UTF-16.
#pragma pack(push, 4)
struct ProductTexts {
  std::int32_t size = sizeof(ProductTexts);
  std::int32_t encoding = NLM_ENCODING_UTF16;
  const char *name, *folderName, *identifier, *version, *code;
};
struct InitializeBlock {
  // The packing of 4 is part of the layout that both sides must share. With 8-byte pointers this
  // block takes 4 + 6 * 8 = 52 bytes; natural alignment would add 4 after the size and make it 56.
  std::int32_t size = sizeof(InitializeBlock);
  const NLM_FilePath *libsFolder, *resourceFolder, *cmapFolder, *fontMetricsFolder, *languageFolder;
  const ProductTexts* product;
};
struct InfoBlock {
  std::int32_t size = sizeof(InfoBlock);
  std::int32_t encoding = NLM_ENCODING_UTF8;
  NLM_Text* text;
};
// The number of texts shows only in the size: with 8-byte pointers, 3 texts give 8 + 24 = 32 bytes
// and 11 give 96.
template <std::size_t kCount>
struct TextsBlock {
  std::int32_t size = sizeof(TextsBlock);
  std::int32_t encoding = NLM_ENCODING_UTF16;
  const char* texts[kCount];
};
struct FlagBlock {
  std::int32_t size = sizeof(FlagBlock);
  std::int32_t flag;
};
struct SpaceBlock {  // a working space, or the colours to flatten into
  std::int32_t size = sizeof(SpaceBlock);
  std::int32_t kind;
  const NLM_FilePath* profile;
};
struct EngineBlock {
  std::int32_t size = sizeof(EngineBlock);
  std::int32_t encoding = NLM_ENCODING_UTF16;
  const char* name;
  std::int32_t flag;
};
struct ProgressHook {
  std::int32_t size = sizeof(ProgressHook);
  GVLFlattenerSettings::ProgressFunction function;
  void* userData;
};
struct ImageSettings {
  std::int32_t size = sizeof(ImageSettings);
  std::int32_t values[6];
};
// Mostly input; changed and flag are read back after the call.
struct FlattenBlock {
  std::int32_t size = sizeof(FlattenBlock);
  const NLM_FilePath* path;
  std::int32_t changed;
  double values[3];
  std::int32_t switches[4];
  const ProgressHook* progress;
  const SpaceBlock* target;
  std::int32_t lastSwitch;
  const ImageSettings* images;
  std::int32_t flag;
};
#pragma pack(pop)

// Keeps texts and paths alive until the function has returned.
class Arguments {
 public:
  // Null for an empty text.
  const char* Add(const GString& text) { return Keep(GLCStringToBytes(text, NLM_ENCODING_UTF16)); }
  // Unlike an empty text, an empty path still gives a block, never a null pointer.
  const NLM_FilePath* Add(const GPathName& path) {
    const char* const text = Keep(GLCFilePath::ToBytes(path, NLM_ENCODING_UTF16));
    paths_.push_back({sizeof(NLM_FilePath), text, NLM_ENCODING_UTF16, NLM_PATH_NATIVE, nullptr});
    return &paths_.back();
  }

 private:
  // Returns a pointer into the stored copy, because the argument may be a temporary that is gone
  // after the caller's statement.
  const char* Keep(const GBuffer& bytes) {
    if (bytes.IsEmpty()) return nullptr;
    texts_.push_back(bytes);
    return texts_.back().CStr();
  }

  // Deques, because push_back leaves existing elements where they are. In a vector, growth would
  // move them and the NLM_FilePath pointers already handed out would dangle.
  std::deque<GBuffer> texts_;
  std::deque<NLM_FilePath> paths_;
};

// Nothing checks that the block is the one the named function expects; the caller has to pair them
// correctly. The block is not const, since some functions write results into it.
template <class Block>
std::int32_t GVLFlattenerCall(const char* function, Block& block) {
  void* const symbol = Library() ? Library().GetSymbol(function) : nullptr;
  return symbol ? reinterpret_cast<std::int32_t (*)(Block*)>(symbol)(&block) : NLM_E_NO_FLATTENING_LIBRARY;
}

// The order of the array is the order in the block, and an empty text goes over as null.
template <std::size_t kCount>
std::int32_t CallWithTexts(const char* function, const std::array<GString, kCount>& texts) {
  Arguments arguments;
  TextsBlock<kCount> block;
  for (std::size_t i = 0; i < kCount; ++i) block.texts[i] = arguments.Add(texts[i]);
  return GVLFlattenerCall(function, block);
}

std::int32_t GVLFlattenerInitialize(const GPrProductInfo& product) {
  Arguments arguments;
  // Its folders are looked for beside the library, so Path() must be set by now. For /opt/x/lib.so
  // they are /opt/x/Flattener/Libs and /opt/x/Flattener/Resource.
  const GPathName folder(Path().GetParent(), GPathName("Flattener"));
  ProductTexts texts;
  texts.name = arguments.Add(product.name);
  texts.folderName = arguments.Add(product.folderName);
  texts.identifier = arguments.Add(product.identifier);
  texts.version = arguments.Add(product.version);
  texts.code = arguments.Add(product.code);
  InitializeBlock block;
  block.libsFolder = arguments.Add(GPathName(folder, GPathName("Libs")));
  block.resourceFolder = arguments.Add(GPathName(folder, GPathName("Resource")));
  block.cmapFolder = arguments.Add(GFileSystem::GetSpecialFolder(kCMapFolder));
  block.fontMetricsFolder = arguments.Add(GFileSystem::GetSpecialFolder(kFontMetricsFolder));
  block.languageFolder = arguments.Add(GFileSystem::GetSpecialFolder(kLanguageFolder));
  block.product = &texts;
  return GVLFlattenerCall("NLMF_Initialize", block);
}

}  // namespace

void GVLLoadFlattener(const GPrInitializeInfo& info) {
  Path() = info.flatteningLibrary;
  if (!GFileSystem::FileExistsNoThrow(Path())) {
    // Only a path that the host named is worth a warning; an empty one goes straight to the
    // default place.
    if (!Path().IsEmpty()) GDCErrorContext::Instance().PushWarning(NLM_W_FLATTENING_LIBRARY);
    Path() =
        GPathName(GFileSystem::GetSpecialFolder(kLibraryLocation).GetParent(), GPathName("libLumarinFlattener.so"));
  }
  Library() = GDynamicLibrary::Open(Path());
  // Without an open library this call returns NLM_E_NO_FLATTENING_LIBRARY, so a missing library
  // and one that refuses to start are handled alike.
  if (GVLFlattenerInitialize(info.product) != 0) {
    Library().Close();
    // Most installations have none: that must not hide a folder of the host's that isn't there.
    if (GDCErrorContext::Instance().Top() == 0) GDCErrorContext::Instance().PushWarning(NLM_W_NO_FLATTENING);
  }
}

void GVLFlattenerUnload() {
  if (!GVLFlattenerIsLoaded()) return;
  // Must come before Close, as the symbol points into the loaded library. One that lacks the
  // function is just closed.
  if (void* const symbol = Library().GetSymbol("NLMF_Finalize")) reinterpret_cast<std::int32_t (*)()>(symbol)();
  Library().Close();
}

bool GVLFlattenerIsLoaded() { return static_cast<bool>(Library()); }
const GPathName& GVLFlattenerGetPath() { return Path(); }

// Calls twice: with a null text to learn the length, then with a buffer of that size. The block
// points to `buffer`, so the second call sees the new pointer without further change.
std::int32_t GVLFlattenerGetLibraryInfo(GString& text) {
  constexpr std::int32_t kLongest = 1 << 24;
  NLM_Text buffer = {sizeof buffer, nullptr, 0};
  InfoBlock block;
  block.text = &buffer;
  if (const std::int32_t result = GVLFlattenerCall("NLMF_GetLibraryInfo", block)) return result;
  // A length that is not positive or exceeds 16777216 bytes counts as success, with `text` left as
  // it was.
  if (buffer.length <= 0 || buffer.length > kLongest) return 0;
  std::string bytes(static_cast<std::size_t>(buffer.length), '\0');
  buffer.text = bytes.data();
  const std::int32_t result = GVLFlattenerCall("NLMF_GetLibraryInfo", block);
  // Reads up to the first zero byte, so a length that counts the terminator does no harm: 6 bytes
  // for "Hello" still give 5 characters.
  if (result == 0) text = GString::FromUTF8(bytes.c_str());
  return result;
}

std::int32_t GVLFlattenerSetPersonalInfo(const std::array<GString, 11>& texts) {
  return CallWithTexts("NLMF_SetPersonalInfo", texts);
}
std::int32_t GVLFlattenerSetSystemInfo(const std::array<GString, 3>& texts) {
  return CallWithTexts("NLMF_SetSystemInfo", texts);
}

std::int32_t GVLFlattenerSetMakeVeltraceInfo(bool on) {
  FlagBlock block;
  block.flag = on;
  return GVLFlattenerCall("NLMF_SetMakeVeltraceInfo", block);
}

std::int32_t GVLFlattenerSetWorkingSpace(GVLWorkingSpace space, const GPathName& profile) {
  Arguments arguments;
  SpaceBlock block;
  block.kind = static_cast<std::int32_t>(space);
  block.profile = arguments.Add(profile);
  return GVLFlattenerCall("NLMF_SetWorkingSpace", block);
}

std::int32_t GVLFlattenerConfigureColorManagement(const GString& engine, bool flag) {
  Arguments arguments;
  EngineBlock block;
  block.name = arguments.Add(engine);
  block.flag = flag;
  return GVLFlattenerCall("NLMF_ConfigureColorManagement", block);
}

std::int32_t GVLFlattenerFlattenFile(const GPathName& path, const GVLFlattenerSettings& settings, bool& changed,
                                     bool& flag) {
  Arguments arguments;
  // The hook is passed even when the host gave no function; its function pointer is then null.
  ProgressHook hook;
  hook.function = settings.progress;
  hook.userData = settings.userData;
  FlattenBlock block;
  block.path = arguments.Add(path);
  block.changed = 0;
  for (int i = 0; i < 3; ++i) block.values[i] = settings.values[i];
  for (int i = 0; i < 4; ++i) block.switches[i] = settings.switches[i];
  block.progress = &hook;
  // Declared outside the condition because the block keeps its address until the call. The same
  // goes for the images below.
  SpaceBlock target;
  block.target = nullptr;
  if (settings.target) {
    target.kind = settings.target->kind;
    target.profile = arguments.Add(settings.target->profile);
    block.target = &target;
  }
  // The fifth switch has a place of its own in the block, behind the target.
  block.lastSwitch = settings.switches[4];
  ImageSettings images;
  block.images = nullptr;
  if (settings.images) {
    for (int i = 0; i < 6; ++i) images.values[i] = (*settings.images)[i];
    block.images = &images;
  }
  // Preset like changed above, so a call that fails before writing them reports false for both.
  block.flag = 0;
  const std::int32_t result = GVLFlattenerCall("NLMF_Flatten", block);
  changed = block.changed != 0;
  // Only exactly 1 counts here, while for changed any value but 0 does.
  flag = block.flag == 1;
  return result;
}
