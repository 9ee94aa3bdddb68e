#pragma once

#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "PDFObjectActions/support/GOVInformLogWhenRun.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"

class GOVOldEntry;

// Lists each colour space with the object that uses it first, and at the end of the document with all its pages.
class GOVInformColors final : public GOVClass<GOVInformColors, GOVInformLogWhenRun> {
 public:
  GOVInformColors();

  bool InterpretRecord(GrReportDataV1& data) override;
  void BeginRun() override { table_->emplace(); }
  void EndRun() override { table_->reset(); }
  void InformElement(GOElement& element) override;
  void InformEndVisitDocument(GODocument&) override;

 private:
  struct ColorSpaceTable {
    GOColorInfoReport spaces;
    std::vector<GRangeSet> pages;  // for each of them, from 1
  };

  const GText& GetNothingFoundMessage() const override;
  void CreateMessages() override;
  // Appends it and its bases to `firstMet`, as far as they are new.
  void FindOrAddColorSpace(const GOColorSpaceRef& space, std::vector<GOColorSpaceRef>& firstMet);

  GOVWork<std::optional<ColorSpaceTable>> table_;
};
