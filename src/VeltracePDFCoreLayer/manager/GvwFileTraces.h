#pragma once

#include <memory>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "PDFObjectLayer/forms/GOInteractiveFormField.h"

class GOXMPMetadata;
class TXMPMeta;

namespace VT2 {
class Root;
}

// What of a history lies in a file among the document's own things: the signature's field, and the record in the
// metadata. The open document does without them, so that nobody checks, changes or removes them with the rest: it looks
// as if it had no history. Saves write them again.
class GvwFileTraces : GNonCopyable {
 public:
  explicit GvwFileTraces(const GADoc& doc);
  ~GvwFileTraces();

  void ReadSignature();
  // Nothing when the document came without one. A history that another document takes over keeps it.
  const std::optional<GOSignatureField::State>& GetSignatureState() const { return signature_; }

  // The metadata are the document's, or null. Nobody must log this as a change.
  void TakeOut(GOXMPMetadata* metadata);
  // For saves that don't write the record anew. Its ticket goes where `current`, the record in memory, no longer says
  // the same: other programs would take the document for a preflighted one.
  void PutBackRecord(GOXMPMetadata* metadata, VT2::Root& current);

 private:
  void TakeOutRecord(GOXMPMetadata& metadata);

  const GADoc doc_;
  std::optional<GOSignatureField::State> signature_;
  std::unique_ptr<TXMPMeta> record_;
};
