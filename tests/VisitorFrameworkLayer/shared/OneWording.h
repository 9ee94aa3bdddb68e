#pragma once

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

// The message table keeps the first of two wordings without a word, so every GText of the program is held to it.
inline void ExpectOneWordingForEachNumber() {
  for (const GMessageRecord& text : GText::GetAll()) {
    EXPECT_EQ(LookupMessageForLanguage(GString("enUS"), text.number).ToUTF8(), text.text) << "message " << text.number;
  }
}
