/*
 * Holds the settings for judging a document by one information field: which field, how and with
 * what to compare it, and where to read it. Fields ties each setting to its stored number, and
 * Judge combines them into one answer.
 */
#pragma once

#include "PDFObjectActions/support/GOVTextCompare.h"
#include "PDFObjectActions/support/metadata/GOVMetadataSource.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a document by its title, its author or another of the six texts about it, and all that it holds.
class GOVSelectByDocInfo final : public GOVClass<GOVSelectByDocInfo, GOVDocumentAnswer> {
 public:
  explicit GOVSelectByDocInfo(GOVMetadataSource::InfoType type = GOVMetadataSource::kProducer,
                              GOVTextCompare::Operation operation = GOVTextCompare::kEquals, const GString& text = {},
                              bool matchCase = false,
                              GOVMetadataSource::Location readFrom = GOVMetadataSource::kMostRecent,
                              bool useRegex = false);
  bool Judge(GODocument& document) override;
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{492150, "Select by document info"};
  static inline const GText kDescription{492151, "Select if the %1 document info field %2 \"%3\""};
  // Has no %3, because the test for emptiness has no text to show.
  static inline const GText kDescriptionOfEmpty{492152, "Select if the %1 document info field %2"};

  // Stored settings may hold a type without an entry, which is why Judge and GetDescription both
  // check the result of their lookup.
  GOVMetadataSource::InfoType type_;
  GOVTextCompare::Operation operation_;
  GString text_;
  bool matchCase_;
  GOVMetadataSource::Location readFrom_;
  bool useRegex_;
};
