/*
 * Keeps one font tool for each document that asked for fonts while a token was set, and starts the
 * modules that they need. GetTool finds or makes the tool. A save then makes it pay in the save's
 * finisher, and a close destroys it, which cancels whatever job its session still has open.
 */
#include "font-services/GSkyFontsManager.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "FontLayer/GFFontEngine.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/GOToolsModule.h"
#include "pdf-core/objects/GADocMessages.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

GSkyFontsManager* manager = nullptr;

template <bool (*kInitialize)()>
void StartModule() {
  if (!kInitialize()) throw GException();
}

// Each step pairs a start with its undo; the manager is installed after the font engine and the
// tools module.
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
  // Only one manager may live at a time: the destructor clears this pointer without looking whose
  // it is.
  manager = this;
  GReceiver<GADoc>::Subscribe(kGAWillClose);
  GReceiver<GADocWillSaveMessage>::Subscribe(kGAWillSave);
}

GSkyFontsManager::~GSkyFontsManager() { manager = nullptr; }

GString GSkyFontsManager::GetApplicationID() const {
  const GString& own = GPrefRegistry::GetValue("SkyFonts", "SkyFontsApplicationID");
  return own.IsEmpty() ? serviceIdentifier_ : own;
}

void GSkyFontsManager::SetToken(const GString& token) {
  if (token == token_) return;
  token_ = token;
  // Tools that still owe for fonts keep the old token. The others go, so the next GetTool makes
  // one with the new token.
  std::erase_if(tools_, [](const DocumentTool& entry) { return !entry.tool->HasUnpurchasedFonts(); });
}

GSkyFontsToolCloud* GSkyFontsManager::FindTool(const GADoc& doc) const {
  const auto entry =
      std::find_if(tools_.begin(), tools_.end(), [&](const DocumentTool& tool) { return tool.doc == doc; });
  return entry != tools_.end() ? entry->tool.get() : nullptr;
}

GSkyFontsToolCloud* GSkyFontsManager::GetTool(GODocument& document, bool create) {
  const GADoc& doc = document.GetGADocRef();
  GSkyFontsToolCloud* tool = FindTool(doc);
  // Without a token no tool is made, but an existing one is still handed out.
  if (!tool && create && !token_.IsEmpty()) {
    tools_.push_back({doc, std::make_unique<GSkyFontsToolCloud>(doc, token_, GetApplicationID())});
    tool = tools_.back().tool.get();
  }
  if (tool && create) tool->BeginRun();
  return tool;
}

void GSkyFontsManager::Receive(std::intptr_t, const GADoc& doc) {
  std::erase_if(tools_, [&](const DocumentTool& entry) { return entry.doc == doc; });
}

// Nobody pays for a save that fails.
void GSkyFontsManager::Receive(std::intptr_t, const GADocWillSaveMessage& save) {
  GSkyFontsToolCloud* tool = FindTool(save.doc);
  if (!tool || !tool->HasUnpurchasedFonts()) return;
  // What is used is settled now and paid for in the finisher. An earlier finisher runs first: if
  // it throws, nothing is bought. The tool is held by plain pointer and has to live until then.
  save.params->SetFinisher(
      [tool, used = tool->FindUsedFonts(), inner = save.params->GetFinisher()](const GASavedFile& saved) {
        if (inner) inner(saved);
        tool->Purchase(used);
      });
}
