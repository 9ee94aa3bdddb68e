/*
 * Keeps the one replaceable factory that makes the editing objects of documents and pages, with a
 * native one as the default.
 */
#include "PDFObjectLayer/factory/GOObjectImpFactory.h"

#include "PDFObjectLayer/document/GONativeDocumentImp.h"
#include "PDFObjectLayer/page/GONativePageImp.h"

namespace {

std::unique_ptr<GOObjectImpFactory>& TheImpFactory() {
  // Allocated and never freed, so it can still be used while other static objects are destroyed.
  static auto& instance = *new std::unique_ptr<GOObjectImpFactory>;
  return instance;
}

}  // namespace

GODocumentImp::~GODocumentImp() = default;
GOPageImp::~GOPageImp() = default;
GOObjectImpFactory::~GOObjectImpFactory() = default;

GOObjectImpFactory& GOObjectImpFactory::GetInstance() {
  // Made on first use, and again after SetInstance was given null.
  if (!TheImpFactory()) TheImpFactory() = std::make_unique<GONativeObjectImpFactory>();
  return *TheImpFactory();
}
void GOObjectImpFactory::SetInstance(std::unique_ptr<GOObjectImpFactory> factory) {
  // Destroys the former factory, so references from GetInstance must not be kept across this call.
  TheImpFactory() = std::move(factory);
}

std::unique_ptr<GODocumentImp> GONativeObjectImpFactory::CreateDocumentImp(GODocument& document) {
  return std::make_unique<GONativeDocumentImp>(document);
}
std::unique_ptr<GOPageImp> GONativeObjectImpFactory::CreatePageImp(GOPage& page) {
  return std::make_unique<GONativePageImp>(page);
}
