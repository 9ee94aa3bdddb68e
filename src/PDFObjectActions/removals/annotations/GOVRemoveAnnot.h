#pragma once

#include <unordered_map>
#include <unordered_set>

#include "PDFObjectActions/support/annotations/GOVAnnotationStructure.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "VisitorFrameworkLayer/kinds/GOVRemove.h"

// Takes the selected annotations from their pages, each with the window that shows its text and the notes that tell its
// state. What others answered to it stays, and then stands alone.
class GOVRemoveAnnot final : public GOVClass<GOVRemoveAnnot, GOVDefaultRemoveBase> {
 public:
  GOVRemoveAnnot();

  void EndRun() override { structure_.Reset(); }
  void BeforePage() override;
  Result RemoveAnnotation(GOAnnotation& annotation) override;
  void EndPage(GOPage& page) override;
  void EndVisitDocument(GODocument& document) override;

 private:
  // The windows and answers on the page, by the annotations that they belong to.
  using Followers = std::unordered_multimap<GAObject, GSharedObject<GOAnnotation>>;
  struct FollowersOfPage {
    bool known = false;
    Followers followers;
  };

  bool Take(GOPage& page, const GOAnnotation& annotation);
  const Followers& GetFollowers(GOPage& page);
  void RemoveLinks(GOPage& page, const GSharedObject<GOAnnotation>& annotation);

  static inline const GText kName{441030, "Remove annotation"};
  static inline const GText kFinding{4308122, "Removed annotation"};
  static inline const GText kReadout{308122, "Removed annotation"};

  GOVWork<std::unordered_set<GAObject>> taken_;  // off the page at its end
  GOVWork<bool> tookFields_;
  GOVWork<FollowersOfPage> followers_;
  GOVWork<GOVAnnotationStructure> structure_;
};
