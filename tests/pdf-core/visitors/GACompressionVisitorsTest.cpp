/*
 * Checks visitors that look at stream filters and at how objects are packed into object streams.
 * The filter tests build a dictionary with one stream from a string of digits and compare the
 * visitor's verdict with a table. The object stream tests walk a whole document, unpack or repack
 * its objects and look at the result, once also in the bytes of the saved file.
 */
#include "pdf-core/visitors/GACompressionVisitors.h"

#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/graph/GAProcessing.h"
#include "tests/pdf-core/TestDoc.h"

namespace {

class CompressionVisitors : public DocTest {
 protected:
  // A dictionary with one stream under the key; filters as their numbers in decoding order.
  static GADict MakeHolder(const GADoc& doc, const char* key, const std::string& filters, const char* data = "abc") {
    const GADict holder(doc), dict(doc);
    const GAStream stream(doc, dict, GBuffer(data), {});
    const GAArray names(doc);
    // Each digit is a filter type, so "78" gives type 7 followed by type 8.
    for (const char type : filters) names.Append(GAName(doc, GAFilterNameOfType(type - '0')));
    // Without filters the key is left out, so the stream counts as uncompressed.
    if (!filters.empty()) stream.GetDict().Put("Filter"_name, names);
    holder.Put(GInternedName(key), stream);
    return holder;
  }
};

TEST_F(CompressionVisitors, FiltersThatAStandardRefuses) {
  enum { kByKind = -2 };  // levels from -1 on
  // Rows with a level use the constructor taking a number, the kByKind rows the one taking two
  // flags. Type 7 is found at level 0 but not at 6, and type 5 at each level tried, even -1.
  // Without a level, an uncompressed stream is found unless the first flag allows it or its key is
  // Metadata. The second flag clears "45" but not "05".
  struct {
    int level;
    bool uncompressedAllowed, allFilters;
    const char *key, *filters;
    bool isFound;
  } const cases[] = {
      {0, false, false, "S", "8", true},       {0, false, false, "S", "7", true},
      {6, false, false, "S", "8", true},       {6, false, false, "S", "7", false},
      {4, false, false, "S", "78", false},     {0, false, false, "S", "0123", false},
      {0, false, false, "S", "5", true},       {4, false, false, "S", "5", true},
      {6, false, false, "S", "5", true},       {-1, false, false, "S", "5", true},
      {0, false, false, "S", "", false},       {kByKind, false, true, "S", "45", false},
      {kByKind, false, true, "S", "05", true}, {kByKind, false, false, "S", "45", true},
      {kByKind, false, false, "S", "", true},  {kByKind, false, false, "Metadata", "", false},
      {kByKind, true, false, "S", "", false},
  };
  const GADoc doc = MakeDoc();
  for (const auto& item : cases) {
    SCOPED_TRACE(std::to_string(item.level) + " " + item.key + " " + item.filters);
    GAVCheckModernCompression visitor = item.level == kByKind
                                            ? GAVCheckModernCompression(item.uncompressedAllowed, item.allFilters)
                                            : GAVCheckModernCompression(item.level);
    GAVTraverseDeep(visitor, MakeHolder(doc, item.key, item.filters));
    EXPECT_EQ(visitor.IsFound(), item.isFound);
  }
}

TEST_F(CompressionVisitors, FiltersInUseAndBytesAboveSevenBits) {
  // The first filter decides about seven bits, since its input is the stored data: "14" passes and
  // "41" does not. Bytes of an unfiltered stream are looked at only when checkUnfiltered is set;
  // then 0x80 fails and 0x7F still passes.
  struct {
    const char *filters, *data;
    bool checkUnfiltered, isSevenBit;
  } const cases[] = {{"14", "a", true, true},     {"41", "a", true, false},   {"", "ab\x80", true, false},
                     {"", "ab\x80", false, true}, {"", "ab\x7F", true, true}, {"0", "a", false, true}};
  const GADoc doc = MakeDoc();
  for (const auto& item : cases) {
    SCOPED_TRACE(item.filters);
    GAVGetFilterFormatCompr visitor(item.checkUnfiltered);
    GAVTraverseDeep(visitor, MakeHolder(doc, "S", item.filters, item.data));
    GTable<std::int32_t> types;
    visitor.GetUsedFilterTypes(types);
    std::string used, expected = item.filters;
    for (const std::int32_t type : types) used += std::to_string(type);
    // Types are reported in rising order, whatever their order in the stream, so "41" is expected
    // as "14".
    std::sort(expected.begin(), expected.end());
    EXPECT_EQ(used, expected);
    EXPECT_EQ(visitor.HasAnyFilter(), !expected.empty());
    EXPECT_EQ(visitor.IsSevenBit(), item.isSevenBit);
  }
}

TEST_F(CompressionVisitors, ObjectsLeaveTheirObjectStreams) {
  GADoc doc = MakeDoc();
  GADocSaveParams packed(0, folder_ / "a.pdf");
  packed.SetCompressionMode(3);
  doc.Save(packed);
  const auto isPacked = [&] {
    GAVCheckObjectCompression check;
    GAVTraverseDeep(check, doc);
    EXPECT_EQ(check.HasObjectStreams(), check.HasCompressedStructure());
    return check.HasObjectStreams();
  };
  EXPECT_TRUE(isPacked());
  // The first pass unpacks the objects; the second must find nothing left to do and report no
  // change.
  for (const bool hasPacked : {true, false}) {
    GAVRemObjComp remover;
    GAVTraverseDeep(remover, doc);
    EXPECT_EQ(remover.HasChanged(), hasPacked);
  }
  // The default parameters name no file, and the document goes back to a.pdf, which is read below.
  doc.Save(GADocSaveParams());
  EXPECT_FALSE(isPacked());
  doc.Close();
  // ObjStm is the type name of an object stream, so its absence from the raw bytes shows that none
  // was written.
  EXPECT_EQ(ReadTestFile(folder_ / "a.pdf").find("ObjStm"), std::string::npos);
}

TEST_F(CompressionVisitors, StructureAndLengthsComeOutForOldReaders) {
  // Mode 0 sets all five objects as wanted and mode 3 leaves them alone. Mode 1 sets the catalog,
  // page and number tree, leaves the font and takes the length out even when packing is wanted:
  // from all unpacked it gives 11100, from all packed with unpacking wanted 00010. Mode 2 sets
  // only the font and the length.
  struct {
    int mode;
    bool before, wanted;
    const char* packed;  // the catalog, a page, a number tree, a font, a stream's length
  } const cases[] = {{0, false, true, "11111"}, {0, true, false, "00000"}, {1, true, false, "00010"},
                     {1, false, true, "11100"}, {2, false, true, "00011"}, {2, true, false, "11100"},
                     {3, true, false, "11111"}};
  for (const auto& item : cases) {
    const GADoc doc = MakeDoc();
    const GADict page = GetPage(doc), tree(doc, kGAIndirect);
    // The length must be an indirect object, because a direct number could not be placed in an
    // object stream by itself.
    const GANumber length(doc, 35, kGAIndirect);
    tree.Put("Nums"_name, GAArray(doc));
    // Hanging the tree on the catalog lets the traversal reach it.
    doc.GetRoot().Put("PageLabels"_name, tree);
    page.GetStream("Contents"_name).GetDict().Put("Length"_name, length);
    const GAObject objects[] = {doc.GetRoot(), page, tree,
                                page.GetDict("Resources"_name).GetDict("Font"_name).Get("F1"_name), length};
    for (const GAObject& object : objects) object.SetCompressed(item.before);
    GAVFixObjectCompressionForOldAcrobats visitor(item.mode, item.wanted);
    GAVTraverseDeep(visitor, doc);
    std::string packed;
    for (const GAObject& object : objects) packed += object.IsInObjectStream() ? '1' : '0';
    EXPECT_EQ(packed, item.packed) << item.mode << " " << item.wanted;
    doc.Close();
  }
}

}  // namespace
