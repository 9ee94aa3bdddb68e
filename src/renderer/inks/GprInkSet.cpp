/*
 * Gathers the spot inks of a page into a table sorted by name, and translates colorant names into
 * ink indices. The constructor fills the table from the reported spaces; afterwards GetInkIndex
 * finds a name by binary search, and GetInksUsed does so for the colorants of a whole space. An
 * insertion moves the inks behind it, so an index holds only once construction is over.
 */
#include "renderer/inks/GprInkSet.h"

#include <algorithm>

#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"
#include "renderer/GprException.h"

GprInkSet::GprInkSet(const GOColorInfoReport& report) {
  constexpr std::int32_t kMostInks = 4096;
  for (const GOColorSpaceRef& space : report.GetColorSpaces()) {
    const GTable<GBuffer> names = GOColorantNames::GetAll(*space);
    std::int32_t component = 0;
    for (const GBuffer& name : names) {
      const std::int32_t index = GetInkIndex(name);
      if (index == kUnknown) {
        if (inks_.GetCount() == kMostInks) throw GprSimpleException(GprCode::kTooComplex);
        // With Gold at index 4, inserting Blue makes Gold 5. Were the order by name broken,
        // FindPlace could miss an ink and enter it twice.
        inks_.InsertAt(static_cast<std::int32_t>(FindPlace(name) - inks_.begin()), {name, space, component});
      } else if (index >= kFirstSpot && names.GetCount() == 1 &&
                 inks_[index - kFirstSpot].colorSpace->GetComponentCount() > 1) {
        // Its own space knows an ink best: mixtures often have only an approximation in CMYK.
        inks_[index - kFirstSpot] = {name, space, 0};
      }
      // Process colorants and "None" count as well, since this is a place in the space, not among
      // its spot inks.
      ++component;
    }
  }
}

const GprInk* GprInkSet::FindPlace(const GBuffer& name) const {
  return std::partition_point(inks_.begin(), inks_.end(),
                              [&](const GprInk& ink) { return ink.name.View() < name.View(); });
}

std::int32_t GprInkSet::GetInkIndex(const GBuffer& name) const {
  const GOColorantKinds kind = GOColorantKind(name);
  if (kind == kGOProcessColorant) return GOColorantNames::GetProcessIndex(name);
  if (kind != kGOSpotColorant) return kind == kGOAllColorant ? kAll : kNone;
  const GprInk* const ink = FindPlace(name);
  return ink != inks_.end() && ink->name == name ? kFirstSpot + static_cast<std::int32_t>(ink - inks_.begin())
                                                 : kUnknown;
}

GprInkSet::Colorants GprInkSet::GetInksUsed(const GOColorSpaceResource& space) const {
  Colorants colorants;
  const GTable<GBuffer> names = GOColorantNames::GetAll(space);
  for (const GBuffer& name : names) {
    const std::int32_t index = colorants.inkIndices.emplace_back(GetInkIndex(name));
    // "All" among other colorants sets no flag; its index stays kAll and, being negative, reaches
    // no channel.
    colorants.isAll |= index == kAll && names.GetCount() == 1;
    colorants.hasProcess |= index >= 0 && index < kFirstSpot;
    colorants.hasSpot |= index >= kFirstSpot;
    colorants.hasUnknown |= index == kUnknown;
  }
  return colorants;
}
