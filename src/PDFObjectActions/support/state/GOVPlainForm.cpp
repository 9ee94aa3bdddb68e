/*
 * Finds a form that is selected by itself, and hands a change of its transparency down to its
 * content. The finder walks the form with a collector and refuses it once something in it that
 * paints is selected. The other entry compares the state from before the change with the one that
 * the form has now, so it has to be called after the form was changed.
 */
#include "PDFObjectActions/support/state/GOVPlainForm.h"

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

// Whether anything that paints is selected, also in the forms in a form.
class GOVSelectedPart final : public GOVCollector {
 public:
  GOVSelectedPart() : GOVCollector(GOVKinds::kFormContent) {}
  void VisitElement(GOElement& element) override {
    found |= element.IsSelected() && !element.IsKind(GOObjectKind::kForm);
  }

  bool found = false;
};

void PassOn(GOForm& form, const GOTransparencyState& before, const GOTransparencyState& now) {
  GOContent* const content = form.ReadContent();
  if (!content || !content->IsComplete()) return;  // a damaged one is never written anew, so it follows by itself
  for (std::int32_t i = 0; i < content->GetObjectCount(); ++i) {
    if (!content->GetObjectAt(i).IsKind(GOObjectKind::kElement)) continue;
    GOElement& element = static_cast<GOElement&>(content->GetObjectAt(i));
    if (element.IsSelected()) continue;  // a form, which has its own turn
    // An entry is replaced only where the form's own value changed and the element still holds the
    // old one. When the fill alpha goes from 0.5 to 1, an element at 0.5 gets 1, while one at 0.3
    // keeps what it has.
    const auto replace = [&](auto get, auto set) {
      if ((before.*get)() != (now.*get)() && (*element.GetTransparencyState().*get)() == (before.*get)())
        (element.ChangeTransparencyState().*set)((now.*get)());
    };
    replace(&GOTransparencyState::GetFillAlpha, &GOTransparencyState::SetFillAlpha);
    replace(&GOTransparencyState::GetStrokeAlpha, &GOTransparencyState::SetStrokeAlpha);
    replace(&GOTransparencyState::GetAlphaIsShape, &GOTransparencyState::SetAlphaIsShape);
    replace(&GOTransparencyState::GetBlendMode, &GOTransparencyState::SetBlendMode);
    if (!element.IsKind(GOObjectKind::kForm)) continue;
    // A form with a transparency group gets the new values itself, but the descent ends there.
    if (GOForm& inner = static_cast<GOForm&>(element); !inner.HasTransparencyGroup()) PassOn(inner, before, now);
  }
}

}  // namespace

GOForm* GOVFindPlainFormAlone(GOElement& element) {
  if (!element.IsKind(GOObjectKind::kForm)) return nullptr;
  GOForm& form = static_cast<GOForm&>(element);
  if (form.HasTransparencyGroup()) return nullptr;
  GOVSelectedPart content;
  form.Accept(content);
  return content.found ? nullptr : &form;
}

void GOVPassOnTransparency(GOForm& form, const GOTransparencyState& before) {
  PassOn(form, before, *form.GetTransparencyState());
}
