#include "BasicFrameworkCoreLayer/text/GRectText.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

TEST(GRectText, Rectangles) {
  const std::pair<const char*, const char*> kRows[] = {
      {"  0.5   0 0.3333333333333333333 1e20 ", "0.5 0 0.333333333333333 1e+20"},
      {"NegInf NegInf PosInf PosInf", "NegInf NegInf PosInf PosInf"},
      {"PosInf neginf 10 x", "0 0 10 0"},
      {"0 0 612", "0 0 0 0"},
      {"1 2 3\t4", "0 0 0 0"}};
  for (const auto& row : kRows) {
    GRect rect{7, 7, 7, 7};
    GString text(row.first);
    GRectFromText(rect, text);
    GRectToText(rect, text);
    EXPECT_EQ(text.ToUTF8(), row.second);
  }
}

TEST(GRectText, Sizes) {
  const std::pair<const char*, GSize> kRows[] = {
      {" 210\t+297.5 mm", {210, 297.5}}, {"210", {210, 0}}, {"x 1", {}}, {"", {}}};
  for (const auto& row : kRows) {
    GSize size{7, 7};
    GSizeFromText(size, GString(row.first));
    EXPECT_EQ(size, row.second) << row.first;
  }
}
