#pragma once

#include "PDFObjectActions/support/pages/GOVPageBoxLayout.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports the pages whose boxes break the rules of a purpose, with all that is wrong.
class GOVCheckPageBoxLayout final : public GOVClass<GOVCheckPageBoxLayout, GOVDefaultCheck>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckPageBoxLayout(const GOVPageBoxLayout& layout = {});

  void CheckBeginPage(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override { layout_.Fields(f, 5); }
  std::int32_t WriteVersion(std::int32_t) const override { return layout_.GetSettingsVersion(); }
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  GOVPageBoxLayout layout_;
};
