/*
 * Brings text from the order in which it is read into that in which it stands on the page, with
 * ICU. The constructor composes characters, joins Arabic letters and settles directions for the
 * whole text; GetStretches then orders any one line of it, and Write turns the units of a stretch.
 * WriteLine does all of this for a single line. Text without characters from the right keeps no
 * order_, and counts as one stretch from the left.
 */
#include "PDFObjectToolsLayer/text/GtxWritingOrder.h"

#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/unorm2.h>
#include <unicode/ushape.h>

#include <algorithm>
#include <cstdint>

namespace {

constexpr char16_t kFirstCombining = 0x300, kFirstRightToLeft = 0x590, kFirstArabic = 0x600, kLastArabic = 0x6FF;

bool IsArabic(char16_t unit) { return unit >= kFirstArabic && unit <= kLastArabic; }

bool IsMark(UChar32 character) { return (U_GET_GC_MASK(character) & (U_GC_MN_MASK | U_GC_MC_MASK)) != 0; }

// Not the characters for joined forms.
bool Joins(UChar32 character) {
  const std::int32_t joining = u_getIntPropertyValue(character, UCHAR_JOINING_TYPE);
  return joining == U_JT_DUAL_JOINING || joining == U_JT_LEFT_JOINING || joining == U_JT_RIGHT_JOINING;
}

template <class Property>
bool HasAny(const std::u16string& text, Property property) {
  for (std::size_t i = 0; i < text.size();) {
    UChar32 character = 0;
    U16_NEXT(text.data(), i, text.size(), character);
    // Latin letters are passed over without a look at their properties, which keeps plain text
    // cheap. Pairs of surrogates are read as one character.
    if (character >= kFirstCombining && property(character)) return true;
  }
  return false;
}

// The function writes into the room that it is given, and answers how much it needs. On failure the text stays.
template <class Convert>
void ReplaceBy(std::u16string& text, Convert&& convert) {
  // A result of the same length is the first guess, so a longer one makes convert run twice. An
  // exact fit has no room for a closing zero; ICU only warns of that, and U_FAILURE lets warnings
  // pass.
  std::u16string result(text.size(), 0);
  UErrorCode status = U_ZERO_ERROR;
  std::int32_t needed = convert(result, status);
  if (status == U_BUFFER_OVERFLOW_ERROR) {
    result.resize(static_cast<std::size_t>(needed));
    status = U_ZERO_ERROR;
    needed = convert(result, status);
  }
  if (U_FAILURE(status)) return;
  result.resize(static_cast<std::size_t>(needed));
  text = std::move(result);
}

std::int32_t GetSize(const std::u16string& text) { return static_cast<std::int32_t>(text.size()); }

std::u16string GetUnits(const GString& text) {
  const icu::UnicodeString units = icu::UnicodeString::fromUTF8(text.ToUTF8());
  return {units.getBuffer(), static_cast<std::size_t>(units.length())};
}

// A letter and its mark become one character where there is one, as "e" and U+0301 become U+00E9.
// The fewer marks are left, the fewer texts need a font that places them.
void Compose(std::u16string& text) {
  ReplaceBy(text, [&](std::u16string& out, UErrorCode& status) {
    return unorm2_normalize(unorm2_getNFCInstance(&status), text.data(), GetSize(text), out.data(), GetSize(out),
                            &status);
  });
}

// Puts the joined forms in place of the letters. Lam and alef become one character, so the text
// can get shorter, and indices into it from before no longer hold.
void JoinArabic(std::u16string& text) {
  if (std::ranges::none_of(text, IsArabic)) return;
  ReplaceBy(text, [&](std::u16string& out, UErrorCode& status) {
    constexpr std::uint32_t kOptions =
        U_SHAPE_LETTERS_SHAPE | U_SHAPE_LENGTH_GROW_SHRINK | U_SHAPE_TEXT_DIRECTION_LOGICAL;
    return u_shapeArabic(text.data(), GetSize(text), out.data(), GetSize(out), kOptions, &status);
  });
}

}  // namespace

struct GtxWritingOrder::Order {
  using Handle = std::unique_ptr<UBiDi, decltype(&ubidi_close)>;
  static Handle Open() { return Handle(ubidi_open(), ubidi_close); }

  Handle text = Open();
};

