/*
 * Saves documents with the merge mode and checks which equal objects become one and which have to
 * stay apart. The fixture hangs objects under keys of the catalog; after SaveMerged the document
 * in memory refers to what was written, so comparing the object numbers under two keys tells
 * whether they were merged. Some tests also look at the file itself, with a text search, qpdf or
 * pdftoppm.
 */
#include "pdf-core/graph/GAVisitor.h"
#include "tests/pdf-core/TestDoc.h"

namespace {

class Merge : public DocTest {
 protected:
  // The value makes objects of one type equal or different at will: the same type and value give
  // equal dictionaries with numbers of their own.
  GADict Add(const char* type, double value = 1) {
    const GADict dict(doc_, kGAIndirect);
    dict.Put("Type"_name, GAName(doc_, GInternedName(type)));
    dict.Put("Value"_name, GANumber(doc_, value));
    return dict;
  }
  // The objects under the catalog's entries are one in the file.
  bool AreOne(const char* a, const char* b) {
    const GADict root = doc_.GetRoot();
    return root.Get(GInternedName(a)).GetObjectNumber() == root.Get(GInternedName(b)).GetObjectNumber();
  }
  void Put(const char* key, const GAObject& value) { doc_.GetRoot().Put(GInternedName(key), value); }
  // An indirect dictionary with one entry, used to put a reference at some depth.
  GADict Hold(const char* key, const GAObject& value) {
    const GADict holder(doc_, kGAIndirect);
    holder.Put(GInternedName(key), value);
    return holder;
  }
  void SaveMerged(std::uint32_t mode = 0) {
    doc_.Save(GADocSaveParams(mode | GADocSaveParams::kMerge, folder_ / "a.pdf"));
    ExpectSound(folder_ / "a.pdf");
  }

