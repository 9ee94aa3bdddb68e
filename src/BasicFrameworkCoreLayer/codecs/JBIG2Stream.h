#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <span>

#include "BasicFrameworkCoreLayer/codecs/JBIG2Regions.h"

// Reads the segments of JBIG2 data that are embedded in a document, without a file header, and draws their page.
// Segments that are damaged are left out, or as far as they go.
class JBIG2Stream {
 public:
  // Segments that those of a page may use.
  void ReadGlobals(std::span<const std::uint8_t> data) { ReadSegments(data); }
  // Empty when the data describe no page.
  JBIG2Bitmap ReadPage(std::span<const std::uint8_t> data);
  // Whether anything was left out.
  bool HasDamage() const { return hasDamage_; }

 private:
  struct Header;
  struct RegionInfo;
  class Reader;
  // What later segments may refer to.
  struct Segment {
    int type = 0;
    JBIG2Symbols symbols;  // or patterns
    std::shared_ptr<const JBIG2HuffmanTable> table;
    std::shared_ptr<const JBIG2Bitmap> region;
    std::shared_ptr<const JBIG2Contexts> generic, refinement;  // as a symbol dictionary left them
  };

  void ReadSegments(std::span<const std::uint8_t> data);
  void ReadSegment(const Header& header, std::span<const std::uint8_t> data);
  void ReadPageInformation(Reader& data);
  void ReadEndOfStripe(Reader& data);
  void ReadSymbols(const Header& header, Reader& data);
  void ReadText(const Header& header, Reader& data);
  void ReadPatterns(const Header& header, Reader& data);
  void ReadHalftone(const Header& header, Reader& data);
  void ReadGeneric(const Header& header, Reader& data);
  void ReadRefinement(const Header& header, Reader& data);
  template <class Draw>
  void DrawRegion(const Header& header, const RegionInfo& info, Draw draw);
  void FillBlack(JBIG2Bitmap& bitmap);
  void GrowPage(std::int64_t height);
  JBIG2Symbols GetSymbols(const Header& header, int type);

  std::map<std::uint32_t, Segment> segments_;
  JBIG2Bitmap page_;
  bool hasPage_ = false;
  bool hasDamage_ = false;
  bool grows_ = false;  // the page's height is not known yet
  bool black_ = false;  // the page before anything is drawn
  std::optional<JBIG2Work> work_;
};
