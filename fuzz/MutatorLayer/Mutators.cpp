// A sound profile and a sound action list in which words were taken away or replaced. Each is refused, or it can be
// compiled, compared and saved, and then compiles as before.

#include <cstdlib>
#include <sstream>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "MutatorLayer/GmtPreflightCore.h"
#include "MutatorLayer/compile/GmtActionListVisitors.h"
#include "MutatorLayer/compile/GpetProfileComparison.h"
#include "MutatorLayer/compile/GpetProfileCompiler.h"
#include "MutatorLayer/compile/GpetProfileEditorTool.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"
#include "colour/GColorConverters.h"

namespace {

// Words between blanks; "@7" refers to object 7. The profile embeds the list, which is object 9.
const char* const kProfile =
    "<< /Type /JobProfile /Creator /Lumarin /Version 3.00104 /Info @4 /Elm 0 /Epw @9 /Eal @9 /Emd5 @9 /Data <<"
    " /115 << /Items [ << /100000 141 /100005 2 /2000 true /2001 true /2017 false /6011 2 >> ] >>"
    " /100 << /On (0) /Items [ << /100000 48 /30058 3 /30059 true /Fixes [ << /100000 14 /30003 << /ICCName (a)"
    " /ICCProfile @9 >> >> ] >> ] >> /102 << /On (1) /Items [ << /100000 43 /100004 1 /6041 3 /6042 1 /100008 null >> ]"
    " >> /113 << /On (1) /0 [ @9 ] /1 [ @9 @9 ] >> >> >>";
// Brackets stand between blanks of their own, because MakeFile spares only words that are nothing
// but a bracket.
const char* const kList =
    "<< /Type /ActionList /Creator /Lumarin /Version 2 /Info @4 /Data [ << /100000 1215 >> << /100000 1163 /100001 2"
    " /100003 true /100004 3 /100005 [ 2 ] /1 1 /2 3 /3 0 /4 0 /2147483632 (a) /100008 null >> ]"
    " /Cosmetics [ << /100000 4724 /0 1 /3 1 >> ] >>";
// Becomes object 4, to which both the profile and the list refer with /Info.
const char* const kInfo = "<< /Name (A) /LastChanged (D:20240101000000Z) /LockState false /Password (p) >>";
const char* const kVariables = "<< /Type /VariableData /Version /1 /Attributes << /6042 << /VariableName (V) >> >> >>";
// Replacements that the objects themselves do not offer: the limits of 32 bits and a number far
// beyond them, values of another type, and references to other objects of the file.
const char* const kOtherWords[] = {"",
                                   "-1",
                                   "2147483647",
                                   "-2147483648",
                                   "2.015",
                                   "1.0",
                                   "()",
                                   "<<>>",
                                   "[]",
                                   "2 0 R",
                                   "3 0 R",
                                   "5 0 R",
                                   "/LastChanged2",
                                   "/GlobalChangeInfo",
                                   "999999999999999999999999"};

// Turns the input into a list of changes and applies them to the words of a sound file. Each
// change has three bytes, and those for the profile and for the list alternate. It only points to
// the input, which must outlive it.
class Damager {
 public:
  Damager(const std::uint8_t* data, std::size_t size) : data_(data), size_(size) {}

