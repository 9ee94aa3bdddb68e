#pragma once

#include <cstdint>

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// The base of selectors that put three questions about colour spaces: on the fill and on the stroke of paths and texts,
// of which all that are asked must hold, and on images and shadings. What a kind means is up to the class, which writes
// Matches. Fields has the six parameters and their packed word under tag 1; a class with more calls it first.
class GOVSpaceTests : public GOVDefaultSelect {
 public:
  static constexpr std::int32_t kAnyCount = -1;
  struct Test {
    bool on = false;
    std::int32_t kind = 0;                // 0 to 15
    std::int32_t components = kAnyCount;  // no field unless the class makes it one
  };
  static inline const GText kNoObjectSelected{472629, "Line %1: No object selected"};

  virtual bool Matches(GOColorSpaceResource& space, const Test& test) = 0;

  bool SelectPath(GOPath& path) override;
  bool SelectText(GOText& text) override;
  bool SelectImageInterface(GOImageInterface& image) override;
  bool SelectShading(GOShading& shading) override;
  bool CheckSettings(GString& message) const override;  // at least one is on

 protected:
  GOVSpaceTests(const GOVIdentity& card, const Test& fill, const Test& stroke, const Test& image)
      : GOVDefaultSelect(card), fill_(fill), stroke_(stroke), image_(image) {}
  void Fields(GOVFields& f) override;

  Test fill_, stroke_, image_;

 private:
  bool SelectFillAndStroke(GOElement& element);
  bool SelectByImageTest(GOElement& element);
};
