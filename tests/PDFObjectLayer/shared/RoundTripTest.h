#pragma once

#include <algorithm>
#include <string>

#include "pdf-core/objects/GAContainers.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/PDFObjectLayer/shared/RewriteContents.h"

// For tests that write contents anew and let other programs look at the result.
class RoundTripTest : public ContentTest {
 protected:
  RoundTripTest() { InstallLibraryFonts(); }

  // On one line.
  static std::string OneLine(std::string content) {
    std::ranges::replace(content, '\n', ' ');
    return content.substr(0, content.find_last_not_of(' ') + 1);
  }
  // What a command prints about a saved copy; "%" stands for the file.
  std::string Ask(std::string command) {
    command.replace(command.find('%'), 1, Save(*document_, "asked.pdf").GetNative());
    ReloadPages();
    return Run(command);
  }
  // The pages as two viewers draw them, which round otherwise when unused resources have gone.
  struct Pictures {
    std::string samples;
    bool operator==(const Pictures& other) const {
      return samples.size() > 1000 && std::ranges::equal(samples, other.samples, [](unsigned char a, unsigned char b) {
               return std::abs(a - b) < 3;
             });
    }
  };
  Pictures Looks() { return {Ask("f=%; pdftoppm -r 36 $f; mutool draw -q -r 36 -F ppm -o - $f 2>/dev/null")}; }
  void RewriteAll() {
    ContentRewriter rewriter;
    rewriter.Rewrite(*document_, false);
    EXPECT_EQ(rewriter.failures.texts, std::vector<std::string>());
    EXPECT_EQ(rewriter.refused, 0);
  }
  // The names of a category of a page's resources, in alphabetical order.
  std::string ResourceNames(const GInternedName& category, int page = 0) {
    const GAObject entries = Page(page).GetGAObject().GetDict("Resources"_name).Get(category);
    if (!entries.Is(kGADict)) return "";
    std::vector<std::string> names;
    GInternedName name;
    for (GADictIterator entry(GADict::FromObject(entries)); entry.NextKey(name);) names.emplace_back(name.View());
    std::ranges::sort(names);
    std::string text;
    for (const std::string& each : names) text += each + " ";
    return OneLine(text);
  }
};
