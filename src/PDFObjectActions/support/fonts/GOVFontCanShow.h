#pragma once

#include "BasicFrameworkCoreLayer/core/GString.h"

class GOFontResource;

enum class GOVShowing { kShown, kNotEncoded, kGlyphMissing };

// Whether a font can show a text, and with which codes. One without a program is only asked for its encoding.
GOVShowing GOVFontCanShow(const GOFontResource& font, const GString& text, GBuffer* codes = nullptr);
