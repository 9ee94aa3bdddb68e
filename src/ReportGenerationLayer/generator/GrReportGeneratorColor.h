#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "pdf-core/graph/GAHashing.h"

class GrReportItem;

// The second base of generators that describe colour spaces. It knows what there is to say about each, in the current
// language, and says it through hooks that a generator answers in its own form.
class GrReportGeneratorColor {
 public:
  virtual ~GrReportGeneratorColor() = default;

 protected:
  // Once, before the first item: notes on which pages each space is used.
  void CollectColorPageRanges(const std::vector<const GrReportItem*>& items);
  // For an item of colour information.
  void DescribeItemColors(const GrReportItem& item);

  // For each space of each instance: these three, its details, and its end.
  virtual void WriteColorSpaceName(const GString&) {}
  virtual void WriteColorSpaceLink(const GrReportItem&, std::int32_t /*instance*/) {}
  virtual void WriteColorSpacePages(const GString& /*"1-3,5"*/) {}
  virtual void WriteColorNote(const GString&) {}
  virtual void WriteLabelValue(const GString& /*label*/, const GString& /*value*/) {}
  virtual void WriteLabelValueWithSwatch(const GString& label, const GString& value, GOColorSpaceResource& /*spot*/) {
    WriteLabelValue(label, value);
  }
  virtual void EndColorSpace(const GrReportItem&) {}
  virtual void EndColorInstance(const GrReportItem&) {}

 private:
  struct PageRange {
    GOColorSpaceRef space;
    GString text;
  };
  void DescribeColorSpace(GOColorSpaceResource& space, const GrReportItem& item, std::int32_t instance);
  // Of a space with the same content, or null.
  GString* FindColorPageRange(const GOColorSpaceResource& space);

  static constexpr std::int32_t kHashDepth = 100;
  GACachingHashingStrategy hashing_{kHashDepth};
  std::multimap<std::uint32_t, PageRange> pageRanges_;
};
