/*
 * Runs every item the factory can create, apart from two base items, first one by one and then all
 * in one profile, over a page that offends many of them. Both ways must give the same sorted
 * findings. Lines in items-together.txt supply settings for items that would otherwise run with
 * their bare ID.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <sstream>

#include "MutatorLayer/itemcore/GpetProfileItemFactory.h"
#include "tests/MutatorLayer/shared/OffendingPage.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/SourceFolder.h"
#include "tools/profile-text/ProfileText.h"

namespace {

class ItemsTogether : public testing::Test, public ProfileBench {
 protected:
  static std::map<std::int32_t, std::string> ReadItems() {
    std::map<std::int32_t, std::string> items;
    for (std::int32_t id = 1; id <= kGpetLastItem; ++id) {
      const bool isBase = id == kGpetGeneral || id == kGpetColorManagement;
      if (!isBase && GpetCreateProfileItem(id)) items[id] = std::to_string(id);
    }
    std::istringstream text(ReadTestFile(GPathName(GetSourcePath("tests/MutatorLayer/items-together.txt"))));
    for (std::string line; std::getline(text, line);) {
      if (line.empty() || line[0] == '#') continue;
      const std::string name = line.substr(0, line.find(' '));
      for (auto& [id, settings] : items) {
        // The whole line, item word included, takes the place of the ID.
        if (GetItemWord(*GpetCreateProfileItem(id)) == name) settings = line;
      }
    }
    return items;
  }

  std::vector<std::string> Find(const std::string& items) {
    std::vector<std::string> findings =
        RunProfile(*Open(kOffendingPage), items + "item General ApplyFixes=false\n").findings;
    // One profile may report its items in another order than the single runs.
    std::ranges::sort(findings);
    return findings;
  }
};

// An item that leaves a selection behind, or takes one over, would change what another reports.
TEST_F(ItemsTogether, EachReportsWhatItReportsAlone) {
  std::string all;
  std::vector<std::string> alone;
  std::int32_t offended = 0;
  for (const auto& [id, settings] : ReadItems()) {
    const std::string line = "item " + settings + "\n";
    all += line;
    const std::vector<std::string> findings = Find(line);
    alone.insert(alone.end(), findings.begin(), findings.end());
    offended += !findings.empty();
  }
  std::ranges::sort(alone);
  EXPECT_EQ(Find(all), alone);
  // Guards against a page that offends few items, where both ways would agree without proving
  // much.
  EXPECT_GT(offended, 40);
}

}  // namespace
