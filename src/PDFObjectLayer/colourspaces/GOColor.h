#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"

class GOCloneStrategy;
class GOColorSpaceResource;

// A colour: a value, which it owns, and a colour space, which it shares. Every value that it is given goes through the
// space's AdoptValue; one that does not fit is dropped without an error, so a colour may have a space and no value, as
// those of shading patterns and coloured tiling patterns always do. Without a space there is no value either.
class GOColor {
 public:
  GOColor();
  explicit GOColor(const GSharedObject<GOColorSpaceResource>& space);  // no value
  GOColor(const GSharedObject<GOColorSpaceResource>& space, std::unique_ptr<GOColorValue> value);
  GOColor(const GSharedObject<GOColorSpaceResource>& space, std::span<const double> components);
  // In the space that the strategy puts in the place of the other colour's.
  GOColor(const GOColor& other, GOCloneStrategy& strategy);
  GOColor(const GOColor& other);
  GOColor(GOColor&& other) noexcept;
  GOColor& operator=(const GOColor& other);
  GOColor& operator=(GOColor&& other) noexcept;
  ~GOColor();

  // In the device spaces that all documents share.
  static GOColor Gray(double level);
  static GOColor RGB(double red, double green, double blue);
  static GOColor CMYK(double cyan, double magenta, double yellow, double black);

  bool HasColorSpace() const { return space_.Get() != nullptr; }
  const GSharedObject<GOColorSpaceResource>& GetColorSpace() const { return space_; }
  const GOColorValue* GetValue() const { return value_.get(); }
  GOColorValue* GetValue() { return value_.get(); }
  // The components of the value; none without one.
  std::span<const double> View() const { return value_ ? value_->View() : std::span<const double>(); }

  void SetValue(std::unique_ptr<GOColorValue> value);
  // Keeps the value where the new space adopts it.
  void SetColorSpace(const GSharedObject<GOColorSpaceResource>& space);
  void Set(const GSharedObject<GOColorSpaceResource>& space, std::unique_ptr<GOColorValue> value);

  // Where an object has it from. Whatever changes the colour makes it one that the object's content names.
  enum Origin : std::uint8_t {
    kNamed,
    kInherited,  // the content starts with it, and has set none in its place
    kDevice,     // the content gives it in a device space, for which a Default space stands
  };
  Origin GetOrigin() const { return origin_; }
  void SetOrigin(Origin origin) { origin_ = origin; }

  // Equal spaces and equal values, or the lack of them in both.
  bool Equals(const GOColor& other) const;

  // The following answer null where there is no such colour.

  // One step down: an index becomes its palette colour, a colour of an uncoloured pattern that of the underlying space,
  // a shading pattern the shading's space without a value. Others, spot colours too, stay as they are. Null for
  // coloured tiling patterns.
  std::unique_ptr<GOColor> CreateAlternateColor() const;
  // All the way down, through palettes and tint transforms, to a device or CIE-based space. Null without a value.
  std::unique_ptr<GOColor> CreateBaseColor() const;
  // The colour as it is painted: palettes and uncoloured patterns are resolved, spot colours stay. A shading pattern
  // gives the shading's space, a coloured tiling pattern itself, both without a value.
  std::unique_ptr<GOColor> CreateConvertedColor() const;
  // In DeviceCMYK, for a Separation or DeviceN colour whose colorants are all process colours or "None".
  std::unique_ptr<GOColor> CreateCMYKFromProcessColorants() const;
  // The colour, with palettes and uncoloured patterns resolved, and the paper white of that space. False without a
  // value.
  bool GetWithWhite(GOColor& color, GOColor& white) const;

 private:
  std::unique_ptr<GOColorValue> value_;
  GSharedObject<GOColorSpaceResource> space_;
  Origin origin_ = kNamed;
};

template <>
struct GValueType<GOColor> : GValueTypeCode<1005> {};
