#pragma once

#include "PDFObjectLayer/annotations/GOAnnotation.h"

class GODocument;
class GRangeSet;

// Whether only viewers show the annotation: there is no appearance of it in the file, so they make one up.
bool GOVIsDrawnByViewers(const GOAnnotation& annotation);

// Whether viewers would paint an area or a wide line for a comment that has no look of its own. They let words show
// through marks of text, whatever its opacity.
bool GOVCoversAsDrawnByViewers(const GOAnnotation& annotation);

// Whether viewers draw a highlight themselves in place of this appearance, which has no graphics state to blend with
// and would cover the text.
bool GOVDoViewersDrawHighlight(const GOAnnotation& annotation, const GAStream& stored);

// An appearance that shows nothing, and that viewers leave so.
GAStream GOVMakeBlankLook(const GOAnnotation& annotation);

// LaTeX writes fields of one name, such as the patient on each copy of a set of forms, one by one. Chrome draws what
// was typed in all of them, but keeps it only in the first. This gives it to those that show it: where programs have
// joined forms, others are another person's. The buttons of a group on one page take the value of the first. To be
// called before fields are drawn or leave the form.
void GOVShareFieldValues(const GADoc& doc);

// The appearance of a form field that viewers show: the stored one, or a new one where that is missing, shows an
// earlier value or nothing of it, or tells a password. Empty when there is nothing to see. Throws when it can't be
// drawn as they do. Other annotations keep theirs, but for highlights that would cover their text.
GAStream GOVDrawField(GOAnnotation& annotation, const GAStream& stored);

// Takes away the request to viewers to draw the fields of the form.
void GOVLeaveFieldsAsDrawn(const GADoc& doc);

// Where the form asks viewers to draw its fields: gives those on these pages, counted from 1, the appearance that
// viewers show, and takes that request away unless one of them is left.
void GOVDrawFields(GODocument& document, const GRangeSet& pages);
