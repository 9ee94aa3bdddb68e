/*
 * Implements the plain values (empty, number, text, truth and bytes) with their stored objects,
 * visitor calls and order. Numbers are compared and hashed in the rounded form of ToStoredNumber,
 * so numbers that count as the same also get the same hash. The IsLess methods answer false for a
 * value of another type.
 */
#include "ReportDatabaseLayer/values/GrValue.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "ReportDatabaseLayer/values/GrValueVisitor.h"
#include "pdf-core/objects/GADoc.h"

namespace {

// What a stored report holds of it; what two ways of reckoning leave in the last bits is gone.
double ToStoredNumber(double value) {
  constexpr double kDecimals = 1e5, kSmall = 0.1, kSmallest = 1e-16, kWithoutDecimals = 1e10;
  const double magnitude = std::fabs(value);
  // Written as a negation so that NaN leaves here too, unchanged like infinities and numbers from
  // 1e10 on.
  if (!(magnitude < kWithoutDecimals)) return value;
  // Also keeps zero away from the logarithm below.
  if (magnitude < kSmallest) return 0;
  // Small numbers have as many digits, not decimals.
  const double scale =
      magnitude < kSmall ? kDecimals * std::pow(10, -std::floor(std::log10(magnitude)) - 1) : kDecimals;
  constexpr double kHalf = 0.500001;  // so that one half goes up whatever its last bits are
  // From 0.1 on this keeps five decimals: 2.000004 becomes 200000.4, then 200000, then 2. Smaller
  // numbers keep five digits: 0.00123456 has a scale of 1e7, becomes 12345.6, then 12346, then
  // 0.0012346. The sign is put back last, so halves round away from zero.
  return std::copysign(std::floor(magnitude * scale + kHalf) / scale, value);
}

}  // namespace

std::uint32_t GrHashNumber(double value) {
  constexpr double kSpread = 2654435769.497231;
  const double stored = ToStoredNumber(value);
  if (stored == 0) return 0;
  // Small whole numbers leave the low bits of a double zero; the product fills them.
  const auto bits = std::bit_cast<std::uint64_t>(stored * kSpread);
  // The shift binds before the exclusive or, so the upper half, with sign and exponent, is folded
  // into the lower.
  return static_cast<std::uint32_t>(bits ^ bits >> 32);
}

bool GrIsSameStoredNumber(double a, double b) { return a == b || ToStoredNumber(a) == ToStoredNumber(b); }

std::int32_t GrTruncateNumber(double value) {
  // Converting a double that is out of range is undefined, hence the clamp first: 1e12 gives
  // 2147483647, and -2.7 gives -2.
  return std::isnan(value) ? 0 : static_cast<std::int32_t>(std::clamp<double>(value, INT32_MIN, INT32_MAX));
}

GAObject GrValueEmpty::WriteTo(const GADoc&) const { return GANull(); }
void GrValueEmpty::Accept(GrValueVisitor& visitor) const { visitor.VisitEmpty(*this); }

void GrValueNumber::ReadFrom(const GAObject& stored) { value_ = GANumber::FromObject(stored).GetDouble(); }
GAObject GrValueNumber::WriteTo(const GADoc& doc) const { return GANumber(doc, value_); }
void GrValueNumber::Accept(GrValueVisitor& visitor) const { visitor.VisitNumber(*this); }
bool GrValueNumber::Equals(const GrValue& other) const {
  const auto* number = other.As<GrValueNumber>();
  // 1.000001 and 1.000002 are equal here, since both round to 1.
  return number && GrIsSameStoredNumber(value_, number->value_);
}
bool GrValueNumber::IsLess(const GrValue& other) const {
  const auto* number = other.As<GrValueNumber>();
  return number && value_ < number->value_;
}

void GrValueString::ReadFrom(const GAObject& stored) { text_ = GAString::FromObject(stored).GetText(); }
GAObject GrValueString::WriteTo(const GADoc& doc) const { return GAString(doc, text_); }
void GrValueString::Accept(GrValueVisitor& visitor) const { visitor.VisitString(*this); }
bool GrValueString::IsLess(const GrValue& other) const {
  const auto* string = other.As<GrValueString>();
  return string && text_ < string->text_;
}

void GrValueBool::ReadFrom(const GAObject& stored) { value_ = GABool::FromObject(stored).GetValue(); }
GAObject GrValueBool::WriteTo(const GADoc& doc) const { return GABool(doc, value_); }
void GrValueBool::Accept(GrValueVisitor& visitor) const { visitor.VisitBool(*this); }
bool GrValueBool::IsLess(const GrValue& other) const {
  const auto* truth = other.As<GrValueBool>();
  // False comes before true; no other pair is in order.
  return truth && !value_ && truth->value_;
}

// The bytes are stored as a name, not as a string, so reading and writing must change together.
void GrValueBuffer::ReadFrom(const GAObject& stored) { bytes_ = GBuffer(GAName::FromObject(stored).GetName().View()); }
GAObject GrValueBuffer::WriteTo(const GADoc& doc) const { return GAName(doc, bytes_); }
void GrValueBuffer::Accept(GrValueVisitor& visitor) const { visitor.VisitBuffer(*this); }
bool GrValueBuffer::IsLess(const GrValue& other) const {
  const auto* buffer = other.As<GrValueBuffer>();
  return buffer && bytes_ < buffer->bytes_;
}
