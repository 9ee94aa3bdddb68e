#pragma once

#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Compares the number of plates on which a document prints with a limit.
class GOVCheckNumSeparations final : public GOVClass<GOVCheckNumSeparations, GOVDefaultCheck> {
 public:
  // What the number should be.
  enum Relation : std::int32_t { kLess, kAtMost, kEqual, kNotEqual, kMore, kAtLeast };
  // Plates that do not count; "None" never does.
  struct Exceptions {
    bool process = false;
    bool withoutInk = true;  // those that get no ink
    bool all = false;        // "All"
    GTable<GBuffer> names;   // of spot colours
    bool arePatterns = false;
  };

  explicit GOVCheckNumSeparations(Relation relation = kEqual, std::int32_t number = 0);
  GOVCheckNumSeparations(Relation relation, std::int32_t number, const Exceptions& exceptions);

  void BeginRun() override { plates_.Reset(); }
  void CheckElement(GOElement& element) override;
  // Whether the document is selected or not.
  void EndVisitDocument(GODocument&) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
  bool Counts(const GBuffer& plate) const;

  Relation relation_;
  std::int32_t number_;
  Exceptions exceptions_;
  bool hasNames_;
  GOVWork<GOPlateNames> plates_;
};
