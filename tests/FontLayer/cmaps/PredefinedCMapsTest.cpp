/*
 * Compares how GFCMap and its relatives read the installed CMaps with the listing that a separate
 * program, expand-cmaps, makes of the same files. The program runs once for all names and leaves
 * one file of fixed-size records for each, which ReadMappings loads. Collection reads the CMap
 * itself together with its parents. One that a GFCMapCID can hold is walked and compared as a
 * whole list, the others are asked for the text of each expected code. The program has to succeed
 * first, since the expected values come from its files.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <map>

#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "FontLayer/cmaps/GFCMapCIDIterator.h"
#include "tests/FontLayer/cmaps/CMapText.h"
#include "tests/TestFolder.h"
#include "tests/SourceFolder.h"

namespace {

constexpr const char* kFolder = "/usr/share/poppler/cMap";
// Those that fonts may name, and the texts of the four collections.
constexpr const char* kNames[] = {"GB-EUC-H",
                                  "GB-EUC-V",
                                  "GBpc-EUC-H",
                                  "GBpc-EUC-V",
                                  "GBK-EUC-H",
                                  "GBK-EUC-V",
                                  "GBKp-EUC-H",
                                  "GBKp-EUC-V",
                                  "GBK2K-H",
                                  "GBK2K-V",
                                  "UniGB-UCS2-H",
                                  "UniGB-UCS2-V",
                                  "UniGB-UTF16-H",
                                  "UniGB-UTF16-V",
                                  "B5pc-H",
                                  "B5pc-V",
                                  "HKscs-B5-H",
                                  "HKscs-B5-V",
                                  "ETen-B5-H",
                                  "ETen-B5-V",
                                  "ETenms-B5-H",
                                  "ETenms-B5-V",
                                  "CNS-EUC-H",
                                  "CNS-EUC-V",
                                  "UniCNS-UCS2-H",
                                  "UniCNS-UCS2-V",
                                  "UniCNS-UTF16-H",
                                  "UniCNS-UTF16-V",
                                  "83pv-RKSJ-H",
                                  "90ms-RKSJ-H",
                                  "90ms-RKSJ-V",
                                  "90msp-RKSJ-H",
                                  "90msp-RKSJ-V",
                                  "90pv-RKSJ-H",
                                  "Add-RKSJ-H",
                                  "Add-RKSJ-V",
                                  "EUC-H",
                                  "EUC-V",
                                  "Ext-RKSJ-H",
                                  "Ext-RKSJ-V",
                                  "H",
                                  "V",
                                  "UniJIS-UCS2-H",
                                  "UniJIS-UCS2-V",
                                  "UniJIS-UCS2-HW-H",
                                  "UniJIS-UCS2-HW-V",
                                  "UniJIS-UTF16-H",
                                  "UniJIS-UTF16-V",
                                  "UniJIS2004-UTF16-H",
                                  "UniJIS2004-UTF16-V",
                                  "KSC-EUC-H",
                                  "KSC-EUC-V",
                                  "KSCms-UHC-H",
                                  "KSCms-UHC-V",
                                  "KSCms-UHC-HW-H",
                                  "KSCms-UHC-HW-V",
                                  "KSCpc-EUC-H",
                                  "UniKS-UCS2-H",
                                  "UniKS-UCS2-V",
                                  "UniKS-UTF16-H",
                                  "UniKS-UTF16-V",
                                  "Identity-H",
                                  "Identity-V",
                                  "Adobe-CNS1-UCS2",
                                  "Adobe-GB1-UCS2",
                                  "Adobe-Japan1-UCS2",
                                  "Adobe-Korea1-UCS2"};

// Four 32-bit words without padding, 16 bytes in all, laid out as the records in the files are, so
// a change here needs the same change in expand-cmaps. The result is a CID, or the first four
// bytes of a text.
struct Mapping {
  std::uint32_t length, code, isUndefined, result;
  auto operator<=>(const Mapping&) const = default;
};

// The CMaps of the installed collections by name, each with those that it builds on.
class Collection {
 public:
  // Files go by their bare name, whatever folder they lie in, because a CMap names its parent that
  // way too.
  Collection() {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(kFolder)) {
      if (entry.is_regular_file()) paths_[entry.path().filename()] = entry.path();
    }
  }

  // A parent is read by the same method, so a chain of any depth is resolved from its far end, and
  // one that several CMaps build on is parsed once. A name that isn't installed makes at() throw,
  // which fails the test.
  GFCMap Get(const std::string& name) {
    if (const auto known = cmaps_.find(name); known != cmaps_.end()) return known->second;
    GFileInStream file{GPathName(paths_.at(name))};
    GFCMap cmap(file);
    std::string parent;
    // The parent is attached before the CMap goes into the cache, so later calls get it complete.
    if (cmap.GetUseCMapName(parent)) cmap.SetUseCMap(Get(parent));
    return cmaps_[name] = cmap;
  }

 private:
  std::map<std::string, std::string> paths_;
  std::map<std::string, GFCMap> cmaps_;
};

// A file of 48 bytes gives three records. The words are taken in the machine's own byte order, so
// the program has to write them in that order.
std::vector<Mapping> ReadMappings(const GPathName& path) {
  const std::string bytes = ReadTestFile(path);
  std::vector<Mapping> mappings(bytes.size() / sizeof(Mapping));
  std::memcpy(mappings.data(), bytes.data(), bytes.size());
  return mappings;
}

TEST(PredefinedCMaps, MapEveryCodeAsAnotherReaderDoes) {
  TestFolder target;
  Collection collection;
  std::string command =
      GetSourcePath("tests/FontLayer/cmaps/expand-cmaps") + ' ' + kFolder + ' ' + target.GetPath().GetNative();
  for (const std::string name : kNames) command += ' ' + name;
  ASSERT_EQ(std::system(command.c_str()), 0);

  std::size_t count = 0;
  for (const std::string name : kNames) {
    SCOPED_TRACE(name);
    const std::vector<Mapping> expected = ReadMappings(target / name);
    // An empty list would equal an empty walk, and a CMap that neither side can read would pass.
    ASSERT_FALSE(expected.empty());
    count += expected.size();
    const GFCMap cmap = collection.Get(name);
    std::size_t different = 0;
    if (!GFCMapCID::CanHold(cmap)) {
      const GFCMapUnicode texts(cmap);
      GBuffer units;
      GCharCode text;
      for (const Mapping& mapping : expected) {
        const bool found = texts.GetUnicodeForCode(GCharCode(mapping.code, static_cast<int>(mapping.length)), units);
        text.AssignUTF16Buffer(units);
        // Records have room for four bytes of text: a longer one is cut, a shorter one filled with
        // zeros, so 4E 00 is compared as 4E 00 00 00.
        std::string start(text.View().substr(0, 4));
        start.resize(4);
        different += !found || GCharCode(GBuffer(start)).ToNumber() != mapping.result;
      }
      EXPECT_EQ(different, 0u);
      continue;
    }
    const GFCMapCID cids(cmap);
    std::vector<Mapping> walked;
    // The lists are compared by position, so the defined mappings have to come first and the
    // undefined ones after them, as in the records.
    for (const std::uint32_t isUndefined : {0, 1}) {
      for (GFCMapCIDIterator i(cids, isUndefined); i.Next();) {
        const GCharCode& code = i.GetCode();
        walked.push_back({static_cast<std::uint32_t>(code.GetLength()), code.ToNumber(), isUndefined,
                          static_cast<std::uint32_t>(i.GetCID())});
        // The iterator and the look-up of a single code are separate ways to a CID and have to
        // agree, for undefined codes too.
        std::int32_t cid = -1;
        different += !cids.GetCIDForCode(code, cid) || cid != i.GetCID();
      }
    }
    EXPECT_EQ(different, 0u);
    // A failure shows the two lengths but not the records.
    EXPECT_TRUE(walked == expected) << walked.size() << " mappings, not " << expected.size();
  }
  // Lists that are cut short on both sides would still be equal; the total over all names catches
  // that.
  EXPECT_GT(count, 1'000'000u);
}

}  // namespace
