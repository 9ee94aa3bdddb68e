/*
 * Wraps one value of a listed type in a shared, reference-counted object that can be asked for its
 * type. Each type has a number in GValueType; the constructor stores the value in a holder that
 * reports this number, and Get compares it with the number of the wanted type before it casts.
 * Copies of a GValue share the holder, which is why the value inside is const.
 */
#pragma once

#include <cstdint>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"

// Declarations are enough for the table of codes; whoever stores or reads such a type needs its
// full definition.
class GBuffer;
class GPathName;
class GRangeSet;
class GString;
template <class K, class V>
class GDict;
template <class T>
class GTable;

// The type code that tells what a GValue holds; specialise it beside each further type.
template <class T>
struct GValueType;

// A code must belong to one type alone, since Get relies on it for its cast. Two types with the
// same code would be read as each other.
template <std::uint32_t kValueCode>
struct GValueTypeCode {
  static constexpr std::uint32_t code = kValueCode;
};

template <>
struct GValueType<bool> : GValueTypeCode<0> {};
template <>
struct GValueType<GBuffer> : GValueTypeCode<2> {};
template <>
struct GValueType<GPair<GString, bool>> : GValueTypeCode<5> {};
template <>
struct GValueType<GRangeSet> : GValueTypeCode<6> {};
template <>
struct GValueType<GString> : GValueTypeCode<7> {};
template <>
struct GValueType<GTable<GBuffer>> : GValueTypeCode<8> {};
template <>
struct GValueType<GTable<std::int32_t>> : GValueTypeCode<9> {};
template <>
struct GValueType<GTable<GString>> : GValueTypeCode<10> {};
template <>
struct GValueType<GTriState> : GValueTypeCode<11> {};
template <>
struct GValueType<std::int32_t> : GValueTypeCode<12> {};
template <>
struct GValueType<double> : GValueTypeCode<14> {};
template <>
struct GValueType<GTable<double>> : GValueTypeCode<20> {};
template <>
struct GValueType<GPathName> : GValueTypeCode<26> {};
template <>
struct GValueType<GPair<bool, bool>> : GValueTypeCode<27> {};
template <>
struct GValueType<GDict<GBuffer, GBuffer>> : GValueTypeCode<1002> {};

class GValueImp : public GRefCount {
 public:
  virtual std::uint32_t GetType() const = 0;
};

template <class T>
class GConcreteValueImp final : public GValueImp {
 public:
  explicit GConcreteValueImp(T value) : value_(std::move(value)) {}
  std::uint32_t GetType() const override { return GValueType<T>::code; }
  const T& GetValue() const { return value_; }

 private:
  const T value_;
};

// One value of any of a fixed set of types, shared by its copies and never changed.
class GValue {
 public:
  // Holds false rather than nothing, so GetType has a holder to ask from the start.
  GValue() : GValue(false) {}
  // The second parameter exists only where GValueType<T> is specialised, so an unlisted type is
  // refused at compile time.
  template <class T, std::uint32_t = GValueType<T>::code>
  explicit GValue(T value) : imp_(new GConcreteValueImp<T>(std::move(value))) {}

  std::uint32_t GetType() const { return imp_->GetType(); }
  // Null when the value is of another type.
  template <class T>
  const T* Get() const {
    if (GetType() != GValueType<T>::code) return nullptr;
    // Points into the shared holder, so it is good for as long as some GValue keeps that holder.
    return &static_cast<const GConcreteValueImp<T>*>(imp_.Get())->GetValue();
  }

 private:
  GSharedObject<const GValueImp> imp_;
};
