/*
 * Tells marks that have to stay from those that may go, and removes the latter from a
 * marked-content state. TakeOut puts each mark of a state to IsOne and remembers the last state
 * with its result, so that objects in a row with the same state also share the new one.
 */
#include "PDFObjectActions/support/layers/GOVOtherMarks.h"

#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"

bool GOVOtherMarks::IsOne(const GOMarkOperands& mark) {
  // ISO 32000-1, 12.7.3.3: programs that fill in a field replace what stands in this mark, or else write over it.
  if (mark.GetTag() == "Tx"_name && GOContextStack::GetCurrentAnnotation()) return false;
  if (mark.GetTag() != "OC"_name) return true;
  GODocument* document = GOContextStack::GetCurrentDocument();
  return !document || !document->GetOCProperties();
}

const GSharedObject<GOMarkedContentState>& GOVOtherMarks::TakeOut(const GSharedObject<GOMarkedContentState>& state) {
  if (from_ == state) return to_;
  GOMarkedContentSequence rest;
  for (const auto& property : state->GetSequence()) {
    if (!IsOne(*property)) rest.Append(property);
  }
  const bool isSame = rest.GetCount() == state->GetSequence().GetCount();
  from_ = state;
  // If nothing was dropped the given state itself is returned, so callers can see that there is no
  // change.
  to_ = isSame ? state : rest.IsEmpty() ? GOMarkedContentState::GetEmpty() : GMakeShared<GOMarkedContentState>(rest);
  return to_;
}
