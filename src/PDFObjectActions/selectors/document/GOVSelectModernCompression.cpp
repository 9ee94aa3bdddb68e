/*
 * Answers from facts gathered about the whole document, and picks the fact by whether uncompressed
 * streams are allowed.
 */
#include "PDFObjectActions/selectors/document/GOVSelectModernCompression.h"

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"

bool GOVSelectModernCompression::SelectEndVisitDocument(GODocument& document) {
  const auto facts = GOVDocumentFacts::Of(document.GetGADocRef());
  return (uncompressedAllowed_ ? facts->oldFilters : facts->oldFiltersOrNone).IsFound();
}
