#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <string_view>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// A byte string that the process stores once: keys of PDF dictionaries, PDF names. Comparing and hashing cost nothing;
// building one from bytes costs a table search, so keep constants ("Type"_name does). Names that nobody holds any more
// are cleared away from time to time: a process that reads a million files does not keep their font names.
class GInternedName {
 public:
  GInternedName() = default;  // no name
  explicit GInternedName(std::string_view bytes) { Assign(bytes); }
  explicit GInternedName(const GBuffer& bytes) { Assign(bytes.View()); }
  explicit GInternedName(const char* text) : GInternedName(std::string_view(text)) {}
  static GInternedName GInternedNameFromCString(const char* text) { return GInternedName(text); }
  GInternedName(const GInternedName& other) : entry_(other.entry_) { Hold(); }
  GInternedName(GInternedName&& other) noexcept : entry_(std::exchange(other.entry_, nullptr)) {}
  GInternedName& operator=(GInternedName other) noexcept {
    std::swap(entry_, other.entry_);
    return *this;
  }
  ~GInternedName() { Drop(); }

  void Assign(const GBuffer& bytes) { Assign(bytes.View()); }
  void Assign(std::string_view bytes);

  bool IsNull() const { return entry_ == nullptr; }
  const GBuffer& GetText() const { return entry_ ? entry_->text : GBuffer::EmptyBuffer(); }
  std::string_view View() const { return GetText().View(); }
  std::uint32_t Hash() const { return entry_ ? entry_->hash : 0; }

  friend bool operator==(const GInternedName& a, const GInternedName& b) { return a.entry_ == b.entry_; }

 private:
  struct Entry {
    GBuffer text;
    std::uint32_t hash;
    std::uint32_t holders;
  };
  void Hold() const {
    if (entry_) ++entry_->holders;
  }
  void Drop() const {
    if (entry_ && --entry_->holders == 0) ++unheld_;
  }
  static inline std::size_t unheld_ = 0;

  Entry* entry_ = nullptr;
};

template <>
struct std::hash<GInternedName> {
  std::size_t operator()(const GInternedName& name) const noexcept { return name.Hash(); }
};

template <std::size_t N>
struct GNameLiteral {
  char text[N];
  consteval GNameLiteral(const char (&literal)[N]) { std::copy_n(literal, N, text); }
};

// "Type"_name: the interned name, looked up once for each literal.
template <GNameLiteral literal>
const GInternedName& operator""_name() {
  static const GInternedName name(std::string_view(literal.text, sizeof(literal.text) - 1));
  return name;
}
