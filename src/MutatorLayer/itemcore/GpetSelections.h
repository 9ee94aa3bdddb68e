#pragma once

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectLayer/page/GOPage.h"

// Selections that several items make. Each puts one on the stack; GpetList::And joins it with the one before.

void GpetSelectImages(GpetList& list);
void GpetSelectTextAndLineArt(GpetList& list);
// The same objects by one selector. A fix for images needs them to reach those in patterns and glyphs.
void GpetSelectVectors(GpetList& list);
void GpetSelectPartlyInside(GpetList& list, GOPage::PageBoxType box, bool withAnnotations, bool withClips);
// Widens the selection by the forms and other objects that hold some of it.
void GpetAddParentsToSelection(GpetList& list);
