#include "renderer/GprModule.h"

#include "PDFObjectToolsLayer/GOToolsModule.h"

// The renderer keeps nothing between renderings and its messages register themselves, so the tools' count is its own.
bool GprModuleInitialize() { return GOToolsModule::Initialize(); }
void GprModuleTerminate() { GOToolsModule::Terminate(); }
