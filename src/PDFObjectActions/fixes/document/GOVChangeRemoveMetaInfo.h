/*
 * Holds the choice of what to remove as bits in kinds_, together with the state that outlives a
 * single callback. kinds_ decides which steps run and which rights GetActionFlags asks for.
 * structure_ and tookFields_ are used while pages are visited, marks_ while their content is.
 */
#pragma once

#include <vector>

#include "PDFObjectActions/support/annotations/GOVAnnotationStructure.h"
#include "PDFObjectActions/support/layers/GOVOtherMarks.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Removes what a document has beside what it paints.
class GOVChangeRemoveMetaInfo final : public GOVClass<GOVChangeRemoveMetaInfo, GOVDefaultChange> {
 public:
  enum Kind : std::uint32_t {
    kAnnotations = 1 << 0,
    kThumbnails = 1 << 1,
    kThreads = 1 << 2,
    kPageLabels = 1 << 3,
    kCaptureInfo = 1 << 4,  // of pages from the web
    kBookmarks = 1 << 5,
    kStructure = 1 << 6,  // and marked content but layers, and private data of pages
    kJobTicket = 1 << 7,
    kDestinations = 1 << 8,
  };

  // With 0, Removes is false for each kind and nothing goes.
  explicit GOVChangeRemoveMetaInfo(std::uint32_t kinds = 0);
  void ExpandInto(GOVisitorList& list) const override;
  std::uint32_t GetActionFlags() const override;

  void EndRun() override { structure_.Reset(); }
  Result ChangeDocument(GODocument& document) override;
  Result ChangeBeginPage(GOPage& page) override;
  Result ChangeEndVisitDocument(GODocument& document) override;
  Result ChangeContentElement(GOContentObject& object) override;
  // Clipping groups themselves are left as they are, whatever the kinds.
  Result ChangeClippingGroup(GOClippingGroup&) override { return kUnchanged; }
  Result ChangeMark(GOMark& mark) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override { f("Flags", 0, kinds_); }
  bool Removes(Kind kind) const { return (kinds_ & kind) != 0; }
  Result Report(const std::vector<GText>& removed);

  std::uint32_t kinds_;
  GOVWork<GOVOtherMarks> marks_;
  GOVWork<GOVAnnotationStructure> structure_;
  // Set in ChangeBeginPage, read and cleared in ChangeEndVisitDocument.
  GOVWork<bool> tookFields_;
};
