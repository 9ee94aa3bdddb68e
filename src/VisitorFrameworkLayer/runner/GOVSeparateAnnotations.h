#pragma once

class GODocument;

// Annotations that other programs put on several pages, such as one list for all, would move with each of these and
// change on pages that are left out, so every page gets its own; and so does every place in the list of a page that
// names one twice. This does not count as a change of the document.
void GOVSeparateAnnotations(GODocument& document);
