#include "VeltracePDFCoreLayer/manager/GvwFileTraces.h"

#include "PDFObjectLayer/metadata/GOPDFASchemas.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "VeltracePDFCoreLayer/format/PreflightTicket.h"
#include "VeltracePDFCoreLayer/format/Store.h"
#include "VeltracePDFCoreLayer/manager/GvwRecordText.h"
#include "VeltracePDFCoreLayer/signature/GvwSignatureSupport.h"

namespace {

// The file then is no PDF/A as it says, which checks must hear. The next save mends it.
bool BreaksPDFA(const GOXMPMetadata& metadata) {
  if (!metadata.DoesPropertyExist(GOXMPSchema::kPDFA, "part")) return false;
  GOPDFASchemaSet schemas;
  std::int32_t errors = 0;
  GOPDFAReadExtensionSchemas(schemas, metadata, errors);
  return !GOPDFAFindSchemaByURI(schemas, VT2::kCertificationSchema);
}

}  // namespace

GvwFileTraces::GvwFileTraces(const GADoc& doc) : doc_(doc) {}
GvwFileTraces::~GvwFileTraces() = default;

void GvwFileTraces::ReadSignature() {
  const GvwSignatureSupport::HistorySignature found = GvwSignatureSupport::GetHistorySignature(doc_);
  signature_ = found.field ? std::optional(found.state) : std::nullopt;
}

void GvwFileTraces::TakeOut(GOXMPMetadata* metadata) {
  const GAKeepModifiedScope keep(doc_);
  // The record first, since it may be out of reach: without its signature the history would count as changed then.
  if (metadata && metadata->IsWellFormed()) TakeOutRecord(*metadata);
  GvwSignatureSupport::TakeOutHistorySignatureField(doc_);
}

void GvwFileTraces::TakeOutRecord(GOXMPMetadata& metadata) {
  TXMPMeta& properties = *metadata.GetMeta();
  if (!VT2::Store::HasCertificationProperties(properties) || BreaksPDFA(metadata)) return;
  record_ = std::make_unique<TXMPMeta>();
  VT2::Store::CopyCertificationProperties(properties, *record_);
  GvwRecordText::Remove(doc_, metadata);
}

void GvwFileTraces::PutBackRecord(GOXMPMetadata* metadata, VT2::Root& current) {
  if (!record_ || !metadata || !metadata->IsWellFormed()) return;
  const auto ticket = VT2::ReadPreflightTicket(*record_);
  if (ticket && VT2::CertificateForTicket(*ticket, current)) VT2::CopyTicketProperties(TXMPMeta(), *record_);
  GvwRecordText::Add(doc_, *record_, *metadata);
}
