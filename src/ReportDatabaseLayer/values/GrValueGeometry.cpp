/*
 * Reads, writes and compares the geometric values and the wrapper that marks lengths. Rectangles,
 * sizes and boxes keep plain numbers in an array of their dictionary, while the wrapper stores a
 * whole value inside its own and passes nearly every call on to it. Where Equals is overridden, it
 * allows for the small change that a number may undergo in a file; HasContentOf does not.
 */
#include "ReportDatabaseLayer/values/GrValueGeometry.h"

#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValueVisitor.h"

namespace {

// The factor 31 makes the position of a coordinate count: hashes a, b, c, d give ((a * 31 + b) *
// 31 + c) * 31 + d, wrapping at 32 bits. Without it, swapped coordinates would collide.
std::uint32_t HashCorners(const GRect& rect) {
  std::uint32_t hash = 0;
  for (const double coordinate : {rect.x0, rect.y0, rect.x1, rect.y1}) hash = hash * 31 + GrHashNumber(coordinate);
  return hash;
}

}  // namespace

void GrValueRect::ReadFrom(const GAObject& stored) {
  rect_ = GrStored::ReadRect(GADict::FromObject(stored).GetArray("Coordinates"_name));
}

GAObject GrValueRect::WriteTo(const GADoc& doc) const {
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(kType));
  dict.Put("Coordinates"_name, GrStored::NewRect(doc, rect_));
  return dict;
}

void GrValueRect::Accept(GrValueVisitor& visitor) const { visitor.VisitRect(*this); }
std::uint32_t GrValueRect::Hash() const { return HashCorners(rect_); }

// Coordinate by coordinate, so a rectangle read from a file still matches the one it was written
// from.
bool GrValueRect::Equals(const GrValue& other) const {
  const auto* that = other.As<GrValueRect>();
  return that && GrIsSameStoredNumber(rect_.x0, that->rect_.x0) && GrIsSameStoredNumber(rect_.y0, that->rect_.y0) &&
         GrIsSameStoredNumber(rect_.x1, that->rect_.x1) && GrIsSameStoredNumber(rect_.y1, that->rect_.y1);
}

void GrValueSize::ReadFrom(const GAObject& stored) {
  const GAArray numbers = GADict::FromObject(stored).GetArray("Coordinates"_name);
  // Width first, then height, as WriteTo appends them. The key is the one that a rectangle uses
  // for its corners; only the type name tells the two apart.
  size_ = {numbers.GetNumberAt(0).GetDouble(), numbers.GetNumberAt(1).GetDouble()};
}

GAObject GrValueSize::WriteTo(const GADoc& doc) const {
  const GAArray numbers(doc);
  numbers.Append(GANumber(doc, size_.width));
  numbers.Append(GANumber(doc, size_.height));
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(kType));
  dict.Put("Coordinates"_name, numbers);
  return dict;
}

void GrValueSize::Accept(GrValueVisitor& visitor) const { visitor.VisitSize(*this); }

bool GrValueSize::Equals(const GrValue& other) const {
  const auto* that = other.As<GrValueSize>();
  return that && GrIsSameStoredNumber(size_.width, that->size_.width) &&
         GrIsSameStoredNumber(size_.height, that->size_.height);
}

void GrValueObjectInfo::ReadFrom(const GAObject& stored) {
  const GAObject box = GADict::FromObject(stored).Get("BBox"_name);
  // A missing box, or an entry that is no array, gives the default rectangle and does not reach
  // ReadRect.
  box_ = box.Is(kGAArray) ? GrStored::ReadRect(GAArray::FromObject(box)) : GRect();
}

GAObject GrValueObjectInfo::WriteTo(const GADoc& doc) const {
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(kType));
  // An empty box is left out, so it comes back as GRect(), whatever its coordinates were.
  if (!box_.IsEmpty()) dict.Put("BBox"_name, GrStored::NewRect(doc, box_));
  return dict;
}

void GrValueObjectInfo::Accept(GrValueVisitor& visitor) const { visitor.VisitObjectInfo(*this); }
std::uint32_t GrValueObjectInfo::Hash() const { return HashCorners(box_); }

// With a value on both sides their contents decide. Otherwise the pointers are compared, which is
// true only when both are null.
bool GrValueWithUnit::HasContentOf(const GrValueWithUnit& other) const {
  return inner_ && other.inner_ ? inner_->IsEqual(*other.inner_) : inner_ == other.inner_;
}

void GrValueWithUnit::ReadFrom(const GAObject& stored) {
  const GAObject inner = GADict::FromObject(stored).Get("Value"_name);
  // No entry leaves the wrapper without a value, which is different from one that holds a
  // GrValueEmpty.
  inner_ = inner.IsNull() ? nullptr : CreateFromObject(inner);
}

GAObject GrValueWithUnit::WriteTo(const GADoc& doc) const {
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(kType));
  if (inner_) dict.Put("Value"_name, inner_->WriteTo(doc));
  return dict;
}

// The visitor gets the inner value between the two calls, so it can treat the numbers in between
// as lengths. EndWithUnit also comes when there is nothing inside, which keeps the calls paired.
void GrValueWithUnit::Accept(GrValueVisitor& visitor) const {
  visitor.VisitWithUnit(*this);
  if (inner_) inner_->Accept(visitor);
  visitor.EndWithUnit(*this);
}

void GrValueWithUnit::KeepResources(GrResourceKeeper& keeper) {
  if (inner_) inner_->KeepResources(keeper);
}

// Follows HasContentOf but asks the inner values for Equals, so lengths keep the tolerance of the
// numbers they wrap.
bool GrValueWithUnit::Equals(const GrValue& other) const {
  const auto* that = other.As<GrValueWithUnit>();
  return that && (inner_ && that->inner_ ? inner_->Equals(*that->inner_) : inner_ == that->inner_);
}

// Orders two wrapped values by what is inside. A bare number is of another kind, so it is neither
// less nor greater than a length.
bool GrValueWithUnit::IsLess(const GrValue& other) const {
  const auto* that = other.As<GrValueWithUnit>();
  return that && inner_ && that->inner_ && inner_->IsLess(*that->inner_);
}
