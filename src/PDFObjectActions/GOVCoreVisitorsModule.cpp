/*
 * Passes both calls on to GOToolsModule, whose result Initialize hands back.
 */
#include "PDFObjectActions/GOVCoreVisitorsModule.h"

#include "PDFObjectToolsLayer/GOToolsModule.h"

bool GOVCoreVisitorsModule::Initialize() { return GOToolsModule::Initialize(); }
void GOVCoreVisitorsModule::Terminate() { GOToolsModule::Terminate(); }
