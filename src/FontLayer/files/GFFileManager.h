#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GIdleTime.h"
#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

// Names folders of fonts that somebody else looks after.
class GFFontSource {
 public:
  virtual ~GFFontSource() = default;
  virtual void GetFolders(std::vector<GPathName>& folders) const = 0;
};

// The fonts that are installed on the machine.
class GFSystemFontIteratorDS final : public GFFontSource {
 public:
  void GetFolders(std::vector<GPathName>& folders) const override;
};

// Knows the fonts and CMaps in a set of folders and what is below them, in the order in which the folders came. It
// looks when something is asked for or the host is idle, and remembers the names of the fonts in its data file, so that
// each font is opened once only. A file "fonts.alias" in a folder gives fonts further names: lines "Name =
// PostScriptName".
class GFFileManager final : public GIdleTimeClient, public GNonCopyable {
 public:
  struct Face {
    GPathName path;
    std::int32_t fontInCollection = 0;
    GInternedName kind;  // the class of font
    bool isCIDKeyed = false;
  };

  // Without a data file nothing is remembered.
  explicit GFFileManager(const GPathName& dataFile = GPathName()) : dataFile_(dataFile) {}

  // The folder of the data file is no folder of fonts.
  void AddFolder(const GPathName& folder);
  // The last one that equals the folder.
  void RemoveFolder(const GPathName& folder);
  void AddSource(std::unique_ptr<GFFontSource> source);
  void Clear();
  // Between two runs: fonts may have come into the folders, or gone.
  void LookForChanges();
  // How often the folders of any manager have changed: since then a name may stand for another font.
  static std::uint64_t GetChangeCount();

  // Those whose names match without regard to case, spaces, hyphens, underscores and commas; fonts with that PostScript
  // name come first. Valid until the folders change.
  std::vector<const Face*> FindFaces(std::string_view name);
  // What an alias file calls the font that it gives this name, in the form in which names are compared; empty when none
  // does.
  std::string FindAliasedName(std::string_view name);
  bool FindCMap(std::string_view name, GPathName& path);

  // Looks at one more file.
  bool DoIdle() override;

 private:
  struct NamedFace {
    Face face;
    std::vector<std::string> names;  // in the form in which they are compared, the PostScript name first
  };
  struct File {
    std::int64_t time = 0, size = 0;
    bool isCMap = false;
    std::vector<NamedFace> faces;
  };
  struct Match {
    const Face* face;
    bool isPostScriptName;
  };

  void Refresh();
  void ListFiles();
  void LookAt(const GPathName& path);
  void ReadAliases(const GPathName& path);
  void Finish();
  void ReadDataFile();
  void WriteDataFile();

  GPathName dataFile_;
  std::vector<GPathName> folders_;
  std::vector<std::unique_ptr<GFFontSource>> sources_;
  bool isListed_ = false, isChanged_ = false, isDataFileRead_ = false;
  std::vector<std::pair<GPathName, GFileIdentity>> listed_;  // folders, and files that may change in place
  std::deque<GPathName> waiting_;
  std::map<std::string, File> files_;  // all that were looked at and may still be there
  std::unordered_map<std::string, std::vector<Match>> faces_;
  std::unordered_map<std::string, std::string> aliases_;
  std::unordered_map<std::string, GPathName> cmaps_;
};
