/*
 * Runs a fixed list of start and stop pairs through one shared GModuleStart, and turns a
 * GException from a failed start into a plain false.
 */
#include "PDFObjectToolsLayer/GOToolsModule.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "VisitorFrameworkLayer/GOVisitorModule.h"
#include "colour/GColorConverters.h"

namespace {

// The start calls report failure by their result, so each lambda turns false into the exception
// that Initialize catches.
constexpr GModuleStart::Step kToolsSteps[] = {
    {[] {
       if (!GColorConvertersInitialize()) throw GException();
     },
     GColorConvertersTerminate},
    {[] {
       if (!GOVisitorModule::Initialize()) throw GException();
     },
     GOVisitorModule::Terminate},
};

GModuleStart& ToolsModule() {
  static GModuleStart module(kToolsSteps);
  return module;
}

}  // namespace

bool GOToolsModule::Initialize() {
  try {
    ToolsModule().Start();
    return true;
  } catch (const GException&) {
    return false;
  }
}

void GOToolsModule::Terminate() { ToolsModule().Stop(); }
