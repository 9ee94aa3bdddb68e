/*
 * Brings the library up for a host process and takes it down again. The start settings come from a
 * block that may be null and whose nested blocks may be missing; they are read into
 * GVLInitializeInfo and handed to a chain of start steps. One of those steps creates the
 * GPrInterface, and its presence is what tells NLM_Initialize and NLM_Finalize whether the library
 * is running. The basic layer lies outside the chain: it starts before the chain and ends after
 * it.
 */
#include "LibraryCommon/GDCFolders.h"
#include "LibraryCommon/GLCErrorDescription.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrInitializeInfo.h"
#include "LibraryCommon/GPrModules.h"
#include "LibraryCommon/GPrStartChain.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLAssertCallback.h"
#include "LumarinLibrary/GVLConfig.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/GVLFlattener.h"
#include "LumarinLibrary/GVLIteratorFolder.h"
#include "LumarinLibrary/GVLNotificationCentre.h"
#include "LumarinLibrary/GVLSupportInfo.h"
#include "LumarinLibrary/NLM_Frame.h"

namespace {

// A null block gives an empty path, so callers need not test the optional paths.
GPathName ReadPath(const NLM_FilePath* block) { return block ? GLCFilePath::Read(block) : GPathName(); }

void ReadResources(const NLM_ResourceBlock* block, GPrResourceLocation& resources) {
  using Block = NLM_ResourceBlock;
  // The version is the place, counted from one, of the block's size in this list. A block that
  // ends where reportFonts begins gives 1, and nothing from that field on may be read, since the
  // host's memory ends there.
  const std::int32_t version = GLCCheckBlockSize(
      block, {offsetof(Block, reportFonts), offsetof(Block, reserved), offsetof(Block, xmlFolder), sizeof(Block)});
  resources.resourceFolder = ReadPath(block->resourceFolder);
  resources.cmapFolder = ReadPath(block->cmapFolder);
  resources.fontMetricsFolder = ReadPath(block->fontMetricsFolder);
  resources.languageFolder = ReadPath(block->languageFolder);
  resources.xyzProfile = ReadPath(block->xyzProfile);
  resources.reportLayout = ReadPath(block->reportLayout);
  if (version > 1) resources.reportFonts = ReadPath(block->reportFonts);
  // Version 3 only adds the stretch from reserved on, of which nothing is read here, so the next
  // field to appear is that of version 4.
  if (version > 3) resources.xmlFolder = ReadPath(block->xmlFolder);
}

void ReadProduct(const NLM_ProductBlock* block, GPrProductInfo& product) {
  using Block = NLM_ProductBlock;
  const std::int32_t version = GLCCheckBlockSize(block, {offsetof(Block, identifier), sizeof(Block)});
  product.name = GLCStringFromCharPtr(block->name, block->encoding);
  product.folderName = GLCStringFromCharPtr(block->folderName, block->encoding);
  product.version = GLCStringFromCharPtr(block->version, block->encoding);
  product.code = GLCStringFromCharPtr(block->code, block->encoding);
  if (version > 1) product.identifier = GLCStringFromCharPtr(block->identifier, block->encoding);
}

// Adds reading but no data, because the chain's steps see only the base type.
struct GVLInitializeInfo : GPrInitializeInfo {
  void Read(const NLM_InitializeBlock* block) {
    using Block = NLM_InitializeBlock;
    const std::int32_t version = GLCCheckBlockSize(
        block, {offsetof(Block, networkFramework), offsetof(Block, flatteningLibrary), sizeof(Block)});
    temporaryFolder = ReadPath(block->temporaryFolder);
    // The nested blocks carry sizes of their own and are versioned apart from this one. Without
    // them the base's initial values stay.
    if (block->resources) ReadResources(block->resources, resources);
    if (block->product) ReadProduct(block->product, product);
    if (version > 1) networkFramework = ReadPath(block->networkFramework);
    if (version > 2) flatteningLibrary = ReadPath(block->flatteningLibrary);
  }
};

// Each service adds itself where those that it needs have started.
constexpr GPrStartChain::Step kSteps[] = {
    {[](const GPrInitializeInfo&) { GLCRegisterBuiltinMessages(); }, nullptr},
    {[](const GPrInitializeInfo&) { GflFlavorData::Set(GVLCreateFlavorData()); }, [] { GflFlavorData::Set(nullptr); }},
    {[](const GPrInitializeInfo&) { GflSupportInfo::Set(std::make_unique<GVLSupportInfo>()); },
     [] { GflSupportInfo::Set(nullptr); }},
    {GDCSetUpResourceFolders, nullptr},
    {[](const GPrInitializeInfo&) { GLCRegisterDefaultMutatorFolders(); }, nullptr},
    {GVLLoadFlattener, GVLFlattenerUnload},
    {GPrStartModules, GPrStopModules},
    {[](const GPrInitializeInfo&) { GVLNotificationCentre::Create(); }, GVLNotificationCentre::Destroy},
    {[](const GPrInitializeInfo&) { GVLCreateDocumentManager(); }, GVLDeleteDocumentManager},
    {nullptr, GVLIteratorMgr::ShutDown},
    {nullptr, GLCReleaseAllHandles},
    {[](const GPrInitializeInfo&) { GVLGetInterface() = std::make_unique<GPrInterface>(); },
     [] { GVLGetInterface().reset(); }},
    {[](const GPrInitializeInfo&) { GVLConfigurationManager::Create(); }, GPrConfigurationManager::DestroyInstance},
};

// With constinit the chain is ready before any dynamic initializer runs, so it doesn't depend on
// the order of static objects in other units.
constinit GPrStartChain chain(kSteps);

// One that fails leaves nothing running.
void GVLStartLibrary(const NLM_InitializeBlock* block) {
  // Before the block is looked at, so that the host hears of everything.
  if (block && block->assertCallback) GVLSetAssertCallback(block->assertCallback, block->userData);
  GVLInitializeInfo info;
  if (block) info.Read(block);
  // The settings are a local object that ends with this function, so a step must copy what it
  // wants to keep.
  chain.Start(info);
}

// The result is a warning at most.
std::int32_t GVLStopLibrary() {
  // Cleared first, so that the result below speaks of this stop and not of earlier calls.
  GDCErrorContext::Instance().Clear();
  chain.Stop();
  return GDCErrorContext::Instance().Top();
}

}  // namespace

