#include "BasicFrameworkCoreLayer/text/GUnits.h"

#include <gtest/gtest.h>

#include <string>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"

namespace {

struct Listener : GReceiver<GEmptyMessage> {
  void Receive(std::intptr_t, const GEmptyMessage&) override { ++calls; }
  int calls = 0;
};

TEST(GUnits, ShowsLengthsInThePreferredUnit) {
  EXPECT_EQ("1.389 in", GString::FromLength(100, 2).ToUTF8());

  GPrefRegistry::Register(kPrefLibraryModule, std::make_unique<GPrefMemoryModule>());
  Listener listener;
  listener.Subscribe(kUnitPreferenceSignal);
  const struct {
    const char* unit;
    double length;
    std::int32_t decimals;
    const char* text;
  } kCases[] = {
      {nullptr, 72, 2, "1 in"}, {"mm", 72, 1, "25.4 mm"},    {"cm", 72, 2, "2.54 cm"},
      {"p", 18, 0, "1.5 p"},    {"pt", 18.26, 1, "18.3 pt"}, {"MM", 18, 0, "18 pt"},
  };
  for (const auto& c : kCases) {
    if (c.unit) GPrefRegistry::SetValue(kPrefLibraryModule, "General", "Unit", GString(c.unit));
    EXPECT_EQ(c.text, GString::FromLength(c.length, c.decimals).ToUTF8());
  }
  EXPECT_EQ(0, listener.calls);
  GUnits::SetPreferred(3);
  EXPECT_EQ(1, listener.calls);
  EXPECT_EQ("cm", GPrefRegistry::GetValue("General", "Unit").ToUTF8());

  GUnits::SetPreferred(GUnits::kInches);
  EXPECT_EQ("(1, 2) in", GUnits::FormatPoint({72, 144}, 0).ToUTF8());
  EXPECT_EQ("(0, 2, 1, 3) in", GUnits::FormatRect({0, 72, 144, 216}, 0).ToUTF8());
  EXPECT_TRUE(GUnits::IsName(GString("mm")));
  EXPECT_FALSE(GUnits::IsName(GString("Mm")));
  GPrefRegistry::Stop();
}

}  // namespace
