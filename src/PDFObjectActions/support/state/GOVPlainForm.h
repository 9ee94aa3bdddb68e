#pragma once

class GOElement;
class GOForm;
class GOTransparencyState;

// The form that the element is when that is no group and is selected without what it holds; else null.
GOForm* GOVFindPlainFormAlone(GOElement& element);
// The objects in such a form hold the alphas and the blend mode that they took over from it, and would be written with
// these once another fix changes them. They take over what the form has now in place of `before`.
void GOVPassOnTransparency(GOForm& form, const GOTransparencyState& before);
