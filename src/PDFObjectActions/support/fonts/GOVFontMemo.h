#pragma once

#include <unordered_map>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"

// What a visitor has worked out about each font, as its working state (GOVWork). An answer goes when its font changes;
// the memo itself keeps no font alive.
template <class T>
class GOVFontMemo {
 public:
  // `T make()`; when that throws, nothing is remembered.
  template <class Make>
  T& Get(const GOFontResource& font, Make make) {
    const auto known = entries_.find(font.GetCreationNumber());
    if (known != entries_.end() && known->second.revision == font.GetRevision()) return known->second.value;
    T value = make();
    return entries_.insert_or_assign(font.GetCreationNumber(), Entry{font.GetRevision(), std::move(value)})
        .first->second.value;
  }

 private:
  struct Entry {
    std::uint32_t revision;
    T value;
  };
  std::unordered_map<std::uint32_t, Entry> entries_;
};

// Whether `bool test(const GCharCode&)` holds for a code of a text that has a font. It measures nothing, so it also
// serves where the widths are damaged.
template <class Test>
bool GOVAnyCode(const GOTextBase& text, Test test) {
  const GOFontResource& font = *text.GetFont();
  const bool isComposite = font.GetFontKind() == GOFontResource::kType0;
  for (std::int32_t i = 0; i < text.GetStringCount(); ++i) {
    if (isComposite) {
      GTable<GCharCode> codes;
      static_cast<const GOType0FontResource&>(font).GetCMap().SplitCodes(GBuffer(text.GetString(i)), codes);
      for (const GCharCode& code : codes) {
        if (test(code)) return true;
      }
    } else {
      for (const char byte : text.GetString(i)) {
        if (test(GCharCode(static_cast<std::uint8_t>(byte)))) return true;
      }
    }
  }
  return false;
}

// The same memo for each code of each font. The verdict T{} means that all is well.
template <class T>
class GOVCodeMemo {
 public:
  // Calls `bool use(T)` with the verdict of `T judge(const GCharCode&)` on each code, until that says true.
  template <class Judge, class Use>
  void Walk(const GOTextBase& text, Judge judge, Use use) {
    Verdicts& verdicts = fonts_.Get(*text.GetFont(), [] { return Verdicts(); });
    GOVAnyCode(text, [&](const GCharCode& code) {
      const T* known = verdicts.Find(code);
      return use(known ? *known : verdicts.Put(code, judge(code)));
    });
  }
  // The first verdict that is not T{}.
  template <class Judge>
  T FindFault(const GOTextBase& text, Judge judge) {
    T fault{};
    Walk(text, judge, [&](T verdict) { return (fault = verdict) != T{}; });
    return fault;
  }

 private:
  using Verdicts = GDict<GCharCode, T>;
  GOVFontMemo<Verdicts> fonts_;
};
