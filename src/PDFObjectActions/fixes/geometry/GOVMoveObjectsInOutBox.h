#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "PDFObjectActions/fixes/geometry/GOVChangeMatrix.h"
#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectLayer/page/GOPage.h"

class GOText;

// Moves each selected object just into a page box, or just out of it. Only the ID tells which. The pieces of a line of
// text move together, with what underlines or marks them.
class GOVMoveObjectsInOutBox final : public GOVClass<GOVMoveObjectsInOutBox, GOVDefaultChange> {
 public:
  GOVMoveObjectsInOutBox(GOPage::PageBoxType box, bool into, bool handleAnnotations);
  // The bleed box, or without one the trim box.
  void SetUsePrintingArea();

  GString GetDescription() const override;
  void AfterPage() override;
  Result ChangeElement(GOElement& element) override;
  Result ChangeAnnotation(GOAnnotation& annotation) override;
  std::int32_t GetReportDataVersion() const override { return 2; }
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  static constexpr std::int32_t kIntoID = 3176, kOutOfID = 3177;

  void Fields(GOVFields& f) override {
    f("PageBox", 1, box_);
    f("HandleAnnots", 2, handleAnnotations_);
    f("UsePrintingArea", 3, usePrintingArea_, 2, false);
  }
  void CreateMessages() override;
  bool MovesInto() const { return GetVisitorID() == kIntoID; }
  GMatrix GetOffsets(const GRect& object) const;
  GRect Measure(GOElement& element, bool& isWhole);
  bool IsInDrawing();
  // The box of all that moves with an element, of which this box shows.
  GRect FindLine(GOElement& element, const GRect& box);
  void MeasureRow(GOText& text);
  // With a line that is known already, or with that to which it belongs.
  bool Move(GOElement& element, const GRect* line = nullptr);

  std::int32_t box_;
  bool handleAnnotations_, usePrintingArea_ = false;
  GOVWork<std::unique_ptr<GOVChangeMatrix>> mover_;
  GOVWork<GOVFormLimits> limits_;
  GOVWork<GOVSharedClipCopies> clips_;                         // browsers have each letter under the same
  GOVWork<std::unordered_map<std::uint32_t, bool>> drawings_;  // by the creation numbers of their contents
  GOVWork<std::vector<GRect>> oldLines_;                       // for the annotations upon them
  GOVWork<std::unordered_map<std::uint32_t, GRect>> lines_;    // by creation number, of texts and marks
};
