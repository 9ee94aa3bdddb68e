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

// The function writes into the room that it is given, and answers how much it needs. On failure the text stays.
template <class Convert>
void ReplaceBy(std::u16string& text, Convert&& convert) {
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

void Compose(std::u16string& text) {
  ReplaceBy(text, [&](std::u16string& out, UErrorCode& status) {
    return unorm2_normalize(unorm2_getNFCInstance(&status), text.data(), GetSize(text), out.data(), GetSize(out),
                            &status);
  });
}

void JoinArabic(std::u16string& text) {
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
  const auto isArabic = [](char16_t unit) { return unit >= kFirstArabic && unit <= kLastArabic; };
  if (std::any_of(text_.begin(), text_.end(), isArabic)) JoinArabic(text_);

  auto order = std::make_unique<Order>();
  UErrorCode status = U_ZERO_ERROR;
  const UBiDiLevel level = direction == kFromLeft ? UBIDI_LTR : UBIDI_DEFAULT_LTR;
  ubidi_setPara(order->text.get(), text_.data(), GetSize(text_), level, nullptr, &status);
  if (U_SUCCESS(status) && ubidi_getDirection(order->text.get()) != UBIDI_LTR) order_ = std::move(order);
}

GtxWritingOrder::~GtxWritingOrder() = default;

std::u16string GtxWritingOrder::GetLine(std::size_t start, std::size_t end) const {
  std::u16string line = text_.substr(start, end - start);
  if (!order_ || line.empty()) return line;
  const Order::Handle part = Order::Open();
  UErrorCode opened = U_ZERO_ERROR;
  ubidi_setLine(order_->text.get(), static_cast<std::int32_t>(start), static_cast<std::int32_t>(end), part.get(),
                &opened);
  if (U_FAILURE(opened)) return line;
  ReplaceBy(line, [&](std::u16string& out, UErrorCode& status) {
    return ubidi_writeReordered(part.get(), out.data(), GetSize(out), UBIDI_DO_MIRRORING, &status);
  });
  return line;
}

GString GtxWritingOrder::WriteLine(const GString& text) {
  const icu::UnicodeString units = icu::UnicodeString::fromUTF8(text.ToUTF8());
  const GtxWritingOrder order({units.getBuffer(), static_cast<std::size_t>(units.length())}, kOfFirstLetter);
  if (!order.order_) return text;
  std::u16string line = order.GetLine(0, order.GetText().size());
  std::erase_if(line, IsInvisible);
  std::string written;
  return GString::FromUTF8(icu::UnicodeString(line.data(), GetSize(line)).toUTF8String(written));
}

bool GtxWritingOrder::IsInvisible(char16_t unit) {
  return unit >= 0xAD && u_hasBinaryProperty(unit, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}