  GADoc doc_ = MakeDoc();
};

TEST_F(Merge, EqualObjectsBecomeOneUnlessTheirIdentityCounts) {
  Put("Font1", Add("Font")), Put("Font2", Add("Font"));
  Put("Other", Add("Font", 2));
  // The holders are equal only if what they lead to is equal, so merging has to work up from the
  // innermost dictionary.
  Put("Deep1", Hold("A", Hold("B", Add("Font")))), Put("Deep2", Hold("A", Hold("B", Add("Font"))));
  Put("Deep3", Hold("A", Hold("B", Add("Font", 2))));
  const GADict one(doc_, kGAIndirect), two(doc_, kGAIndirect);  // the order of entries is of no account
  for (const char* key : {"Aa", "Bb", "Cc", "Dd", "Ee"}) one.Put(GInternedName(key), GANumber(doc_, 7));
  for (const char* key : {"Ee", "Dd", "Cc", "Bb", "Aa"}) two.Put(GInternedName(key), GANumber(doc_, 7));
  Put("Order1", one), Put("Order2", two);
  // Equal layers are still two layers that can be switched apart. Whatever refers to them must
  // then differ as well, as the OfLayer entries show.
  Put("Layer1", Add("OCG")), Put("Layer2", Add("OCG"));
  Put("OfLayer1", Hold("OC", doc_.GetRoot().Get("Layer1"_name)));
  Put("OfLayer2", Hold("OC", doc_.GetRoot().Get("Layer2"_name)));
  Put("Note1", Add("Annot")), Put("Note2", Add("Annot"));
  // Both lists are empty and equal. They stay apart because of the key that leads to them, as
  // their own content doesn't tell what they are.
  const GAArray list1(doc_, kGAIndirect), list2(doc_, kGAIndirect);
  Put("List1", Hold("Annots", list1)), Put("List2", Hold("Annots", list2));
  // Each dictionary leads back to itself through a second one. The two rings look alike but are
  // expected to stay separate.
  for (const char* key : {"Cycle1", "Cycle2"}) {
    const GADict cycle(doc_, kGAIndirect);
    cycle.Put("Self"_name, Hold("Back", cycle));
    Put(key, cycle);
  }
  SaveMerged();
  EXPECT_TRUE(AreOne("Font1", "Font2"));
  EXPECT_TRUE(AreOne("Deep1", "Deep2"));
  EXPECT_TRUE(AreOne("Order1", "Order2"));
  EXPECT_FALSE(AreOne("Font1", "Other"));
  EXPECT_FALSE(AreOne("Deep1", "Deep3"));
  EXPECT_FALSE(AreOne("Layer1", "Layer2"));
  EXPECT_FALSE(AreOne("OfLayer1", "OfLayer2"));
  EXPECT_FALSE(AreOne("Note1", "Note2"));
  EXPECT_FALSE(AreOne("Cycle1", "Cycle2"));
  const GADict root = doc_.GetRoot();
  // The numbers of the lists are compared below their holders, since AreOne sees only the entries
  // of the catalog.
  EXPECT_NE(root.GetDict("List1"_name).Get("Annots"_name).GetObjectNumber(),
            root.GetDict("List2"_name).Get("Annots"_name).GetObjectNumber());
  doc_.Close();
}

TEST_F(Merge, FieldsKeepAnAppearanceOfTheirOwn) {
  // The appearance is reached once through a direct dictionary and once through an indirect one;
  // the second round replaces the fields of the first and saves again.
  for (const std::int32_t kind : {kGADirect, kGAIndirect}) {
    for (const char* key : {"Field1", "Field2"}) {
      const GADict appearances(doc_, kind);
      appearances.Put("N"_name, GAStream(doc_, GADict(doc_), GBuffer("/Tx BMC EMC"), {}));
      Put(key, Hold("AP", appearances));
    }
    SaveMerged();
    const auto getNumber = [&](const GInternedName& key) {
      return doc_.GetRoot().GetDict(key).GetDict("AP"_name).Get("N"_name).GetObjectNumber();
    };
    EXPECT_NE(getNumber("Field1"_name), getNumber("Field2"_name)) << kind;
  }
  doc_.Close();
}

TEST_F(Merge, StreamsAreComparedToTheirEnd) {
  std::string data(5000, 'x'), same = data, late = data;
  // The last of 5000 bytes differs, so neither the length nor the beginning is enough to tell the
  // streams apart.
  late.back() = 'y';
  for (const auto& [key, bytes] : {std::pair("A", data), std::pair("B", late), std::pair("C", same)}) {
    const GADict dict(doc_);
    // The length is an indirect object made anew for each stream. A and C must become one although
    // their dictionaries refer to different length objects.
    dict.Put("Length"_name, GANumber(doc_, 0, kGAIndirect));
    Put(key, GAStream(doc_, dict, GBuffer(bytes), {}));
  }
  SaveMerged();
  EXPECT_TRUE(AreOne("A", "C"));
  EXPECT_FALSE(AreOne("A", "B"));
  GBuffer read;
  // The stream that was not merged must still deliver its own bytes after the save.
  doc_.GetRoot().GetStream("B"_name).GetDecodedData(read);
  EXPECT_EQ(read.ToStdString(), late);
  doc_.Close();
}

TEST_F(Merge, AnImageOnManyPagesIsKeptOnce) {
  constexpr int kPages = 50;
  const GADict pages = doc_.GetRoot().GetDict("Pages"_name);
  std::string pixels;
  for (int i = 0; i < 32 * 32; ++i) pixels += static_cast<char>(i * i >> 3);
  for (int i = 0; i < kPages; ++i) {
    // Everything is made anew for each page, the image included, so there are 50 equal images
    // before the merge.
    const GADict dict(doc_), objects(doc_), resources(doc_), page(doc_, kGAIndirect), note(doc_, kGAIndirect);
    for (const auto& [key, name] : {std::pair("Subtype", "Image"), std::pair("ColorSpace", "DeviceGray")}) {
      dict.Put(GInternedName(key), GAName(doc_, GInternedName(name)));
    }
    for (const auto& [key, size] : {std::pair("Width", 32), std::pair("Height", 32), std::pair("BitsPerComponent", 8)})
      dict.Put(GInternedName(key), GANumber(doc_, size));
    objects.Put("I"_name, GAStream(doc_, dict, GBuffer(pixels), {}));
    resources.Put("XObject"_name, objects);
    page.Put("Type"_name, GAName(doc_, "Page"_name));
    page.Put("Parent"_name, pages);
    const GAArray box(doc_), place(doc_), notes(doc_);
    for (const int side : {0, 0, 100, 100}) {
      box.Append(GANumber(doc_, side));
      place.Append(GANumber(doc_, side));
    }
    page.Put("MediaBox"_name, box);
    page.Put("Resources"_name, resources);
    page.Put("Contents"_name, GAStream(doc_, GADict(doc_), GBuffer("90 0 0 90 5 5 cm /I Do"), {}));
    note.Put("Type"_name, GAName(doc_, "Annot"_name));
    note.Put("Subtype"_name, GAName(doc_, "Text"_name));
    note.Put("Rect"_name, place);
    notes.Append(note);
    page.Put("Annots"_name, notes);
    pages.GetArray("Kids"_name).Append(page);
  }
  // One more than the pages added here, for the page the document started with.
  pages.Put("Count"_name, GANumber(doc_, kPages + 1));
  // The plain copy has to be written first, as saving with merge changes what the document refers
  // to.
  doc_.Save(GADocSaveParams(0, folder_ / "plain.pdf"));
  SaveMerged();
  doc_.Close();
  const auto count = [&](const char* file, const std::string& what) {
    const std::string text = ReadTestFile(folder_ / file);
    int found = 0;
    for (std::size_t at = 0; (at = text.find(what, at)) != std::string::npos; ++at) ++found;
    return found;
  };
  EXPECT_EQ(count("plain.pdf", "/Image"), kPages);
  EXPECT_EQ(count("a.pdf", "/Image"), 1);
  // The blank behind the name keeps /Annots from being counted. The notes are equal too, but each
  // page needs its own.
  EXPECT_EQ(count("a.pdf", "/Annot "), kPages);
  EXPECT_EQ(Run("qpdf --show-npages " + (folder_ / "a.pdf").GetNative()), "51\n[0]");
  const auto draw = [&](const char* file) {
    // Draws the first five pages at a low resolution and reduces the pictures to a checksum, so
    // equal text means equal pictures.
    return Run("pdftoppm -r 20 -f 1 -l 5 " + (folder_ / file).GetNative() + " | md5sum");
  };
  EXPECT_EQ(draw("plain.pdf"), draw("a.pdf"));
}

TEST_F(Merge, AnUpdateRefersToWhatTheFileHas) {
  // This goes into the first file and has to stay there unchanged: the update is appended, and
  // New1 should lead to the object that is already present.
  Put("Old", Hold("A", Add("Font")));
  doc_.Save(GADocSaveParams(0, folder_ / "a.pdf"));
  const std::string before = ReadTestFile(folder_ / "a.pdf");
  Put("New1", Hold("A", Add("Font")));
  // Equal to each other but to nothing in the file, so they are merged within the update.
  Put("New2", Hold("A", Add("Font", 3))), Put("New3", Hold("A", Add("Font", 3)));
  SaveMerged(GADocSaveParams::kIncremental);
  EXPECT_TRUE(ReadTestFile(folder_ / "a.pdf").starts_with(before));
  EXPECT_TRUE(AreOne("Old", "New1"));
  EXPECT_TRUE(AreOne("New2", "New3"));
  EXPECT_FALSE(AreOne("Old", "New2"));
  EXPECT_EQ(doc_.GetRoot().GetDict("New2"_name).GetDict("A"_name).GetNumber("Value"_name).GetInteger(), 3);
  doc_.Close();
}

// Comparing each pair to its end would take minutes.
TEST_F(Merge, LongChains) {
  constexpr int kLength = 10000;
  for (const char* key : {"One", "Two"}) {
    GADict last = Add("Link");
    // Built from the end, so each new dictionary refers to the one before. The links of a chain
    // look alike except for that reference, and only the far end distinguishes them by their
    // distance from it.
    for (int i = 0; i < kLength; ++i) last = Hold("Next", last);
    Put(key, last);
  }
  SaveMerged();
  EXPECT_TRUE(AreOne("One", "Two"));
  doc_.Close();
}

}  // namespace