GtxWritingOrder::GtxWritingOrder(std::u16string text, Direction direction) : text_(std::move(text)) {
  const char16_t highest = text_.empty() ? u'\0' : *std::max_element(text_.begin(), text_.end());
  if (highest < kFirstCombining) return;
  Compose(text_);
  if (highest < kFirstRightToLeft) return;
  // Where the font itself joins, it needs the plain letters, so these stay.
  if (!NeedsJoiningFont(text_)) JoinArabic(text_);

  auto order = std::make_unique<Order>();
  UErrorCode status = U_ZERO_ERROR;
  const UBiDiLevel level = direction == kFromLeft ? UBIDI_LTR : UBIDI_DEFAULT_LTR;
  // ICU keeps a pointer to the text and doesn't copy it, so text_ must not change from here on.
  ubidi_setPara(order->text.get(), text_.data(), GetSize(text_), level, nullptr, &status);
  if (U_SUCCESS(status) && ubidi_getDirection(order->text.get()) != UBIDI_LTR) order_ = std::move(order);
}

GtxWritingOrder::~GtxWritingOrder() = default;

std::vector<GtxWritingOrder::Stretch> GtxWritingOrder::GetStretches(std::size_t start, std::size_t end) const {
  std::vector<Stretch> stretches;
  if (start >= end) return stretches;
  UErrorCode status = U_ZERO_ERROR;
  const Order::Handle part = Order::Open();
  std::int32_t count = 0;
  if (order_) {
    // The directions come from the whole text, but the order is made for each line: what stands at
    // the left of a line depends on where the line ends. On failure the range is given back as one
    // stretch from the left.
    ubidi_setLine(order_->text.get(), static_cast<std::int32_t>(start), static_cast<std::int32_t>(end), part.get(),
                  &status);
    count = ubidi_countRuns(part.get(), &status);
  }
  if (!order_ || U_FAILURE(status)) return {{start, end, false}};
  for (std::int32_t i = 0; i < count; ++i) {
    std::int32_t first = 0, length = 0;
    const bool isFromRight = ubidi_getVisualRun(part.get(), i, &first, &length) == UBIDI_RTL;
    // Runs count from the start of the line. In "abc " with three Hebrew letters behind it, the
    // stretches are 0 to 4 from the left and 4 to 7 from the right.
    const std::size_t from = start + static_cast<std::size_t>(first);
    stretches.push_back({from, from + static_cast<std::size_t>(length), isFromRight});
  }
  return stretches;
}

std::u16string GtxWritingOrder::Write(std::u16string text, bool isFromRight) {
  // Joining comes before reversing, as the form of a letter depends on its neighbours in reading
  // order.
  JoinArabic(text);
  if (!isFromRight) return text;
  ReplaceBy(text, [&](std::u16string& out, UErrorCode& status) {
    // Mirroring swaps brackets, so that an opening one still opens towards its text once the order
    // is turned.
    return ubidi_writeReverse(text.data(), GetSize(text), out.data(), GetSize(out), UBIDI_DO_MIRRORING, &status);
  });
  return text;
}

GString GtxWritingOrder::WriteLine(const GString& text) {
  const GtxWritingOrder order(GetUnits(text), kOfFirstLetter);
  std::u16string line;
  for (const Stretch& stretch : order.GetStretches(0, order.text_.size()))
    line += Write(order.text_.substr(stretch.start, stretch.end - stretch.start), stretch.isFromRight);
  // Characters that show nothing go last, since a joiner among them has a say in the forms of the
  // letters beside it.
  std::erase_if(line, IsInvisible);
  std::string written;
  return GString::FromUTF8(icu::UnicodeString(line.data(), GetSize(line)).toUTF8String(written));
}

bool GtxWritingOrder::NeedsJoiningFont(const std::u16string& text) {
  if (HasAny(text, IsMark)) return true;
  if (!HasAny(text, Joins)) return false;
  // Letters that have joined forms lose their joining type when replaced, so what still joins
  // afterwards needs the font. The Arabic letter U+0628 becomes a form and answers false; Syriac
  // letters are left as they are and answer true.
  std::u16string joined = text;
  JoinArabic(joined);
  return HasAny(joined, Joins);
}

bool GtxWritingOrder::NeedsJoiningFont(const GString& text) { return NeedsJoiningFont(GetUnits(text)); }

bool GtxWritingOrder::IsInvisible(char16_t unit) {
  // The soft hyphen, U+00AD, is the lowest such character, so lower ones need no lookup.
  return unit >= 0xAD && u_hasBinaryProperty(unit, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}
