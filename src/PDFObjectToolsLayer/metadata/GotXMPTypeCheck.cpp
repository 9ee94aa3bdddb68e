/*
 * Tells whether an XMP property has the expected type. Check fetches the property and leaves the
 * verdict on one that is there to Accepts; arrays and structures call Check again for their items
 * or fields with a longer path, so nested types are walked down to the simple values that
 * CheckValue tests as text. An absent property is a result of its own and doesn't make its parent
 * wrong.
 */
#include "PDFObjectToolsLayer/metadata/GotXMPTypeCheck.h"

#include <algorithm>
#include <chrono>

#include "PDFObjectLayer/metadata/TXMPUtils.h"

namespace {

bool AreDecimalDigits(std::string_view text) {
  return std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

std::string_view WithoutSign(std::string_view text) {
  return text.substr(text.starts_with('-') || text.starts_with('+') ? 1 : 0);
}

bool IsXMPReal(std::string_view text) {
  std::string digits(WithoutSign(text));
  // Only one point is removed: "-.5" leaves 5 and passes, "1.2.3" leaves 12.3 and fails, and "."
  // leaves nothing and fails.
  if (const std::size_t point = digits.find('.'); point != digits.npos) digits.erase(point, 1);
  return !digits.empty() && AreDecimalDigits(digits);
}

bool IsXMPDate(std::string_view text) {
  XMP_DateTime date;
  try {
    date = TXMPUtils::ConvertToDate(text);
  } catch (const XMP_Error&) {
    return false;
  }
  // A month or day of 0 counts as 1, so a date of a year alone can pass, while 30 February fails.
  const auto day = std::chrono::year(date.year) / std::max(date.month, 1) / std::max(date.day, 1);
  return day.ok() && date.hour < 24 && date.minute < 60 && date.second < 60 && date.tzHour < 24 && date.tzMinute < 60;
}

}  // namespace

GotXMPTypeCheck::Result GotXMPTypeCheck::Check(const TXMPMeta& meta, const std::string& schema,
                                               const std::string& path) const {
  Node node{meta, schema, path, {}, 0};
  try {
    if (!meta.GetProperty(schema, path, &node.value, &node.form)) return kAbsent;
  } catch (const XMP_Error& error) {
    // A bad path counts as a wrong type; other errors go on to the caller.
    if (error.GetID() != XMP_Error::kBadXPath) throw;
    return kWrongType;
  }
  // Other option bits would spoil the comparisons for equality in IsArrayForm and in the check of
  // structures.
  node.form &= TXMPMeta::kCompositeMask;
  return Accepts(node) ? kRightType : kWrongType;
}

bool GotXMPTypeCheck_Simple::CheckValue(std::string_view text) const {
  switch (kind_) {
    case kBoolean:
      return text == "True" || text == "False";
    case kInteger:
      return AreDecimalDigits(WithoutSign(text));
    case kReal:
      return IsXMPReal(text);
    case kDate:
      return IsXMPDate(text);
    case kText:
      break;
  }
  return true;
}

bool GotXMPTypeCheck_Array::IsArrayForm(std::uint32_t form) const {
  switch (kind_) {
    case kBag:
      return form == TXMPMeta::kIsArray;
    case kSeq:
      return form == (TXMPMeta::kIsArray | TXMPMeta::kIsOrdered);
    case kAlt:
      // Tests one bit, so alternatives of languages pass too.
      return (form & TXMPMeta::kIsAlternate) != 0;
    case kLangAlt:
      break;
  }
  return (form & TXMPMeta::kIsAltText) != 0;
}

bool GotXMPTypeCheck_Array::Accepts(const Node& node) const {
  if ((node.form & TXMPMeta::kIsArray) == 0) return false;
  const std::int32_t count = node.meta.CountArrayItems(node.schema, node.path);
  // Only its items make an alternative one of languages.
  if (kind_ == kLangAlt && count == 0) return (node.form & TXMPMeta::kIsAlternate) != 0;
  if (!IsArrayForm(node.form)) return false;
  // XMP counts array items from 1.
  for (std::int32_t i = 1; i <= count; ++i) {
    if (item_->Check(node.meta, node.schema, TXMPUtils::ComposeArrayItemPath(node.path, i)) == kWrongType) return false;
  }
  return true;
}

bool GotXMPTypeCheck_Struct::Accepts(const Node& node) const {
  if (node.form != TXMPMeta::kIsStruct) return false;
  if (std::string prefix; !TXMPMeta::GetNamespacePrefix(fieldSchema_, prefix)) return true;  // no packet has used it
  // Absent fields pass, and fields that are not listed are not looked at.
  return std::ranges::none_of(fields_, [&](const Field& field) {
    const std::string path = TXMPUtils::ComposeStructFieldPath(node.path, fieldSchema_, field.name);
    return field.check->Check(node.meta, node.schema, path) == kWrongType;
  });
}
