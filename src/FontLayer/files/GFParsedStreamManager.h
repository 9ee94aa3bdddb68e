#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GRecentObjects.h"
#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "FontLayer/cmaps/GFCMap.h"
#include "FontLayer/files/GFFileManager.h"
#include "FontLayer/fonts/GFFont.h"

// Finds fonts and CMaps by name. All that is found is shared: asking again gives the same object as long as anybody
// holds it, which callers rely on when they compare handles. This class finds nothing.
class GFParsedStreamManager : public GRefCount {
 public:
  // By a UTF-8 name and the class of font ("FontOTFCFF", "FontType1", "FontTrueType"; none: any). The result is left
  // alone when there is none. CID-keyed fonts only come with `withCIDKeyed`.
  virtual bool FindFont(const std::string& name, const GInternedName& kind, GFFont& font, bool withCIDKeyed);
  bool FindMMFont(const std::string& name, GFFontMMType1& font);
  // The name of the font that somebody gave this further name; empty when nobody did.
  virtual std::string FindAliasedName(const std::string&) { return {}; }
  // With the CMaps that it builds on. False also when one of these is missing; the result is left alone then. The CMap
  // that would close a ring stays without a parent.
  bool FindCMap(const std::string& name, GFCMap& cmap);

 protected:
  friend class GFParsedStreamManagerCombined;
  virtual bool FindCMapAlone(const std::string& name, GFCMap& cmap);
};

// Finds them in the folders of a file manager.
class GFParsedStreamManagerFiles final : public GFParsedStreamManager {
 public:
  explicit GFParsedStreamManagerFiles(std::unique_ptr<GFFileManager> files);
  bool FindFont(const std::string& name, const GInternedName& kind, GFFont& font, bool withCIDKeyed) override;
  std::string FindAliasedName(const std::string& name) override { return files_->FindAliasedName(name); }
  GFFileManager& GetFileManager() { return *files_; }

 protected:
  bool FindCMapAlone(const std::string& name, GFCMap& cmap) override;

 private:
  // A font's place in a file, which the next customer's fonts may take over.
  struct Place {
    GPathName path;
    GFileIdentity file;
    std::int32_t fontInCollection;
    bool operator==(const Place&) const = default;
  };

  bool OpenFont(const GFFileManager::Face& face, GFFont& font);

  std::unique_ptr<GFFileManager> files_;
  GRecentObjects<Place, GFParsedStreamImp> fonts_;
  GRecentObjects<std::string, GFParsedStreamImp> cmaps_;
};

// Asks one manager, and another for what that does not find: also for the font that an alias of the first means.
class GFParsedStreamManagerCombined final : public GFParsedStreamManager {
 public:
  GFParsedStreamManagerCombined(GSharedObject<GFParsedStreamManager> first, GSharedObject<GFParsedStreamManager> second)
      : first_(std::move(first)), second_(std::move(second)) {}
  bool FindFont(const std::string& name, const GInternedName& kind, GFFont& font, bool withCIDKeyed) override;
  std::string FindAliasedName(const std::string& name) override;

 protected:
  bool FindCMapAlone(const std::string& name, GFCMap& cmap) override;

 private:
  GSharedObject<GFParsedStreamManager> first_, second_;
};

// The predefined CMap of that name; false, and the result left alone, when there is none that maps to CIDs or to
// Unicode, as the case may be.
bool GFLoadCIDCMap(GFParsedStreamManager* manager, const std::string& name, GFCMapCID& cmap);
bool GFLoadUnicodeCMap(GFParsedStreamManager* manager, const std::string& name, GFCMapUnicode& cmap);
