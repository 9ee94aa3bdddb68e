#pragma once

#include <cstdint>
#include <limits>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GSubject.h"

class GOColor;
class GOForm;
class GOPath;

// A rectangle of pixels; the lowest and the highest number stand for open sides.
struct GOPixelBounds {
  static constexpr std::int32_t kOpenLow = std::numeric_limits<std::int32_t>::min();
  static constexpr std::int32_t kOpenHigh = std::numeric_limits<std::int32_t>::max();

  bool operator==(const GOPixelBounds&) const = default;

  std::int32_t x0 = 0, y0 = 0, x1 = 1, y1 = 1;
};

// A small form in the default document that a host can render, and whose observers hear of every change.
class GOAcrobatRenderingContents : public GSubject {
 public:
  enum Message : std::int32_t { kContentsChanged = 10, kContentsGo = 11 };

  ~GOAcrobatRenderingContents() override;

  GOForm& GetForm() const { return *form_; }
  virtual void SetBounds(const GOPixelBounds& bounds) = 0;

 protected:
  GOAcrobatRenderingContents();
  void Regenerate();

 private:
  std::unique_ptr<GOForm> form_;
};

// A rectangle in one colour, perhaps with a square of a second one in its middle. A gradient is made to span it.
class GOColorPatchContents final : public GOAcrobatRenderingContents {
 public:
  explicit GOColorPatchContents(const GOColor* innerColor = nullptr);

  void SetBounds(const GOPixelBounds& bounds) override;
  void SetColor(const GOColor& color);

 private:
  GOPath* AddSquare(double from, double to);
  void FitPattern();

  GOPath* patch_;  // both are the form's
  GOPath* inner_ = nullptr;
  GOPixelBounds bounds_;
};
