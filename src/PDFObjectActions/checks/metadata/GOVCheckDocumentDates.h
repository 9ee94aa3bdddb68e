/*
 * Declares a check whose one setting, the metadata location to read, selects both where the dates
 * are looked for and the words that the finding uses for that place.
 */
#pragma once

#include "PDFObjectActions/support/metadata/GOVMetadataSource.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document that does not say when it was made or last changed.
class GOVCheckDocumentDates final : public GOVClass<GOVCheckDocumentDates, GOVDefaultCheck>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckDocumentDates(GOVMetadataSource::Location readFrom = GOVMetadataSource::kMostRecent);
  void CheckDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override {
    f.Choice("ReadFrom", 1, readFrom_, GOVMetadataSource::kMostRecent, GOVMetadataSource::kAny, 2);
  }
  // The location is used as an index without a test, so readFrom_ has to lie between kMostRecent
  // and kAny.
  void CreateMessages() override { Constant("Location", kLocations[readFrom_]); }
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{405080, "Check creation and modification date"};
  static inline const GText kFinding{4311015, "%DateType% not set in %Location%"};
  // Indexed by GOVMetadataSource::Location, so the order must follow that enumeration and a new
  // location needs a text here.
  static inline const GText kLocations[] = {{4311010, "most recent metadata location"},
                                            {4311011, "XMP metadata stream"},
                                            {4311012, "info dictionary"},
                                            {4311013, "both metadata locations"},
                                            {4311014, "any metadata location"}};
  // The tag under which InterpretEntry finds the number of the message in a stored entry.
  static constexpr std::int32_t kOldMessageTag = 16;

  GOVMetadataSource::Location readFrom_;
};
