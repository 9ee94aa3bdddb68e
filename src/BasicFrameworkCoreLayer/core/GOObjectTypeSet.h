#pragma once

#include <cstdint>
#include <initializer_list>

template <class T>
class GTable;

// What a model object is; each value belongs to the class of the same name.
enum class GOObjectKind : std::int32_t {
  kObject = 1,
  kDocument,
  kPage,
  kContainer,
  kContent,
  kPageContent,
  kFormContent,
  kType3GlyphContent,
  kTilingPatternContent,
  kSoftMaskContent,
  kProcessOnceContent,
  kContentObject,
  kInlinePS = 15,
  kMark,
  kSubPath,
  kElement,
  kInlineImage,
  kPathBase,
  kPath,
  kClipPath,
  kShading,
  kTextBase,
  kText,
  kClipText,
  kXObject,
  kForm,
  kImage,
  kPSXObject,
  kResource,
  kColorSpaceResource,
  kExtGStateResource,
  kFontResource,
  kType0FontResource,
  kSimpleFontResource,
  kMMFontResource,
  kType1FontResource,
  kTrueTypeFontResource,
  kType3FontResource,
  kPropertiesResource,
  kShadingResource,
  kXObjectResource,
  kFormResource,
  kImageResource,
  kPSXObjectResource,
  kClippingObject,
  kClippingGroup,
  kTextClippingGroup,
  kAnnotation,
  kBookmark,
  kImageInterface,
  kOCGroup,
  kUnknownObject,
  kUniformColorSpace,
  kIndexedSpace,
  kTilingBaseSpace,
  kCalibratedColorSpace,
  kCalibratedGraySpace,
  kCalibratedRGBSpace,
  kICCSpace,
  kLabSpace,
  kDeviceColorSpace,
  kDeviceCMYKSpace,
  kDeviceGraySpace,
  kDeviceRGBSpace,
  kSpecialColorSpace,
  kDeviceNSpace,
  kSeparationSpace,
  kPatternResource,
  kShadingColorSpace,
  kTilingColorSpace,
  kUncoloredTilingColorSpace,
  kSubPathEditable,
  kInteractiveFormField,
  kTextField = 77,
  kSignatureField = 79,
  kAppearanceContent,
};

// A set of kinds of model objects, 1 to 96. Visitors say with it which objects they want to see: an object is passed on
// when its own set, its class's kind and those of the bases, meets theirs.
class GOObjectTypeSet {
 public:
  // Presets that stand for several kinds; the numbers 1 to 80 stand for a GOObjectKind.
  enum Preset : std::int32_t {
    kEverything = 81,
    kAllContents,
    kPageAndFormContents,
    kSubordinateContents,  // soft masks, tiling patterns, Type 3 glyphs
    kResources,            // all but the plain pattern resource
    kColorSpaces,
    kContentObjects,
    kDrawableElements,  // 89 says the same
    kClippingObjects = 90,
  };

  constexpr GOObjectTypeSet() = default;
  static constexpr GOObjectTypeSet Of(GOObjectKind kind) { return FromRange(Number(kind), Number(kind)); }
  static constexpr GOObjectTypeSet FromPreset(std::int32_t number);

  constexpr GOObjectTypeSet& operator|=(const GOObjectTypeSet& other) {
    for (int i = 0; i < 3; ++i) words_[i] |= other.words_[i];
    return *this;
  }
  friend constexpr GOObjectTypeSet operator|(GOObjectTypeSet a, const GOObjectTypeSet& b) { return a |= b; }
  constexpr GOObjectTypeSet& operator-=(const GOObjectTypeSet& other) {
    for (int i = 0; i < 3; ++i) words_[i] &= ~other.words_[i];
    return *this;
  }
  friend constexpr GOObjectTypeSet operator-(GOObjectTypeSet a, const GOObjectTypeSet& b) { return a -= b; }
  // Whether they share a kind.
  constexpr bool Meets(const GOObjectTypeSet& other) const {
    return ((words_[0] & other.words_[0]) | (words_[1] & other.words_[1]) | (words_[2] & other.words_[2])) != 0;
  }
  constexpr bool Contains(GOObjectKind kind) const { return Meets(Of(kind)); }
  constexpr bool IsEmpty() const { return (words_[0] | words_[1] | words_[2]) == 0; }
  constexpr std::uint32_t GetWord(int index) const { return words_[index]; }
  // Appends the numbers of the kinds held, up to 80.
  void ToKindList(GTable<std::int32_t>& out) const;

  constexpr bool operator==(const GOObjectTypeSet&) const = default;

 private:
  static constexpr std::int32_t Number(GOObjectKind kind) { return static_cast<std::int32_t>(kind); }
  static constexpr GOObjectTypeSet FromRange(std::int32_t first, std::int32_t last) {
    GOObjectTypeSet result;
    for (std::int32_t kind = first; kind <= last; ++kind) {
      if (kind >= 1 && kind <= 96) result.words_[(kind - 1) / 32] |= 1u << ((kind - 1) % 32);
    }
    return result;
  }

  std::uint32_t words_[3] = {};
};

// 0 is the empty set.
constexpr GOObjectTypeSet GOObjectTypeSet::FromPreset(std::int32_t number) {
  switch (number) {
    case kEverything:
      return FromRange(1, 96);
    case kAllContents:
      return FromRange(5, 10) | FromRange(80, 80);
    case kPageAndFormContents:
      return FromRange(6, 7);
    case kSubordinateContents:
      return FromRange(8, 10);
    case kResources:
      return FromRange(31, 46) | FromRange(55, 69) | FromRange(71, 73);
    case kColorSpaces:
      return FromRange(32, 32) | FromRange(55, 69) | FromRange(71, 73);
    case kContentObjects:
      return FromRange(12, 30) | FromRange(47, 47) | FromRange(54, 54);
    case kDrawableElements:
    case 89:
      return FromRange(15, 15) | FromRange(17, 19) | FromRange(21, 21) | FromRange(23, 23) | FromRange(25, 25) |
             FromRange(27, 30);
    case kClippingObjects:
      return FromRange(22, 22) | FromRange(26, 26) | FromRange(47, 49);
    default:
      return FromRange(number, number);
  }
}
