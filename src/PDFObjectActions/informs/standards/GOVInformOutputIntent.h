#pragma once

#include "PDFObjectActions/support/GOVInformLogWhenRun.h"

class GOOutputIntent;

// Lists a document's output intents, each with its entries and with the required ones that it lacks.
class GOVInformOutputIntent final : public GOVClass<GOVInformOutputIntent, GOVInformLogWhenRun> {
 public:
  GOVInformOutputIntent();
  void InformDocument(GODocument& document) override;
  std::unique_ptr<GrObjectID> MakeObjectID() override;

 private:
  const GText& GetNothingFoundMessage() const override { return kNothingFound; }
  void InformIntent(const GOOutputIntent& intent);

  static inline const GText kName{433195, "Gather Output Intent information"};
  static inline const GText kFinding{4309916, "%SubType% %Keys% %Values% %RequiredEmptyKeys%"};
  static inline const GText kNothingFound{4309874, "No Output Intents"};
  static inline const GText kSubtype{4309702, "Output Intent subtype"};
  static inline const GText kCondition{4309703, "Output condition"};
  static inline const GText kIdentifier{4309704, "Output condition identifier"};
  static inline const GText kRegistry{4309705, "Registry name"};
  static inline const GText kInformation{4309706, "Additional information"};
  static inline const GText kProfile{4309707, "Destination output profile"};

  std::int32_t intentIndex_ = 0;  // tells apart the findings, which are all on the document
};