  // Every second change is for the list.
  std::string MakeFile(bool isList) const {
    // The words make up the file in order; the stock holds all that may replace one of them.
    std::vector<std::string> words, stock(std::begin(kOtherWords), std::end(kOtherWords));
    // Positions of the words that may change. Brackets and the lines that start and end an object
    // are not among them, so the nesting of the file holds.
    std::vector<std::size_t> changeable;
    // The numbers follow from the order here: the list or profile is object 3, the info 4 and the
    // variables 5. The references in the templates rely on it.
    for (int number = 3; const char* object : {isList ? kList : kProfile, kInfo, kVariables}) {
      words.push_back('\n' + std::to_string(number++) + " 0 obj");
      std::istringstream text(object);
      for (std::string word; text >> word;) {
        // A reference becomes one entry, "@4" for example "4 0 R", so that it is replaced as a
        // whole.
        words.push_back(word[0] == '@' ? word.substr(1) + " 0 R" : word);
        if (word == "<<" || word == ">>" || word == "[" || word == "]") continue;
        changeable.push_back(words.size() - 1);
        // What stands in one place can thus turn up in any other.
        stock.push_back(words.back());
      }
      words.push_back("endobj");
    }
    // The identifiers of items and visitors are added, so that a change can turn one known entry
    // into another.
    for (std::int32_t id = 0; id <= kGpetLastItem; ++id) stock.push_back(std::to_string(id));
    for (const auto& visitor : GOVisitorRegistry::GetPrototypes())
      stock.push_back(std::to_string(visitor->GetVisitorID()));
    // The first byte picks the place and the next two, low byte first, the replacement: 2, 5, 1
    // puts stock word 261, modulo the size of the stock, in changeable place 2. The profile uses
    // the bytes at 0, 6, 12 and the list those at 3, 9, 15. Fewer than three bytes left are
    // ignored, and an empty input changes nothing.
    for (std::size_t at = isList ? 3 : 0; at + 3 <= size_; at += 6) {
      words[changeable[data_[at] % changeable.size()]] = stock[(data_[at + 1] | data_[at + 2] << 8) % stock.size()];
    }

    // The catalogue and the page tree are fixed and out of reach of the changes, so that object 3
    // is always found.
    std::string file = "%PDF-1.4\n1 0 obj <</Type/Catalog/Pages 2 0 R/NVRL:Norvane<<";
    file += isList ? "/Lumarin<</ActionListDatabase[3 0 R]>>" : "/JobProfile3 3 0 R";
    file += ">>>> endobj\n2 0 obj <</Type/Pages/Count 0/Kids[]>> endobj";
    for (const std::string& word : words) file += word + ' ';
    if (!isList) {
      // Its line ends would be taken for those of this file, which is read by repairing it.
      static constexpr char kDigits[] = "0123456789ABCDEF";
      std::string hex;
      // The call for the list embeds nothing itself, so this goes one level deep. The byte must be
      // unsigned to serve as an index: 0x2F gives "2F".
      for (const unsigned char byte : MakeFile(true)) hex += {kDigits[byte >> 4], kDigits[byte & 15]};
      // The length counts the ">" that ends the hexadecimal data.
      file += "\n9 0 obj <</Filter/ASCIIHexDecode/Length " + std::to_string(hex.size() + 1) + ">> stream\n" + hex +
              ">\nendstream endobj";
    }
    return file + "\ntrailer <</Root 1 0 R>>\n";
  }

 private:
  const std::uint8_t* data_;
  std::size_t size_;
};

// Also checks the selections of the compiled table, whatever the result was. Only the result of
// compiling is returned.
GpetCompileResult CompileProfile(GmProfile& profile) {
  GOVTable table;
  GvVariableContext variables(false);
  const GpetCompileResult result = GpetCompileProfile(table, profile, variables);
  GString message;
  std::int32_t line;
  table.CheckSelectionSyntax(message, line, true);
  return result;
}

// Both answer whether it was understood.
bool TryProfile(const GPathName& path) {
  GmAcquiredProfile file(path);
  if (!file.IsValid()) return false;
  GBuffer digest;
  file.GetProfile()->ComputeDigest(digest);
  // Comparing a profile with itself walks through all of it on both sides.
  GpetCompareProfiles(*file.GetProfile(), *file.GetProfile());
  // Compiled before the upgrade, which changes the profile; the answer is about the file as it was
  // read.
  const bool compiles = CompileProfile(*file.GetProfile()) == GpetCompileResult::kCompiled;
  if (!GpetUpgradeProfileToVersion3(*file.GetProfile())) return compiles;
  const bool isReadable = GpetCanReadProfile(*file.GetProfile(), true);
  // Saving must not change whether the profile can be read. If nothing was committed, there is
  // nothing to compare.
  if (GpetProfileEditorTool(file).Commit() && GpetCanReadProfile(*file.GetProfile(), true) != isReadable) std::abort();
  return compiles;
}

// Compiles the list to a tree, writes the tree back over the list and saves it. Zero means that it
// compiled; a list that was saved must still be understood.
bool TryList(const GPathName& path) {
  GmAcquiredActionList file(path);
  GmtVisitorTree root;
  if (!file.IsValid() || GmtCompileActionList(*file.GetActionList(), root) != 0) return false;
  GmtWriteVisitorTreeToActionList(root, *file.GetActionList());
  if (file.SaveToSource() && !GmtIsActionListUnderstood(*file.GetActionList())) std::abort();
  return true;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  // Runs once in the process, before any profile or list is read.
  [[maybe_unused]] static const bool isStarted = (GColorConvertersInitialize(), GpetStartProfileItemModule(), true);
  for (const bool isList : {false, true}) {
    // The profile embeds the list with the same changes that the list gets on its own in the
    // second pass.
    const GfmTemporaryFile file("fuzz-mutator_XXXXXXX.tmp");
    file.Write(GBuffer(Damager(data, size).MakeFile(isList)));
    bool understood = false;
    // If the call throws, the flag stays false, which is an allowed end for a damaged file.
    GTry([&] { understood = (isList ? TryList : TryProfile)(file.GetPath()); });
    // Without input both files are unchanged and must be understood. Otherwise templates that no
    // longer fit the library would go unnoticed, and only refusals would be tried.
    if (size == 0 && !understood) std::abort();
  }
  return 0;
}
