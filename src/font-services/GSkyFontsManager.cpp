#include "font-services/GSkyFontsManager.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "FontLayer/GFFontEngine.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/GOToolsModule.h"
#include "pdf-core/objects/GADocMessages.h"

namespace {

GSkyFontsManager* manager = nullptr;

template <bool (*kInitialize)()>
void StartModule() {
  if (!kInitialize()) throw GException();
}

constexpr GModuleStart::Step kSteps[] = {
    {StartModule<GFFontEngine::Initialize>, GFFontEngine::Terminate},
    {StartModule<GOToolsModule::Initialize>, GOToolsModule::Terminate},
    {[] { GSkyFontsToolSource::Install(std::make_unique<GSkyFontsManager>()); },
     [] { GSkyFontsToolSource::Install(nullptr); }},
};

GModuleStart& Module() {
  static GModuleStart module(kSteps);
  return module;
}

}  // namespace

bool GSkyFontsModule::Initialize() {
  try {
    Module().Start();
    return true;
  } catch (const GException&) {
    return false;
  }
}

void GSkyFontsModule::Terminate() { Module().Stop(); }

GSkyFontsManager* GSkyFontsManager::Instance() { return manager; }

GSkyFontsManager::GSkyFontsManager() {
  manager = this;
  GReceiver<GADoc>::Subscribe(kGAWillClose);
  GReceiver<GPair<GODocument*, const GADocSaveParams*>>::Subscribe(kGOWillSaveDocument);
}

GSkyFontsManager::~GSkyFontsManager() { manager = nullptr; }

GString GSkyFontsManager::GetApplicationID() const {
  const GString& own = GPrefRegistry::GetValue("SkyFonts", "SkyFontsApplicationID");
  return own.IsEmpty() ? serviceIdentifier_ : own;
}

void GSkyFontsManager::SetToken(const GString& token) {
  if (token == token_) return;
  token_ = token;
  std::erase_if(tools_, [](const DocumentTool& entry) { return !entry.tool->HasUnpurchasedFonts(); });
}

GSkyFontsToolCloud* GSkyFontsManager::GetTool(GODocument& document, bool create) {
  const GADoc& doc = document.GetGADocRef();
  auto entry = std::find_if(tools_.begin(), tools_.end(), [&](const DocumentTool& tool) { return tool.doc == doc; });
  if (entry == tools_.end()) {
    if (!create || token_.IsEmpty()) return nullptr;
    tools_.push_back({doc, std::make_unique<GSkyFontsToolCloud>(doc, token_, GetApplicationID())});
    entry = std::prev(tools_.end());
  }
  if (create) entry->tool->BeginRun();
  return entry->tool.get();
}

void GSkyFontsManager::Receive(std::intptr_t, const GADoc& doc) {
  std::erase_if(tools_, [&](const DocumentTool& entry) { return entry.doc == doc; });
}

void GSkyFontsManager::Receive(std::intptr_t, const GPair<GODocument*, const GADocSaveParams*>& save) {
  GSkyFontsToolCloud* tool = GetTool(*save.first, false);
  if (tool && tool->HasUnpurchasedFonts()) tool->Purchase();
}
