#pragma once

class GOElement;
class GOTextBase;

// Whether all its codes stand for white space. Such a text needs no font program.
bool GOVHasOnlyBlanks(const GOTextBase& text);
// Whether the element is a text of blanks alone, as word processors write one for each empty paragraph. False where its
// font doesn't tell what the characters mean or what their glyphs draw.
bool GOVIsBlankText(const GOElement& element);

// Whether nobody reads the text, so that neither its size nor its place matters: blanks alone, as Word writes them
// beside pictures, or what is neither filled nor stroked, as scans and some programs hide it. A clip shows its text.
bool GOVIsUnseenText(GOTextBase& text);
bool GOVIsUnseenText(GOElement& element);
