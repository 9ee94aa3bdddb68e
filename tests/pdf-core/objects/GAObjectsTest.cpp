/*
 * Checks how PDF objects behave through their handles: containers, ownership, copies between
 * documents, text encodings, caches and the messages sent on saving and closing. Some tests share
 * the default document and leave it open, while those that save or close one make their own with
 * MakeDoc. Failures are compared by the code from GetThrownCode, where 0 means that nothing was
 * thrown. What was saved goes to the fixture's folder and is read back as bytes or by another
 * program.
 */
#include <cmath>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/objects/GADocMessages.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAInlineGenerator.h"
#include "pdf-core/objects/GAObjectCache.h"
#include "pdf-core/objects/GAObjectFactory.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/graph/GAProcessing.h"
#include "tests/pdf-core/TestDoc.h"

namespace {

class Objects : public DocTest {
 protected:
  // Writes the object as PDF text by sending a generator through it, so a test can compare a whole
  // container, line breaks included, with one string.
  static std::string ToText(const GAObject& object) {
    GBuffer text;
    GAInlineGenerator generator(text);
    GADeepProcessingStrategy strategy;
    object.Traverse(generator, strategy);
    return text.ToStdString();
  }
};

TEST_F(Objects, ContainersOfBothFamiliesBehaveAlike) {
  const GADoc doc = GAGetDefaultDoc();
  for (const std::int32_t kind : {kGADirect, kGAIndirect, kGAInline}) {
    SCOPED_TRACE(kind);
    // An inline container takes inline members, while direct and indirect ones take direct
    // members. Mixing them throws, as ADirectObjectHasOneParent shows.
    const std::int32_t member = kind == kGAInline ? kGAInline : kGADirect;
    const GAArray array(doc, kind);
    // Setting an index past the end fills the gap with nulls: index 2 in an empty array gives a
    // count of 3.
    array.SetAt(2, GANumber(doc, 7, member));
    EXPECT_EQ(array.GetCount(), 3);
    EXPECT_TRUE(array.GetAt(0).IsNull());
    EXPECT_EQ(array.GetNumberAt(2).GetInteger(), 7);
    array.InsertAt(1, GAName(doc, "A"_name, member));
    EXPECT_EQ(ToText(array), "[ null\n/A\nnull\n7\n]\n");
    // Reading outside the array gives null, but writing at a negative index throws, as does asking
    // for a dictionary where a name stands.
    EXPECT_TRUE(array.GetAt(-1).IsNull());
    EXPECT_TRUE(array.GetAt(99).IsNull());
    EXPECT_EQ(GetThrownCode([&] { array.GetDictAt(1); }), 1000000);

    EXPECT_EQ(GetThrownCode([&] { array.SetAt(-1, GANull()); }), 1000000);
    EXPECT_EQ(GetThrownCode([&] { array.InsertAt(-1, GANull()); }), 1000000);

    // The array is [null /A null 7]. The iterator gives 3, then 2, where index 1 is removed and
    // the current item slides down to 1. The next step must therefore give 0, neither skipping the
    // first item nor giving one twice, and the index ends at -1.
    GAArrayIterator backward(array, true);
    GAObject value;
    std::string order;
    while (backward.Next(value)) {
      order += std::to_string(backward.GetIndex());
      if (backward.GetIndex() == 2) array.RemoveAt(1);
    }
    EXPECT_EQ(order, "320");
    EXPECT_EQ(backward.GetIndex(), -1);

    const GADict dict(doc, kind);
    for (const char* key : {"Type", "Count", "Kids"})
      dict.Put(GInternedName(key), GAName(doc, GInternedName(key), member));
    // The keys are not written in the order in which they were put, so a change in how a
    // dictionary orders its entries shows up here.
    EXPECT_EQ(ToText(dict), "<< /Kids /Kids\n/Type /Type\n/Count /Count\n>>\n");
    EXPECT_TRUE(dict.Get("None"_name).IsNull());
    EXPECT_EQ(GetThrownCode([&] { dict.GetDict("None"_name); }), 1000000);
    dict.Remove("Type"_name);
    EXPECT_FALSE(dict.Contains("Type"_name));
    EXPECT_EQ(dict.GetCount(), 2);
  }
}

TEST_F(Objects, ADirectObjectHasOneParent) {
  const GADoc doc = GAGetDefaultDoc();
  const GADict owner(doc, kGAIndirect), other(doc, kGAIndirect);
  const GAArray array(doc);
  owner.Put("A"_name, array);
  owner.Put("A"_name, array);  // where it is already
  // The array still belongs to the first dictionary, so a second one refuses it. After Remove it
  // has no parent and may be put there.
  EXPECT_EQ(GetThrownCode([&] { other.Put("A"_name, array); }), GACode::kHasParent);
  EXPECT_EQ(GetThrownCode([&] { other.Put("A"_name, GAArray(doc, kGAInline)); }), 1000000);
  owner.Remove("A"_name);
  other.Put("A"_name, array);
  // Values that never change may stand anywhere.
  const GANumber number(doc, 5);
  owner.Put("N"_name, number);
  other.Put("N"_name, number);
  EXPECT_EQ(other.GetNumber("N"_name).GetInteger(), 5);
}

TEST_F(Objects, AForeignObjectIsCopied) {
  GADoc doc = MakeDoc();
  const GADict source(GAGetDefaultDoc(), kGAIndirect);
  // The source refers to itself, so copying has to remember what it has already copied. Otherwise
  // it would not end, or the copy would point back to the source.
  source.Put("Self"_name, source);
  source.Put("N"_name, GANumber(GAGetDefaultDoc(), 3));
  doc.GetRoot().Put("Copy"_name, source);
  const GADict copy = doc.GetRoot().GetDict("Copy"_name);
  EXPECT_TRUE(copy.GetDoc() == doc);
  EXPECT_EQ(copy.GetNumber("N"_name).GetInteger(), 3);
  EXPECT_TRUE(copy.Get("Self"_name) == copy);
  doc.Close();
}

TEST_F(Objects, UnusedNewObjectsGiveTheirNumbersBack) {
  GADoc doc = MakeDoc();
  // The handle is gone at the end of this statement, so the number is free again and serves as the
  // base for the limit below.
  const std::uint32_t number = GADict(doc, kGAIndirect).GetObjectNumber();
  const GADict root = doc.GetRoot();
  {
    // After this scope the root's entry is what keeps the object in use, and that must be enough
    // to save it from being given back.
    const GADict kept(doc, kGAIndirect);
    root.Put("Kept"_name, kept);
  }
  // Each round makes two objects that nothing holds afterwards, one of them reached through the
  // other. Without reuse 2000 numbers would be spent, far above the limit of 400, which leaves
  // room for giving them back in batches.
  for (int i = 0; i < 1000; ++i) GADict(doc, kGAIndirect).Put("Next"_name, GADict(doc, kGAIndirect));
  EXPECT_LT(GADict(doc, kGAIndirect).GetObjectNumber(), number + 400);
  EXPECT_TRUE(root.Get("Kept"_name).Is(kGADict));
  doc.Close();
}

TEST_F(Objects, HandlesOutliveTheirDocument) {
  GADoc doc = MakeDoc();
  const GADict page = GetPage(doc);
  const GAArray box = page.GetArray("MediaBox"_name);
  // A direct dictionary without a parent, whose handle is destroyed after its document was closed.
  const GADict free(doc);
  doc.Close();
  // Values already in memory stay readable after the close. Following a reference such as /Parent
  // or changing an array needs the document, so both throw kNoDocument.
  EXPECT_EQ(box.GetNumberAt(2).GetInteger(), 200);
  EXPECT_EQ(GetThrownCode([&] { page.Get("Parent"_name); }), GACode::kNoDocument);
  EXPECT_EQ(GetThrownCode([&] { box.Append(GANull()); }), GACode::kNoDocument);
}

TEST_F(Objects, TextsBecomePDFStrings) {
  const GADoc doc = GAGetDefaultDoc();
  EXPECT_EQ(GAString(doc, GString::FromUTF8("Größe")).GetBytes().ToStdString(),
            "Gr\xF6\xDF"
            "e");
  const GAString greek(doc, GString::FromUTF8("α"));
  // Alpha has no place in PDFDocEncoding, so the text becomes UTF-16 in big-endian order behind
  // the mark FE FF. The German word above fits and takes one byte for each letter.
  EXPECT_EQ(greek.GetBytes().ToStdString(), std::string("\xFE\xFF\x03\xB1", 4));
  EXPECT_EQ(greek.GetText().ToUTF8(), "α");
  const GAString signs(doc, GString::FromUTF8("€ – • ™"));
  EXPECT_EQ(signs.GetBytes().ToStdString(), "\xA0 \x85 \x80 \x92");
  EXPECT_EQ(signs.GetText().ToUTF8(), "€ – • ™");
  // Letters whose bytes are the marks of other encodings.
  for (const char* text : {"þÿAB", "ÿþAB", "ï»¿AB", "þ", "ÿÿ"}) {
    EXPECT_EQ(GAString(doc, GString::FromUTF8(text)).GetText().ToUTF8(), text);
  }
}

TEST_F(Objects, TextsOfWritersThatDoNotKnowTheEncodingAreRead) {
  // The encoding has to be told from the bytes. C3 AD is valid UTF-8 and gives "í", while 8C 9F 93
  // A2 is Shift-JIS for two characters. Bytes without a meaning in PDFDocEncoding, such as 0B or
  // AD, hint at another one. The last row is UTF-16 without a mark and needs its length, as its
  // first byte is zero.
  const struct {
    std::string_view bytes;
    const char* text;
  } kCases[] = {{"Gr\xFC\xDF"
                 "e\x0BWelt",
                 "Grüße\vWelt"},
                {"Caf\xE9\x0B"
                 "au lait",
                 "Café\vau lait"},
                {"Stra\xDF"
                 "en\xAD"
                 "bau",
                 "Straßen\u00ADbau"},
                {"\xA9 2026\x01\0", "© 2026\x01"},
                {"Pa\xC3\xADs", "País"},
                {"Stra\xC3\x9F\x01", "Straß\x01"},
                {"\x8C\x9F\x93\xA2", "検討"},
                {"\x82\xD3\x82\x9F\x0B", "ふぁ\v"},
                {"\xB1\xAD\xB2", "ｱｭｲ"},
                {{"\0A\0B", 4}, "AB"}};
  for (const auto& test : kCases) {
    EXPECT_EQ(GAString(GAGetDefaultDoc(), GBuffer(test.bytes)).GetText().ToUTF8(), test.text);
  }
}

TEST_F(Objects, Utilities) {
  const GADoc doc = GAGetDefaultDoc();
  struct {
    const char* name;
    const char* escaped;
  } const names[] = {{"A B", "A#20B"}, {"\xE9", "#e9"}, {"a/(b)", "a#2F#28b#29"}, {"#", "#23"}};
  for (const auto& [name, escaped] : names) {
    GBuffer out, back;
    GAEscapeName(GBuffer(name), out);
    EXPECT_EQ(out.ToStdString(), escaped);
    GAUnescapeName(out, back);
    EXPECT_EQ(back.ToStdString(), name);
  }
  GBuffer back;
  // The first # is followed by "#2", which is no pair of hex digits, so it stays. Then #20 becomes
  // a space, and the #2 at the end lacks a digit and stays too.
  GAUnescapeName(GBuffer("A##20B#2"), back);
  EXPECT_EQ(back.ToStdString(), "A# B#2");
  // Rows are filled up to whole bytes: 3 pixels of 1 bit take 1 byte, times 2 rows. The next size,
  // 40000000000, does not fit into 32 bits.
  EXPECT_EQ(GAImageDataSize(3, 2, 1, 1), 2);
  EXPECT_EQ(GAImageDataSize(100000, 100000, 4, 8), 40000000000);
  const GADict dict(doc);
  // The result tells whether the entry changed, so the same text put a second time gives false.
  EXPECT_TRUE(GADictSetText(dict, "T"_name, GString::FromUTF8("ö")));
  EXPECT_FALSE(GADictSetText(dict, "T"_name, GString::FromUTF8("ö")));
}

TEST_F(Objects, CachesRestWhileTheirDocumentIsSaved) {
  struct Counter final : GACachedObject {
    using GACachedObject::GACachedObject;
    GAObject ComputeValue() override {
      ++computed;
      return GetDocument().GetRoot();
    }
    int computed = 0;
  };
  GADoc doc = MakeDoc();
  {
    const GSharedObject<Counter> cache(new Counter(doc));
    // Both calls must give the same object from one computation, which the counter confirms.
    EXPECT_TRUE(cache->GetValue() == cache->GetValue());
    EXPECT_EQ(cache->computed, 1);
    // No file can be made at this path, so the save throws. The cache must be on again after a
    // failed save as well as after a good one.
    EXPECT_NE(GetThrownCode([&] { doc.Save(GADocSaveParams(0, GPathName("/proc/none.pdf"))); }), 0);
    EXPECT_TRUE(cache->IsEnabled());
    doc.Save(GADocSaveParams(0, folder_ / "a.pdf"));
    EXPECT_TRUE(cache->IsEnabled());
    EXPECT_TRUE(cache->GetValue() == doc.GetRoot());
  }
  doc.Close();
}

TEST_F(Objects, CachesFollowTheMessagesOfTheirDocument) {
  struct Cache final : GAObjectCache {
    using GAObjectCache::GAObjectCache;
    void OnEnabledChanged() override {
      log += IsEnabled() ? '+' : '-';
      // Destroys another cache of the same document in the middle of the message. The sender must
      // survive a listener that leaves meanwhile and must still reach the cache named last.
      dependent.reset();
    }
    std::string log;
    std::unique_ptr<Cache> dependent;
  };
  const GADoc doc = MakeDoc();
  const auto send = [&](GADocSignal key) { GSignal<GADoc>::For(key).Emit(doc); };
  Cache first(doc), foreign(GAGetDefaultDoc());
  first.dependent = std::make_unique<Cache>(doc);  // goes while the caches are told
  Cache last(doc);
  send(kGAWillClose);
  EXPECT_EQ(first.log, "");
  send(kGAStateGoes);
  // The second message finds the caches off already, so OnEnabledChanged is not called again and
  // the logs get a single "-".
  send(kGAStateGoes);
  // Made while the state is gone, this cache starts off without a log entry, which is why its log
  // begins with "+".
  Cache late(doc);
  EXPECT_FALSE(late.IsEnabled());
  GSignal<GADocDidSaveMessage>::For(kGADidSave).Emit({doc});
  doc.Close();
  // After the close this message no longer turns the caches on, so the logs end with "-". A new
  // cache for the closed document starts on nevertheless.
  GSignal<GADocDidSaveMessage>::For(kGADidSave).Emit({doc});
  EXPECT_EQ(first.log + " " + last.log + " " + late.log + " " + foreign.log, "-+- -+- +- ");
  EXPECT_TRUE(Cache(doc).IsEnabled());
}

TEST_F(Objects, ACacheThatIsOffKeepsNothing) {
  struct Maker final : GACachedObject {
    using GACachedObject::GACachedObject;
    GAObject ComputeValue() override { return GADict(GetDocument()); }
  };
  const GSharedObject<Maker> cache(new Maker(GAGetDefaultDoc()));
  // ComputeValue makes a new dictionary on each call, so equal results prove that a value was
  // kept. Switching off must also drop the value kept before, or the last check would find it
  // again.
  const GAObject before = cache->GetValue();
  cache->SetEnabled(false);
  EXPECT_FALSE(cache->GetValue() == cache->GetValue());
  cache->SetEnabled(true);
  EXPECT_TRUE(cache->GetValue() == cache->GetValue());
  EXPECT_FALSE(cache->GetValue() == before);
}

TEST_F(Objects, SavingAndClosingAreAnnouncedInOrder) {
  struct Listener final : GReceiver<GADoc>, GReceiver<GADocWillSaveMessage>, GReceiver<GADocDidSaveMessage> {
    void Receive(std::intptr_t key, const GADoc&) override { log += std::to_string(key) + " "; }
    void Receive(std::intptr_t key, const GADocDidSaveMessage& message) override { Receive(key, message.doc); }
    void Receive(std::intptr_t key, const GADocWillSaveMessage& message) override {
      // The listener changes the parameters before the file is written. The search for "ObjStm" at
      // the end proves that the save used the change.
      message.params->SetCompressionMode(3);
      Receive(key, message.doc);
    }
    std::string log;
  } listener;
  for (const GADocSignal key : {kGAStateGoes, kGAWillClose, kGADidClose}) listener.GReceiver<GADoc>::Subscribe(key);
  listener.GReceiver<GADocWillSaveMessage>::Subscribe(kGAWillSave);
  listener.GReceiver<GADocDidSaveMessage>::Subscribe(kGADidSave);
  GADoc doc = MakeDoc();
  // The document is now open twice, so the first Close announces nothing and the second one sends
  // 707, 705 and 708. The 705 in both sequences is kGAStateGoes, which comes between the "will"
  // and the "did" message.
  doc.Open();
  doc.Save(GADocSaveParams(0, folder_ / "a.pdf"));
  doc.Close();
  EXPECT_EQ(listener.log, "704 705 706 ");
  doc.Close();
  EXPECT_EQ(listener.log, "704 705 706 707 705 708 ");
  EXPECT_NE(ReadTestFile(folder_ / "a.pdf").find("ObjStm"), std::string::npos);
}

TEST_F(Objects, AHeldMemberKeepsItsObjectInMemory) {
  GADoc doc = MakeDoc();
  doc.Save(GADocSaveParams(0, folder_ / "a.pdf"));
  // The test keeps a handle to the box but none to its page. If low memory let the page be dropped
  // and loaded anew, the change below would go to an array that is not saved.
  const GAArray box = GetPage(doc).GetArray("MediaBox"_name);
  GEmitNotice(kLowMemorySignal);
  box.SetAt(2, GANumber(doc, 333));
  doc.Save(GADocSaveParams());
  doc.Close();
  EXPECT_NE(Run("pdfinfo " + (folder_ / "a.pdf").GetNative()).find("333 x 100"), std::string::npos);
}

TEST_F(Objects, HandlesOfEveryTypeAreKeys) {
  const GADoc doc = GAGetDefaultDoc();
  const std::unordered_set<GADoc> docs{doc, GAGetDefaultDoc()};
  EXPECT_EQ(docs.size(), 1u);
  const GADict dict(doc, kGAIndirect);
  GDict<GADict, int> dicts;
  dicts.Put(dict, 1);
  // Keys compare by identity: another dictionary, though just as empty, is not found.
  EXPECT_TRUE(dicts.Contains(dict) && !dicts.Contains(GADict(doc)));
  GDict<GAObjectKey, int> keys;
  keys.Put(GAObjectKey(dict), 1);
  // The object is fetched again by its number, and the key made from that handle must equal the
  // one stored.
  EXPECT_TRUE(keys.Contains(GAObjectKey(doc.GetObject(dict.GetObjectNumber()))));
  EXPECT_EQ(dict.GetKeyCount(), 1);
}

TEST_F(Objects, StringsAreWrittenSoThatTheyReadBack) {
  const GAString string(GAGetDefaultDoc(), GBuffer("a(\\\r\n\xFF"), kGAInline);
  // Parenthesis, backslash and line ends are escaped, since a bare line end in a PDF string would
  // be read back as a line feed. The byte FF goes out as it is. The hex form below needs no
  // escapes.
  EXPECT_EQ(ToText(string), "(a\\(\\\\\\r\\n\xFF)\n");
  string.SetHex(true);
  EXPECT_EQ(ToText(string), "<61285c0d0aff>");
}

TEST_F(Objects, BytesOfUnknownEncodingBecomeText) {
  const std::pair<std::string, std::string> cases[] = {
      {"", ""}, {"Gr\xFCn", "Grün"}, {"Gr\xC3\xBCn", "Grün"}, {"\xFE\xFF\x03\xB1", "α"}, {"\xFF\xFE\xB1\x03", "α"}};
  // One text serves for all rows, so each decoding has to replace what the one before it left.
  GString text;
  for (const auto& [bytes, expected] : cases) {
    GADecodeTextBytes(text, GBuffer(bytes));
    EXPECT_EQ(text.ToUTF8(), expected);
  }
}

TEST_F(Objects, EntriesAreWrittenOnlyWhenTheyChange) {
  const GADoc doc = MakeDoc();
  const GADict root = doc.GetRoot();
  // The catalog's /Type is a name, so a string with the same letters counts as a change. Likewise
  // a missing entry differs from an empty string and from false.
  EXPECT_TRUE(root.PutStringIfChanged("Type"_name, GBuffer("Catalog")));
  EXPECT_TRUE(root.PutStringIfChanged("New"_name, GBuffer()));
  EXPECT_TRUE(GADictSetBool(root, "Flag"_name, false));
  doc.SetModified(false);
  EXPECT_FALSE(root.PutStringIfChanged("Type"_name, GBuffer("Catalog")));
  EXPECT_FALSE(GADictSetBool(root, "Flag"_name, false));
  {
    // The entry really changes here, but when the scope ends the document must be as unmodified as
    // it was before.
    const GAKeepModifiedScope keep(doc);
    EXPECT_TRUE(root.PutStringIfChanged("Type"_name, GBuffer("Other")));
  }
  EXPECT_FALSE(doc.IsModified());

  const GADict target(doc);
  target.Put("Old"_name, GANumber(doc, 1));
  GAShallowCloneStrategy strategy;
  // The target must end up equal to the root, so its entry "Old" has to go. The strategy is
  // shallow: the first of the copied /Kids is still the page itself, not a copy.
  GACopyDictEntries(root, target, strategy);
  EXPECT_TRUE(target.IsEquivalent(root));
  EXPECT_TRUE(target.GetDict("Pages"_name).GetArray("Kids"_name).GetAt(0) == GetPage(doc));
  doc.Close();
}

TEST_F(Objects, RectanglesAreOrderedAndMayBeEndless) {
  const GAArray array(GAGetDefaultDoc());
  // Leaves the matrix's numbers in the array, so that writing the rectangle next also has to
  // shorten it to four.
  GAWriteMatrixToArray(GMatrix(), array);
  GRect rect;
  rect.x0 = 10, rect.y0 = INFINITY, rect.x1 = 0, rect.y1 = 5;
  GAWriteRectToArray(rect, array);
  EXPECT_EQ(ToText(array), "[ 10\n1000000000\n0\n5\n]\n");
  // Writing keeps the corners as they are and turns infinity into 1000000000. Reading sorts them,
  // giving 0 and 10 for x and 5 and infinity for y, and makes the large number endless again.
  GAReadRectFromArray(array, rect);
  EXPECT_EQ((std::vector{rect.x0, rect.y0, rect.x1, rect.y1}), (std::vector<double>{0, 5, 10, INFINITY}));
  // The true size is near 2 to the power of 68 bytes, so the result stops at the largest 64-bit
  // number instead of wrapping round.
  EXPECT_EQ(GAImageDataSize(INT32_MAX, INT32_MAX, 32, 16), INT64_MAX);
}

TEST_F(Objects, PermissionWordsByRevision) {
  // The arguments in their order, one bit each.
  const auto word = [](int revision, int bits) {
    return GADocImp::ComputePermissions(revision, bits & 1, bits & 2, bits & 4, bits & 8, bits & 16, bits & 32,
                                        bits & 64, bits & 128, bits & 256);
  };
  // One argument is set at a time. The first gives 3 at revision 2 but 1 at revision 4, where the
  // bit 2 has an argument of its own, the eighth. The third gives 192 and then 128, as 64 moves to
  // the sixth.
  const std::uint32_t old[] = {3, 36, 192, 24, 0, 0, 0, 0, 256}, later[] = {1, 36, 128, 24, 16, 64, 32, 2, 256};
  for (int i = 0; i < 9; ++i) {
    EXPECT_EQ(word(2, 1 << i), old[i]) << i;
    EXPECT_EQ(word(4, 1 << i), later[i]) << i;
  }
  // Revision 0 gives all bits, less 36 when the second argument is not set. At revision 1 nothing
  // but the ninth argument's 256 is left, even with all nine set.
  EXPECT_EQ(word(0, 2), ~0u);
  EXPECT_EQ(word(0, 0), ~36u);
  EXPECT_EQ(word(1, 511), 256u);
}

}  // namespace
