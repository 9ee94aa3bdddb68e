#include "PDFObjectActions/support/GOVInsertCopies.h"

#include "PDFObjectActions/support/lists/GOVSetLastAdded.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

GOVInsertCopies::GOVInsertCopies() = default;
GOVInsertCopies& GOVInsertCopies::operator=(GOVInsertCopies&&) noexcept = default;
GOVInsertCopies::~GOVInsertCopies() = default;

std::unique_ptr<GOContentObject> GOVInsertCopies::Copy(const GOContentObject& original) {
  if (!strategy_)
    strategy_ = std::make_unique<GOCloneStrategyMergeRes>(GOContextStack::GetCurrentDocument()->GetGADocRefConst());
  std::unique_ptr<GOContentObject> copy = original.Clone(*strategy_);
  GORenewGroupIDs(*copy, groups_);
  GOKeepOnlyGroupMarks(*copy);
  GOVSetLastAdded marker(true);  // with all that is in a form
  copy->Accept(marker);
  copy->SetFlags(kGOVLastAdded);
  return copy;
}

GOContentObject& GOVInsertCopies::Insert(GOContent& content, std::unique_ptr<GOContentObject> copy, Position position) {
  return position == kBack ? content.InsertObject(0, std::move(copy)) : content.AppendObject(std::move(copy));
}
