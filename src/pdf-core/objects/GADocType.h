#pragma once

#include <cstdint>

#include "pdf-core/objects/GADoc.h"

// What a PDF file is to this library, which keeps profiles, reports and more in the private data of a document's
// catalog.
class GADocType {
 public:
  enum Kind : std::int32_t {
    kUnknown = 0,  // made by two other products whose files must not be touched
    kReport1 = 1,
    kReport2 = 2,
    kEditLog = 3,
    kPDF = 4,
    kActionList = 5,
    kProfile = 6,
    kPDFPackage = 7,
    kAnnotatedReport = 8,
    kOutputIntentTemplate = 9,
    kGlobalChange = 10,
    kColorLibrary = 11,
  };

  static Kind Classify(const GADoc& doc);

  static bool IsActionListDatabase(const GADoc& doc);
  static bool IsMultiActionListDatabase(const GADoc& doc);  // with two lists or more
  static bool IsGlobalChangeFile(const GADoc& doc);
  // A profile, or a database of them.
  static bool IsProfileDocument(const GADoc& doc);
  static bool IsProfileDatabase(const GADoc& doc);
  static bool IsPDFPackage(const GADoc& doc);
  static bool HasOutputIntentTemplate(const GADoc& doc);
};
