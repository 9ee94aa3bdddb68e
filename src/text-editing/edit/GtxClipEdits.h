#pragma once

#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "PDFObjectLayer/state/GOClipText.h"

// Changes of clipping texts. A clip has no list of its holders, so each walks the content that draws under it once.

// The clip lets through what either text does, wherever `beside` limits an element.
void GtxInsertClipText(GOClipText& beside, const GSharedObject<GOClipText>& text);
void GtxRemoveClipTexts(const std::vector<GSharedObject<GOClipText>>& texts);
