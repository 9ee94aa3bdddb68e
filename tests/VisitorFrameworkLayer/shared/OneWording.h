#pragma once

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

// The message table keeps the first of two wordings without a word, so every GText of the program is held to it.
inline void ExpectOneWordingForEachNumber() {
  for (const GMessageRecord& text : GText::GetAll()) {
    GBuffer wording(text.text);
    NormalizeLineEnds(wording);
    EXPECT_EQ(LookupMessageForLanguage(GString("enUS"), text.number).ToUTF8(), wording.View())
        << "message " << text.number;
  }
}
