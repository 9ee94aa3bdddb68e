#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Mends properties of the XMP metadata that have a value of another type than their schema says: a list becomes the
// text that is asked for, and any other goes; what the Info dictionary says of it then takes its place. Only the sets
// of the standards have it.
class GOVChangeMetadataTypes final : public GOVClass<GOVChangeMetadataTypes, GOVDefaultChange> {
 public:
  GOVChangeMetadataTypes();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{473698, "Fix types in document XMP metadata"};
  static inline const GText kConverted{
      4311308, "Changed %MetadataProperty% in document XMP metadata to type \"%RequiredType%\""};
  static inline const GText kRemoved{
      4311309, "Removed %MetadataProperty% from document XMP metadata because it is not of type \"%RequiredType%\""};
};
