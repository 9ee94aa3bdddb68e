#pragma once

#include <memory>

#include "PDFObjectActions/removals/annotations/GOVRemoveAnnot.h"
#include "PDFObjectLayer/elements/GOXObjectTags.h"
#include "VisitorFrameworkLayer/kinds/GOVRemove.h"

// Deletes what is selected: elements, marks, clips, single sub-paths, annotations. A form goes only when nothing is
// left in it, unless whole forms are asked for. A clip goes only where the selectors in front name clips: most take in
// any that lies where they look, though it clips objects that stay.
class GOVDefaultRemove : public GOVClass<GOVDefaultRemove, GOVDefaultRemoveBase> {
 public:
  explicit GOVDefaultRemove(bool removeNonEmptyForms = false);
  // For those who put something else in the place of a page's content.
  void LeaveAnnotations() {
    GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kAnnotation);
    leavesTags_ = true;
  }
  void EnterAppearances() { GetProcessingStrategy().AddObjectTypes(GOVKinds::kAppearanceContent); }

  void ExpandInto(GOVisitorList& list) const override;
  void BeforePage() override;
  void EndRun() override;
  Result RemoveContentElement(GOContentObject& object) override;
  Result RemoveClippingObject(GOClippingObject& clip) override;
  Result RemoveSubPath(GOSubPath& path) override;
  Result RemoveAnnotation(GOAnnotation& annotation) override;
  void EndPage(GOPage& page) override;
  void EndVisitDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 protected:
  explicit GOVDefaultRemove(const GOVIdentity& card) : GOVClass(card) {}

 private:
  void LogRemoval(GOContentObject& object);

  static inline const GText kName{410030, "Remove selection"};
  static inline const GText kFinding{4308145, "Removed %ObjectType%"};
  static inline const GText kObject{4309532, "object"};
  static inline const GText kPostScript{4309531, "embedded PostScript fragments"};
  static inline const GText kObjectReadout{308121, "Removed object"};
  static inline const GText kPostScriptReadout{308145, "Removed embedded PostScript fragments"};
  static constexpr std::int32_t kOldPostScriptTag = 16;

  bool removeNonEmptyForms_ = false, removeClips_ = false, leavesTags_ = false;
  GOVWork<std::unique_ptr<GOVRemoveAnnot>> annotationRemover_;
  GOVWork<GORemovedTags> tags_;
};
