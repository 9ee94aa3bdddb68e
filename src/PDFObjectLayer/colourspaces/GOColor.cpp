/*
 * Keeps a colour value matched to its colour space and derives other colours from the pair. The
 * setters go through Set, where the space adopts or drops the value, so a value implies a space
 * and methods that test the value need not test the space. The Create methods build new colours
 * and leave this one alone: they step from a pattern to its base space through CreateInBaseSpace,
 * and leave palettes and tints to the space's own CreateColor and CreateBaseColor.
 */
#include "PDFObjectLayer/colourspaces/GOColor.h"

#include <array>

#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"

namespace {

std::unique_ptr<GOColorValue> CloneColorValue(const GOColorValue* value) { return value ? value->Clone() : nullptr; }

// The colour's value, as far as that space takes it, in the base of its space.
std::unique_ptr<GOColor> CreateInBaseSpace(const GOColor& color) {
  // Needs a colour with a space; the callers make sure of that first.
  const GOColorSpaceRef base = color.GetColorSpace()->GetBaseSpace();
  return base ? std::make_unique<GOColor>(base, CloneColorValue(color.GetValue())) : nullptr;
}

}  // namespace

GOColor::GOColor() = default;
GOColor::GOColor(const GOColorSpaceRef& space) : space_(space) {}
GOColor::GOColor(const GOColorSpaceRef& space, std::unique_ptr<GOColorValue> value) : space_(space) {
  SetValue(std::move(value));
}
// Members are initialised in the order of their declaration, value_ first, so this reads the
// parameter and not space_, which is not constructed yet.
GOColor::GOColor(const GOColorSpaceRef& space, std::span<const double> components)
    : value_(space ? space->CreateValue(components) : nullptr), space_(space) {}

GOColor::GOColor(const GOColor& other, GOCloneStrategy& strategy) {
  if (!other.space_) return;
  const GSharedObject<GOResource> space = strategy.CloneResource(other.space_);
  // A clone that is no colour space casts to null, and Set then drops the value as well. Set also
  // resets the origin, so that is copied afterwards.
  Set(GOColorSpaceRef(dynamic_cast<GOColorSpaceResource*>(space.Get())), CloneColorValue(other.GetValue()));
  origin_ = other.origin_;
}

GOColor::GOColor(const GOColor& other)
    : value_(CloneColorValue(other.GetValue())), space_(other.space_), origin_(other.origin_) {}
GOColor::GOColor(GOColor&& other) noexcept = default;
GOColor& GOColor::operator=(const GOColor& other) { return *this = GOColor(other); }
GOColor& GOColor::operator=(GOColor&& other) noexcept = default;
GOColor::~GOColor() = default;

GOColor GOColor::Gray(double level) {
  return GOColor(GOObjectFactory::GetInstance()->GetDeviceGraySpace<GOColorSpaceResource>(), std::array{level});
}

GOColor GOColor::RGB(double red, double green, double blue) {
  return GOColor(GOObjectFactory::GetInstance()->GetDeviceRGBSpace<GOColorSpaceResource>(),
                 std::array{red, green, blue});
}

GOColor GOColor::CMYK(double cyan, double magenta, double yellow, double black) {
  return GOColor(GOObjectFactory::GetInstance()->GetDeviceCMYKSpace<GOColorSpaceResource>(),
                 std::array{cyan, magenta, yellow, black});
}

void GOColor::SetValue(std::unique_ptr<GOColorValue> value) { Set(space_, std::move(value)); }

void GOColor::SetColorSpace(const GOColorSpaceRef& space) {
  // A pattern that was written anew can be inherited like the old one.
  const bool staysPattern = space_ && space && !space_->IsNonPattern() && !space->IsNonPattern();
  // Worked out before Set, which replaces space_ and resets origin_.
  const Origin origin = staysPattern ? origin_ : kNamed;
  Set(space, std::move(value_));
  origin_ = origin;
}

void GOColor::Set(const GOColorSpaceRef& space, std::unique_ptr<GOColorValue> value) {
  value_ = space && value ? space->AdoptValue(std::move(value)) : nullptr;
  if (space_ != space) space_ = space;
  origin_ = kNamed;
}

// Where a value is missing, the pointers are compared, and these are equal only if both are null.
bool GOColor::Equals(const GOColor& other) const {
  // The values first: spaces can take long to compare.
  if (value_ && other.value_ ? !value_->IsEqual(*other.value_) : value_ != other.value_) return false;
  return space_ == other.space_ || (space_ && other.space_ && space_->IsEqual(*other.space_));
}

std::unique_ptr<GOColor> GOColor::CreateAlternateColor() const {
  // GetBaseSpace throws for coloured tiling patterns, so they leave here.
  if (!space_ || space_->GetFamily() == GOColorSpaceResource::kTilingPattern) return nullptr;
  return value_ && space_->IsNonPattern() ? space_->CreateColor(*value_) : CreateInBaseSpace(*this);
}

std::unique_ptr<GOColor> GOColor::CreateBaseColor() const {
  if (!value_) return nullptr;
  if (space_->IsNonPattern()) return space_->CreateBaseColor(*value_);
  const std::unique_ptr<GOColor> underlying = CreateInBaseSpace(*this);
  return underlying ? underlying->CreateBaseColor() : nullptr;
}

std::unique_ptr<GOColor> GOColor::CreateConvertedColor() const {
  if (!space_) return nullptr;
  const bool asItIs = space_->IsNonPattern() || space_->GetFamily() == GOColorSpaceResource::kTilingPattern;
  std::unique_ptr<GOColor> color = asItIs ? std::make_unique<GOColor>(*this) : CreateInBaseSpace(*this);
  // The space may be Indexed itself or have become so through the pattern's base; one more step
  // gives the palette colour.
  if (color && color->space_->GetFamily() == GOColorSpaceResource::kIndexed) return color->CreateAlternateColor();
  return color;
}

std::unique_ptr<GOColor> GOColor::CreateCMYKFromProcessColorants() const {
  GTable<std::int32_t> places;
  bool exact;
  if (!value_ || !GOColorantNames::MapProcess(*space_, places, exact)) return nullptr;
  const std::span<const double> tints = View();
  double cmyk[GOCMYKValue::kCount] = {};
  for (std::int32_t i = 0; i < places.GetCount() && i < std::ssize(tints); ++i) {
    // Places below 0 are skipped. Tints 0.2, 0.5, 0.7 with places 3, -1, 0 give CMYK 0.7 0 0 0.2.
    if (places[i] >= 0) cmyk[places[i]] = tints[static_cast<std::size_t>(i)];
  }
  return std::make_unique<GOColor>(CMYK(cmyk[0], cmyk[1], cmyk[2], cmyk[3]));
}

bool GOColor::GetWithWhite(GOColor& color, GOColor& white) const {
  const std::unique_ptr<GOColor> painted = value_ ? CreateConvertedColor() : nullptr;
  if (!painted || !painted->value_) return false;
  // Made before painted is moved from. Both results are handed out only once they exist, so on
  // false the caller's colours are unchanged.
  GOColor paper(painted->space_, painted->space_->CreateWhiteValue());
  if (!paper.value_) return false;
  color = std::move(*painted);
  white = std::move(paper);
  return true;
}
