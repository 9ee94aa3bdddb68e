/*
 * Finds fonts and CMaps by name and hands them out parsed. The base class finds nothing itself,
 * but builds FindMMFont and FindCMap on FindFont and FindCMapAlone, which the other two managers
 * supply: one gets paths from a GFFileManager, opens the files and keeps the results in two
 * stores, the other asks a first manager and then a second. FindCMap also links a CMap to the
 * parents that it names, so FindCMapAlone may return one that is not yet complete.
 */
#include "FontLayer/files/GFParsedStreamManager.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/GFException.h"
#include "FontLayer/cmaps/GFCMapImp.h"
#include "FontLayer/fonts/GFFontImp.h"

bool GFParsedStreamManager::FindFont(const std::string&, const GInternedName&, GFFont&, bool) { return false; }

bool GFParsedStreamManager::FindCMapAlone(const std::string&, GFCMap&) { return false; }

bool GFParsedStreamManager::FindMMFont(const std::string& name, GFFontMMType1& font) {
  // A local font, so that the caller's stays untouched when nothing is found.
  GFFont found;
  if (!FindFont(name, "FontMMType1"_name, found, false)) return false;
  font = GFFontMMType1(found);
  return true;
}

bool GFParsedStreamManager::FindCMap(const std::string& name, GFCMap& cmap) {
  GFCMap found;
  if (!FindCMapAlone(name, found)) return false;
  // The whole chain, each time: an earlier call may have linked its start and then missed a parent.
  std::string parentName;
  for (GFCMap child = found, parent; child.GetUseCMapName(parentName); child = parent) {
    // Already linked: `parent` is filled and the walk goes on from there.
    if (child.GetUseCMap(parent)) continue;
    // A parent must map to the same sort of thing as its child, CIDs or not. If one is missing or
    // doesn't fit, the whole search fails, though links made further down remain.
    if (!FindCMapAlone(parentName, parent) || GFCMapCID::CanHold(parent) != GFCMapCID::CanHold(child)) return false;
    try {
      child.SetUseCMap(parent);
    } catch (const GFException&) {  // it would close a ring
      // The links made so far stay and the CMap still counts as found. If A uses B and B uses A, A
      // gets B as its parent and B gets none.
      break;
    }
  }
  cmap = found;
  return true;
}

GFParsedStreamManagerFiles::GFParsedStreamManagerFiles(std::unique_ptr<GFFileManager> files)
    : files_(std::move(files)),
      fonts_(GRecentRoom::kFonts,
             [](const GFParsedStreamImp& font) { return static_cast<const GFFontImp&>(font).GetMemoryOfCMaps(); }),
      cmaps_(GRecentRoom::kCMaps, [](const GFParsedStreamImp& cmap) {
        // FindCMap links the parent after the CMap was added to the store, so the size given to
        // Add can't include it.
        const GFCMapImp* parent = static_cast<const GFCMapImp&>(cmap).GetUseCMap();
        return parent ? parent->GetMemoryUse() : 0;
      }) {}

bool GFParsedStreamManagerFiles::OpenFont(const GFFileManager::Face& face, GFFont& font) {
  // With the identity in the key, a file that was replaced under the same path is opened anew. The
  // index keeps the fonts of one collection apart.
  const Place place{face.path, GFileIdentity::OfPath(face.path), face.fontInCollection};
  if (const auto opened = fonts_.Find(place)) {
    font = GFFont(GFParsedStream(opened));
    return true;
  }
  auto data = std::make_shared<GBuffer>();
  try {
    GFileInStream file(face.path);
    GInStreamReadAll(file, *data);
  } catch (const GException&) {
    return false;
  }
  const GSharedObject<GFFontImp> imp = GFFontImp::Open(data, face.fontInCollection);
  if (!imp) return false;
  imp->SetPathName(face.path);
  font = GFFont(GFParsedStream(imp));
  constexpr std::int64_t kWithOutlines = 3;  // times the file, as soon as some texts have used it
  // A file of 1 MB is entered as 3 MB.
  fonts_.Add(place, imp, kWithOutlines * data->GetLength());
  return true;
}

bool GFParsedStreamManagerFiles::FindFont(const std::string& name, const GInternedName& kind, GFFont& font,
                                          bool withCIDKeyed) {
  for (const GFFileManager::Face* face : files_->FindFaces(name)) {
    // A null kind accepts every class of font. CID-keyed fonts are passed over unless the caller
    // asks for them.
    if ((!kind.IsNull() && face->kind != kind) || (face->isCIDKeyed && !withCIDKeyed)) continue;
    // A file that is gone or can't be parsed doesn't end the search: the next face with this name
    // gets its turn.
    if (OpenFont(*face, font)) return true;
  }
  return false;
}

bool GFParsedStreamManagerFiles::FindCMapAlone(const std::string& name, GFCMap& cmap) {
  if (const auto known = cmaps_.Find(name)) {
    cmap = GFCMap(GFParsedStream(known));
    return true;
  }
  GPathName path;
  if (!files_->FindCMap(name, path)) return false;
  try {
    GFileInStream file(path);
    const GFCMap found(file);
    // A file without any mapping counts as not found and isn't kept.
    if (found.IsEmpty()) return false;
    found.GetImp()->SetPathName(path);
    constexpr std::int64_t kWithText = 2;  // the table is about as large
    cmaps_.Add(name, found.GetImp(), kWithText * file.GetLength());
    cmap = found;
  } catch (const GException&) {
    return false;
  }
  return true;
}

bool GFParsedStreamManagerCombined::FindFont(const std::string& name, const GInternedName& kind, GFFont& font,
                                             bool withCIDKeyed) {
  if (first_->FindFont(name, kind, font, withCIDKeyed)) return true;
  // The first manager may know an alias for a font that only the second one has. So the second is
  // asked for the aliased name, and for the name as given only if that fails.
  const std::string aliased = first_->FindAliasedName(name);
  return (!aliased.empty() && second_->FindFont(aliased, kind, font, withCIDKeyed)) ||
         second_->FindFont(name, kind, font, withCIDKeyed);
}

std::string GFParsedStreamManagerCombined::FindAliasedName(const std::string& name) {
  const std::string aliased = first_->FindAliasedName(name);
  // An alias of the first manager hides one of the second.
  return aliased.empty() ? second_->FindAliasedName(name) : aliased;
}

bool GFParsedStreamManagerCombined::FindCMapAlone(const std::string& name, GFCMap& cmap) {
  return first_->FindCMapAlone(name, cmap) || second_->FindCMapAlone(name, cmap);
}

bool GFLoadCIDCMap(GFParsedStreamManager* manager, const std::string& name, GFCMapCID& cmap) {
  GFCMap found;
  // Without a manager nothing is found. The sort is checked before the conversion, and `cmap`
  // changes only on success.
  if (!manager || !manager->FindCMap(name, found) || !GFCMapCID::CanHold(found)) return false;
  cmap = GFCMapCID(found);
  return true;
}

bool GFLoadUnicodeCMap(GFParsedStreamManager* manager, const std::string& name, GFCMapUnicode& cmap) {
  GFCMap found;
  // As for CID CMaps, but here one that maps to CIDs doesn't pass unless it can hold Unicode.
  if (!manager || !manager->FindCMap(name, found) || !GFCMapUnicode::CanHold(found)) return false;
  cmap = GFCMapUnicode(found);
  return true;
}
