/*
 * Records each GText as it is constructed and looks up its wording in the current language when
 * asked. The records are shared by the whole process and are created on first use, so constants in
 * different units can register in any order.
 */
#include "BasicFrameworkCoreLayer/text/GText.h"

#include <cstring>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

struct Wordings {
  std::deque<GMessageRecord> all;
  std::unordered_map<std::int32_t, const char*> latest;
};

Wordings& GetWordings() {
  static auto& wordings = *new Wordings;  // texts are asked for up to the very end
  return wordings;
}

}  // namespace

GText::GText(std::int32_t number, const char* english) : number_(number), english_(english) {
  Wordings& wordings = GetWordings();
  const char*& known = wordings.latest[number];
  // Compares with the latest wording only: a repeated one adds nothing, while a different one is
  // recorded too, so that both can be found.
  if (known && std::strcmp(known, english) == 0) return;
  known = english;
  wordings.all.push_back({number, english});
}

const GString& GText::ToString() const { return LookupMessage(static_cast<std::uint32_t>(number_)); }

GString GText::FormatAll(std::initializer_list<GString> arguments) const {
  GTable<const GString*> list;
  for (const GString& argument : arguments) list.Append(&argument);
  GString text = ToString();
  text.FormatArgs(list);
  return text;
}

const std::deque<GMessageRecord>& GText::GetAll() { return GetWordings().all; }
