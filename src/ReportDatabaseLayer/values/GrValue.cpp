#include "ReportDatabaseLayer/values/GrValue.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "ReportDatabaseLayer/values/GrValueVisitor.h"
#include "pdf-core/objects/GADoc.h"

std::uint32_t GrHashNumber(double value) {
  constexpr double kSpread = 2654435769.497231;
  if (value == 0) return 0;
  const auto bits = std::bit_cast<std::uint64_t>(value * kSpread);
  return static_cast<std::uint32_t>(bits ^ bits >> 32);
}

bool GrIsSameStoredNumber(double a, double b) {
  constexpr double kLastStoredDecimal = 1e-5;
  return a == b || std::fabs(a - b) < 0.99 * kLastStoredDecimal;
}

std::int32_t GrTruncateNumber(double value) {
  return std::isnan(value) ? 0 : static_cast<std::int32_t>(std::clamp<double>(value, INT32_MIN, INT32_MAX));
}

GAObject GrValueEmpty::WriteTo(const GADoc&) const { return GANull(); }
void GrValueEmpty::Accept(GrValueVisitor& visitor) const { visitor.VisitEmpty(*this); }

void GrValueNumber::ReadFrom(const GAObject& stored) { value_ = GANumber::FromObject(stored).GetDouble(); }
GAObject GrValueNumber::WriteTo(const GADoc& doc) const { return GANumber(doc, value_); }
void GrValueNumber::Accept(GrValueVisitor& visitor) const { visitor.VisitNumber(*this); }
bool GrValueNumber::Equals(const GrValue& other) const {
  const auto* number = other.As<GrValueNumber>();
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
  return truth && !value_ && truth->value_;
}

void GrValueBuffer::ReadFrom(const GAObject& stored) { bytes_ = GBuffer(GAName::FromObject(stored).GetName().View()); }
GAObject GrValueBuffer::WriteTo(const GADoc& doc) const { return GAName(doc, bytes_); }
void GrValueBuffer::Accept(GrValueVisitor& visitor) const { visitor.VisitBuffer(*this); }
bool GrValueBuffer::IsLess(const GrValue& other) const {
  const auto* buffer = other.As<GrValueBuffer>();
  return buffer && bytes_ < buffer->bytes_;
}
