// Stored settings of any shape for any visitor: they are read or refused, and what was read can be described, expanded,
// written and read again.

#include <cstdlib>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "VisitorFrameworkLayer/GOVisitorModule.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

// Serve as names, as strings and as keys of dictionaries.
constexpr const char* kWords[] = {"Type", "Version", "Attributes", "VariableName", "VariableData",
                                  "1",    "2",       "-",          "1-3,5"};
// Containers are made at depths 0 to 3 only; at 4 the choice is among plain values, which ends the
// recursion.
constexpr int kDeepest = 4;

// Reads the input as instructions for building tags and values. Past the end each byte is 0, so a
// value that was begun can still be completed: zero gives false as a value and an empty container
// as a count.
class SettingsInput {
 public:
  SettingsInput(const std::uint8_t* data, std::size_t size, const GADoc& doc)
      : at_(data), end_(data + size), doc_(doc) {}
  bool IsAtEnd() const { return at_ == end_; }
  std::uint8_t Next() { return IsAtEnd() ? 0 : *at_++; }
  // Below 200 a tag from 0 to 49, below 250 one of the ten from kIDTag on, otherwise the data tag.
  // 37 and 87 both give 37, and 205 gives kIDTag + 5.
  std::int32_t NextTag() {
    const std::uint8_t byte = Next();
    return byte < 200 ? byte % 50 : byte < 250 ? GOVisitorBase::kIDTag + byte % 10 : GOVisitorBase::kDataTag;
  }

  // The first byte picks the type, and the chosen case takes the bytes it needs. The remainder of
  // 7 at the greatest depth leaves out arrays and dictionaries.
  GAObject NextValue(int depth = 0) {
    switch (Next() % (depth < kDeepest ? 9 : 7)) {
      case 0:
        return GABool(doc_, Next() & 1);
      case 1:
        // Small numbers of either sign: 255 gives -1.
        return GANumber(doc_, static_cast<std::int8_t>(Next()));
      case 2: {
        std::uint32_t word = 0;
        // High byte first: 0, 0, 1, 2 gives 258.
        for (int i = 0; i < 4; ++i) word = word << 8 | Next();
        return GANumber(doc_, static_cast<std::int32_t>(word));
      }
      case 3:
        return GANumber(doc_, static_cast<std::int8_t>(Next()) * (Next() & 1 ? 1e30 : 0.01));
      case 4:
        return GAName(doc_, NextWord());
      case 5:
        return GAString(doc_, NextWord().GetText());
      case 6: {
        GBuffer bytes;
        for (int count = Next() % 32; count > 0; --count) bytes.AppendByte(Next());
        return GAString(doc_, bytes);
      }
      case 7: {
        const GAArray array(doc_);
        for (int count = Next() % 8; count > 0; --count) array.Append(NextValue(depth + 1));
        return array;
      }
      default: {
        const GADict dict(doc_);
        for (int count = Next() % 5; count > 0; --count) {
          // Taken in a statement of its own, since the order in which arguments are evaluated is
          // not fixed and the same input must build the same value.
          const GInternedName key = NextWord();
          dict.Put(key, NextValue(depth + 1));
        }
        return dict;
      }
    }
  }

 private:
  GInternedName NextWord() { return GInternedName(kWords[Next() % std::size(kWords)]); }

  const std::uint8_t *at_, *end_;
  GADoc doc_;
};

// Takes a visitor through its whole use. An exception from any step leaves the function, and the
// caller counts that as a refusal.
void ReadAndUse(GOVisitorBase& visitor, const GSettingsStore& stored) {
  visitor.ReadWithIdentity(stored);
  visitor.LoadParameters();
  GString message = visitor.GetDescription();
  GOVTable table;
  // The table gets a clone, so that expanding it leaves this visitor as it was read for writing.
  table.AddVisitor(visitor.Clone());
  std::int32_t line = 0;
  // Only a table with correct selections may be expanded.
  if (table.CheckSelectionSyntax(message, line, false) == GOVTable::kCorrect) table.ExpandVisitors();
  // Written to a new dictionary, so that nothing of the stored settings can pass for something the
  // visitor wrote.
  GSettingsStore written{GADict(stored.GetDoc())};
  visitor.WriteWithIdentity(written);
  visitor.Clone()->ReadWithIdentity(written);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const bool started = GOVisitorModule::Initialize();
  if (!started) std::abort();
  GADoc doc;
  doc.Open();
  SettingsInput input(data, size, doc);
  const GOVisitorList& prototypes = GOVisitorRegistry::GetPrototypes();
  const int high = input.Next();
  // Two bytes, so that more than 256 visitors can be reached: 1 and 4 give 260, modulo their
  // count. The high byte is read beforehand to fix the order.
  const GOVisitorBase& prototype = *prototypes[(high << 8 | input.Next()) % prototypes.GetCount()];
  GSettingsStore stored{GADict(doc)};
  // The identity and the version go in first, so that the settings are taken for those of this
  // visitor. The loop below can still put another value under the identity tag.
  stored.SetLong(GOVisitorBase::kIDTag, prototype.GetVisitorID());
  stored.SetLong(GOVisitorBase::kVersionsTag, prototype.GetSettingsVersion());
  // Ends for any input, as every tag takes at least one byte.
  while (!input.IsAtEnd()) {
    const std::int32_t tag = input.NextTag();
    stored.PutObject(tag, input.NextValue());
  }
  try {
    ReadAndUse(*prototype.Clone(), stored);
  } catch (const GException&) {
  }
  // Reached after a refusal as well.
  doc.Close();
  return 0;
}
