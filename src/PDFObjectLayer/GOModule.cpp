/*
 * Brings up the layers below the object model and then the model itself, from one table of steps
 * that pair a start function with a stop function. The order of the table carries the
 * dependencies: encryption, the PDF core and the font engine come before the resource classes, and
 * the default document, which wraps that of the core, comes after the object factory. A step may
 * lack either half; two of them have no start and only clean up. Initialize and Terminate pass the
 * table's work to one shared GModuleStart.
 */
#include "PDFObjectLayer/GOModule.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "EncryptionLayer/GEncryptionLayer.h"
#include "FontLayer/GFFontEngine.h"
#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"
#include "PDFObjectLayer/annotations/GOBookmark.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOXObjectResource.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/factory/GOObjectImpFactory.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/fonts/GOFontStateStack.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "PDFObjectLayer/resources/GOPropertiesResource.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "pdf-core/GAModule.h"
#include "pdf-core/objects/GADefaultDoc.h"

namespace {

// Each family of model classes has its line here.
constexpr GModuleStart::Step kSteps[] = {
    {[] { GEncryptionLayer::Initialize(); }, GEncryptionLayer::Terminate},
    {[] { GAModuleInitialize(); }, GAModuleTerminate},
    {[] { GFFontEngine::Initialize(); }, GFFontEngine::Terminate},
    {GOFontModule::Initialize, GOFontModule::Terminate},
    {GOFontResource::Register, nullptr},
    {GOModule::RegisterMessages, nullptr},
    {[] { GOErrorReporter::Set(std::make_unique<GOErrorReporterDebugLog>()); }, [] { GOErrorReporter::Set(nullptr); }},
    {GOPropertiesResource::Register, nullptr},
    {GOColorSpaceResource::Register, nullptr},
    {GOXObjectResource::Register, nullptr},
    {GOShadingResource::Register, nullptr},
    {GOExtGStateResource::Register, nullptr},
    {GOSoftMaskDict::Register, nullptr},
    {GOBookmark::Register, nullptr},
    {GOXMPMetadata::Initialize, GOXMPMetadata::Terminate},
    {GORegisterAnnotationSubtypes, nullptr},
    {GOInteractiveFormManager::Register, nullptr},
    {nullptr, [] { GOObjectImpFactory::SetInstance(nullptr); }},
    {[] { GOObjectFactory::SetInstance(std::make_unique<GOObjectFactory>()); },
     [] { GOObjectFactory::SetInstance(nullptr); }},
    {[] { GOSetDefaultDocument(std::make_unique<GODocument>(GAGetDefaultDoc())); },
     [] { GOSetDefaultDocument(nullptr); }},
    {nullptr, GOGraphicsState::DestroyDefaultInstance},
};

// Built at the first call, so it doesn't depend on the order in which static objects of other
// files are set up. Both public functions must go through it, as the pairing of starts and stops
// needs one common object.
GModuleStart& Module() {
  static GModuleStart module(kSteps);
  return module;
}

}  // namespace

// Only a GException becomes false; other exceptions go on to the caller.
bool GOModule::Initialize() {
  try {
    Module().Start();
    return true;
  } catch (const GException&) {
    return false;
  }
}

// Belongs to an Initialize that returned true, since a failed one leaves nothing to stop.
void GOModule::Terminate() { Module().Stop(); }
