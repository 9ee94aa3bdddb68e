#pragma once

#include <cstdint>
#include <vector>

#include "PDFObjectLayer/forms/GODocSignParams.h"
#include "PDFObjectLayer/forms/GOInteractiveFormField.h"
#include "pdf-core/objects/GADoc.h"

class GADocSaveParams;
struct GRect;

// Signature fields that come and go, and saves that sign. Each step is told as a GADocDigSignatureMessage.
class GODigitalSignatureSupport {
 public:
  // A new field, visible in a rectangle of the page; an empty appearance shows nothing there.
  static void AddSignatureField(const GADoc& doc, const GString& name, std::int32_t pageIndex, const GRect& rect,
                                const GAObject& appearance);
  // The last top-level field of this name, with what is visible of it. Nothing when there is none.
  static void RemoveSignatureField(const GADoc& doc, const GString& name);
  // The fields in which somebody signed, also those that the form lists only by a field above them, and those that
  // only a page has.
  static std::vector<GSharedObject<GOSignatureField>> GetSignedFields(const GADoc& doc);

  // Saves the document with a signature over all of the file. When it can't be signed, the error logger hears why, and
  // the document is saved without, unless the signature is required; the field then keeps the value that it had.
  static void SaveSigned(GADoc& doc, const GADocSaveParams& params, const GODocSignParams& sign);
};
