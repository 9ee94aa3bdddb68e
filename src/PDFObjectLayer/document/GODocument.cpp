/*
 * Builds a document over a GADoc, ends its runs, checks permissions and drops what was derived
 * from the PDF objects. All constructors go through Start, which needs an open GADoc and sets up
 * the page tree, the destinations, the implementation and the listener. Changes gathered between
 * BeginRun and EndRun are written when the outermost run ends. The destructor announces the end,
 * resets the caches and closes the file, in that order.
 */
#include "PDFObjectLayer/document/GODocument.h"

#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/document/GODestinations.h"
#include "PDFObjectLayer/document/GODocumentListener.h"
#include "PDFObjectLayer/document/GONumberTree.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/document/GOPermission.h"
#include "PDFObjectLayer/elements/GOXObjectTags.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/factory/GOObjectImpFactory.h"
#include "PDFObjectLayer/forms/GODocSignParams.h"

namespace {

std::unique_ptr<GODocument>& DefaultDocument() {
  // The pointer is never deleted, so a document still set at program exit is not destroyed among
  // other statics; setting null destroys it earlier.
  static auto& document = *new std::unique_ptr<GODocument>;
  return document;
}

}  // namespace

GODocument* GOGetDefaultDocument() { return DefaultDocument().get(); }
void GOSetDefaultDocument(std::unique_ptr<GODocument> document) { DefaultDocument() = std::move(document); }

std::unique_ptr<GODocument> GODocument::GODocumentFromGADoc(const GADoc& doc, bool open) {
  return std::make_unique<GODocument>(doc, open);
}
std::unique_ptr<GODocument> GODocument::GODocumentFromPath(const GPathName& path) {
  return std::make_unique<GODocument>(path);
}
std::unique_ptr<GODocument> GODocument::GODocumentNew() { return std::make_unique<GODocument>(); }

GODocument::GODocument(const GADoc& doc, bool open) : doc_(doc), holdsOpen_(open) {
  if (open) doc_.Open();
  Start();
}

GODocument::GODocument(const GPathName& path) : doc_(path), holdsOpen_(true) { Start(); }

GODocument::GODocument() : holdsOpen_(true) {
  doc_.Open();
  Start();
  EnsureCatalogStructure();
  SetFileType(GFileTypeRegistry::FindByID(1));
}

void GODocument::Start() {
  pageTree_ = GOPageTree::For(doc_);
  destinations_ = std::make_shared<GODestinations>();
  imp_ = GOObjectImpFactory::GetInstance().CreateDocumentImp(*this);
  listener_ = std::make_unique<GODocumentListener>(*this);
}

GODocument::~GODocument() {
  // What listeners throw must not keep the file open.
  const auto attempt = [](auto&& step) {
    try {
      step();
    } catch (const GException&) {
    }
  };
  attempt([&] { GSignal<GODocument*>::For(kGOWillChangeDocument).Emit(this); });
  // Asked before the reset and while this document still holds its share: a count of 1 means that
  // no other document uses the page tree.
  const bool isLast = pageTree_.use_count() == 1;
  attempt([&] { ResetCaches(isLast); });
  // Closing comes last, because the reset may still write page labels.
  if (holdsOpen_) attempt([&] { doc_.Close(); });
}

void GODocument::EndRun() {
  if (runDepth_ == 1) ReleaseOCProperties();  // within the run: only an entry without layers goes
  // Of nested runs only the outermost settles: with a depth of 2 the first call just counts down
  // to 1.
  if (--runDepth_ != 0) return;
  GOForgetXObjectTags();
  SettlePageLabels();
  destinations_->Settle(*this, *pageTree_);
  pageTree_->DropUnusedResources();
}

void GODocument::Accept(GOVisitor& visitor) {
  const auto guard = GOContextGuard::GOContextGuardDocument(*this);
  visitor.Guard([&] { visitor.VisitDocument(*this); });
}

namespace {

// A count and not a flag, so that scopes can nest; above 0 no document checks permissions.
int ownChanges = 0;

}  // namespace

GOOwnChangeScope::GOOwnChangeScope() { ++ownChanges; }
GOOwnChangeScope::~GOOwnChangeScope() { --ownChanges; }

void GODocument::CheckPermission(std::uint32_t required) const {
  if (ownChanges > 0) return;
  const std::uint32_t allowed = doc_.GetPermissions();
  // All required bits must be there: 12 (modify and annotate) against an allowed 4 gives 4, not
  // 12, and throws. Full access is enough alone.
  if ((allowed & kGOFullAccess) || (allowed & required) == required) return;
  throw GOSimpleException(required & kGOMayAnnotate ? GOCode::kMayNotAnnotate : GOCode::kMayNotModify);
}

void GODocument::EnsureCatalogStructure() {
  CheckPermission(kGOMayModify);
  const GADict catalog = doc_.GetRoot();
  if (!catalog.Contains("Type"_name)) catalog.Put("Type"_name, GAName(doc_, "Catalog"_name));
  if (!catalog.Contains("Pages"_name)) catalog.Put("Pages"_name, GADict(doc_, kGAIndirect));
  const GADict pages = catalog.GetDict("Pages"_name);
  if (!pages.Contains("Type"_name)) pages.Put("Type"_name, GAName(doc_, "Pages"_name));
  if (!pages.Contains("Kids"_name)) pages.Put("Kids"_name, GAArray(doc_));
  // Needs Kids, which is therefore completed first; a new document gets 0.
  if (!pages.Contains("Count"_name)) {
    pages.Put("Count"_name, GANumber(doc_, pages.GetArray("Kids"_name).GetCount()));
  }
}

bool GODocument::HasDocument(const GAObject& object) {
  try {
    object.GetDoc();
    return true;
  } catch (const GAExLowLevel&) {
    return false;
  }
}

void GODocument::ResetCaches(bool releaseFactoryCaches) {
  // Labels moved in a run wait to be written, so they are settled before anything is dropped.
  SettlePageLabels();
  metadataObject_.Reset();
  xmpSnapshot_.reset();
  partTree_.reset();
  outputIntents_.clear();
  ReleaseOCProperties();
  ReleasePages(false);
  pageTree_->Reset();
  // Other documents over the same GADoc may still use the objects of the factory, so only the last
  // one lets them go.
  if (GOObjectFactory* factory = GOObjectFactory::GetInstance(); factory && releaseFactoryCaches) {
    factory->DropDocument(doc_);
  }
}

void GODocument::Authenticate(const GString& password) { doc_.SetPassword(password.GetBytes()); }

void GODocument::SetSignParams(const GODocSignParams& params) {
  signParams_ = std::make_shared<GODocSignParams>(params);
}
