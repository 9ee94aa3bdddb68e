/*
 * Passes one number, the limit, to a path length check, to the text and to both comparisons, and
 * offers no fix.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/paths/GOVCheckPathLength.h"

namespace {

// Reports paths with more nodes than a limit.
class GpetLineArtNodes final : public GpetItem<102> {
 public:
  GpetLineArtNodes()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1020,
                  .oldItem = 23005}) {}

 private:
  // No import method is overridden: the old section, the old item and 23006 are handed over as
  // data, unlike in the flatness item, which reads its old keys itself.
  GpetLong nodes_{this, 23003, "Nodes", 1000, 23006};

  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckPathLength>(nodes_); }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kHasMore, nodes_.ToText(), kNodes); }
  bool Matches(const GpetOther& other) const override { return nodes_.IsSameIn(other); }
  // The lower limit covers the higher one: 1000 is matched by 2000, since a path with 2500 nodes
  // exceeds both.
  bool IsMatchedBy(const GpetOther& other) const override { return nodes_ <= nodes_.Of(other); }

  static inline const GText kName{204708, "Path with many nodes"};
  static inline const GText kDescription{203682, "Very long paths are slow to print, and too much for some devices."};
  static inline const GText kHasMore{202520, "Path has more than"};
  static inline const GText kNodes{202522, "nodes"};
};

const GpetRegistration<GpetLineArtNodes> kRegisterLineArtNodes;

}  // namespace
