#pragma once

#include "PDFObjectLayer/forms/GOInteractiveFormField.h"

class GODocument;

// The one digital signature that protects a document's history. It shows that nobody changed the file since; it does
// not show who signed, since every installation signs with a key of its own that nobody vouches for.
namespace GvwSignatureSupport {

// By its name, or by the name of who signed it.
bool IsHistorySignatureField(const GOSignatureField& field);
// Null when there is none.
GSharedObject<GOSignatureField> FindHistorySignatureField(const GADoc& doc);
// An invisible one on the first page. The user hears why there can't be one; then the answer is null.
GSharedObject<GOSignatureField> FindOrCreateHistorySignatureField(const GADoc& doc);
// Only one that this library made.
void RemoveHistorySignatureField(const GADoc& doc);

// The same where nobody asked for it: a document that forbids changes keeps the field.
void TakeOutHistorySignatureField(const GADoc& doc);

struct HistorySignature {
  GSharedObject<GOSignatureField> field;  // null when there is none
  GOSignatureField::State state = GOSignatureField::kInvalid;
};
// Of several fields, one that holds for the whole file; else the worst one.
HistorySignature GetHistorySignature(const GADoc& doc);

// Has the next save sign the history; the save then fails when that fails. The key file lies in the folder
// "KeyFolder" of the preferences "VeltracePDF", or among the library's resources, and opens with "KeyFilePassword".
// Throws VT2::Exception when it can't be used. One key stands for documents with a proof of preflight.
void RequestHistorySignature(GODocument& document, bool usePreflightTicketKey);

}  // namespace GvwSignatureSupport
