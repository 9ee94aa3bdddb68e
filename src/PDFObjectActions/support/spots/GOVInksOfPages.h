#pragma once

#include <functional>
#include <map>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "pdf-core/objects/GAContainers.h"

class GADoc;
class GODeviceNSpace;

// The Separation spaces that the pages of a document have now. What joins an ink of the document takes over its
// definition: standards want one for each ink, and proofs would show two.
class GOVInksOfPages {
 public:
  explicit GOVInksOfPages(const GADoc& doc);

  // The first space of this name that is sound and passes the test, or null.
  GSharedObject<GOSeparationSpace> Find(
      const GBuffer& name,
      const std::function<bool(const GOSeparationSpace&)>& test = [](const auto&) { return true; }) const;
  // The same for inks of any name, in the order of these.
  GSharedObject<GOSeparationSpace> FindAny(const std::function<bool(const GOSeparationSpace&)>& test) const;
  // Whether another ink, also one that stands only in mixtures, has a name of other bytes and the same text.
  bool HasNamesake(const GBuffer& name) const;

 private:
  class Collector;

  std::map<GString, std::vector<GAArray>> spaces_;  // by the texts of their names
  std::unordered_map<GString, std::unordered_set<GBuffer>> names_;
};

// The document's own space for a process plate (GOProcessPlate), or a new one.
GOColorSpaceRef GOVFindOrMakeProcessInk(const GADoc& doc, std::int32_t plate);
// A new space of the given name that looks like this colorant of the mixture, or null where that does not tell its
// look.
GSharedObject<GOSeparationSpace> GOVMakeInkOfMixture(const GADoc& doc, const GODeviceNSpace& mixture,
                                                     const GBuffer& colorant, const GBuffer& name);