std::int32_t NLM_Initialize(const NLM_InitializeBlock* block) {
  // Tested before anything is touched: a second start changes nothing and yields only a warning.
  if (GVLGetInterface() || GVLHostCall::IsRunning()) return NLM_W_ALREADY_INITIALIZED;
  try {
    // Has a try of its own because a failure here must not be followed by GLCBasicTerminate, as
    // later ones are.
    GLCBasicInitialize();
  } catch (...) {
    return NLM_E_BASIC_START;
  }
  std::int32_t result;
  try {
    GDCErrorContext::Instance().Clear();
    // Stands inside the try so that, if it throws, the basic layer is ended again.
    GLCCheckErrorFlag();
    GVLStartLibrary(block);
    result = GDCErrorContext::Instance().Top();
  } catch (...) {
    // The exception is turned into a code while the basic layer is still up; only then is that
    // layer ended.
    result = GVLDefaultExHandler::HandleCurrent();
    GLCBasicTerminate();
  }
  return GVLLeaveCall(result);
}

std::int32_t NLM_Finalize() {
  // A call still in progress would lose the services under it, so stopping is refused.
  if (GVLHostCall::IsRunning()) return NLM_E_PROCESSING;
  if (!GVLGetInterface()) {
    // After a start that went wrong this is how to begin anew.
    GLCClearErrorFlag();
    return NLM_E_NOT_INITIALIZED;
  }
  // The result is fetched before the basic layer goes.
  const std::int32_t result = GVLStopLibrary();
  GLCClearErrorFlag();
  GLCBasicTerminate();
  return result;
}

std::int32_t NLM_CollectGarbage() {
  // This is the interface's own Reset; reset on the pointer would destroy the interface and make
  // the library count as not initialized.
  return NLM_Call([] { GVLGetInterface()->Reset(); });
}
