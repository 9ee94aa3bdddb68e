#include "pdf-core/objects/GADefaultDoc.h"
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
    const std::int32_t member = kind == kGAInline ? kGAInline : kGADirect;
    const GAArray array(doc, kind);
    array.SetAt(2, GANumber(doc, 7, member));
    EXPECT_EQ(array.GetCount(), 3);
    EXPECT_TRUE(array.GetAt(0).IsNull());
    EXPECT_EQ(array.GetNumberAt(2).GetInteger(), 7);
    array.InsertAt(1, GAName(doc, "A"_name, member));
    EXPECT_EQ(ToText(array), "[ null\n/A\nnull\n7\n]\n");
    EXPECT_TRUE(array.GetAt(-1).IsNull());
    EXPECT_TRUE(array.GetAt(99).IsNull());
    EXPECT_EQ(GetThrownCode([&] { array.GetDictAt(1); }), 1000000);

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
  const std::uint32_t number = GADict(doc, kGAIndirect).GetObjectNumber();
  const GADict root = doc.GetRoot();
  {
    const GADict kept(doc, kGAIndirect);
    root.Put("Kept"_name, kept);
  }
  for (int i = 0; i < 1000; ++i) GADict(doc, kGAIndirect).Put("Next"_name, GADict(doc, kGAIndirect));
  EXPECT_LT(GADict(doc, kGAIndirect).GetObjectNumber(), number + 400);
  EXPECT_TRUE(root.Get("Kept"_name).Is(kGADict));
  doc.Close();
}

TEST_F(Objects, HandlesOutliveTheirDocument) {
  GADoc doc = MakeDoc();
  const GADict page = GetPage(doc);
  const GAArray box = page.GetArray("MediaBox"_name);
  const GADict free(doc);
  doc.Close();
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
  EXPECT_EQ(greek.GetBytes().ToStdString(), std::string("\xFE\xFF\x03\xB1", 4));
  EXPECT_EQ(greek.GetText().ToUTF8(), "α");
  const GAString signs(doc, GString::FromUTF8("€ – • ™"));
  EXPECT_EQ(signs.GetBytes().ToStdString(), "\xA0 \x85 \x80 \x92");
  EXPECT_EQ(signs.GetText().ToUTF8(), "€ – • ™");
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
  GAUnescapeName(GBuffer("A##20B#2"), back);
  EXPECT_EQ(back.ToStdString(), "A# B#2");
  EXPECT_EQ(GAImageDataSize(3, 2, 1, 1), 2);
  EXPECT_EQ(GAImageDataSize(100000, 100000, 4, 8), 40000000000);
  const GADict dict(doc);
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
    EXPECT_TRUE(cache->GetValue() == cache->GetValue());
    EXPECT_EQ(cache->computed, 1);
    EXPECT_NE(GetThrownCode([&] { doc.Save(GADocSaveParams(0, GPathName("/proc/none.pdf"))); }), 0);
    EXPECT_TRUE(cache->IsEnabled());
    doc.Save(GADocSaveParams(0, folder_ / "a.pdf"));
    EXPECT_TRUE(cache->IsEnabled());
    EXPECT_TRUE(cache->GetValue() == doc.GetRoot());
  }
  doc.Close();
}

}  // namespace
