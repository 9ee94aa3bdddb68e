#pragma once

#include <cstdint>
#include <optional>
#include <type_traits>

#include "pdf-core/objects/GAStream.h"

struct GMatrix;
struct GRect;

// What an entry, an element or any object says, as a value of the type asked for: a handle, bool, double, std::int32_t,
// GString for the text of a string, GRect or GMatrix for an array that holds its numbers. Null, a reference to nothing
// and a value of another kind read as absent, as viewers read them, and so does all that an empty handle would hold.
// The getters that throw, such as GADict::GetNumber, are for what makes the answer impossible.

template <class T>
std::optional<T> GAFind(const GAObject& object) {
  constexpr std::uint32_t kType = (std::is_same_v<T, GADict> * kGADict) | (std::is_same_v<T, GAArray> * kGAArray) |
                                  (std::is_same_v<T, GAStream> * kGAStream) | (std::is_same_v<T, GAName> * kGAName) |
                                  (std::is_same_v<T, GAString> * kGAString) | (std::is_same_v<T, GANumber> * kGANumber);
  static_assert(kType != 0, "no type that an object can have");
  return object.Is(kType) ? std::optional<T>(T::FromObject(object)) : std::nullopt;
}
template <>
std::optional<bool> GAFind(const GAObject& object);
template <>
std::optional<double> GAFind(const GAObject& object);
template <>
std::optional<std::int32_t> GAFind(const GAObject& object);
template <>
std::optional<GString> GAFind(const GAObject& object);
template <>
std::optional<GRect> GAFind(const GAObject& object);
template <>
std::optional<GMatrix> GAFind(const GAObject& object);

template <class T>
std::optional<T> GAFind(const GADict& dict, const GInternedName& key) {
  return dict.IsValid() ? GAFind<T>(dict.Get(key)) : std::nullopt;
}
template <class T>
std::optional<T> GAFind(const GAArray& array, std::int32_t index) {
  return array.IsValid() ? GAFind<T>(array.GetAt(index)) : std::nullopt;
}
