/*
 * Checks the signature of a page, a list of codes and values computed from its content: the items
 * themselves, their stored bytes, their comparison and the way from an item back to an object.
 * Signatures come from real content through Of or from short text through FromText, and AsVersion
 * sends them through the stored form. In an item 34:n, n is the index of an earlier item whose
 * group is repeated.
 */
#include "PDFObjectLayer/page/GOPageSignature.h"

#include <random>
#include <sstream>

#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"
#include "PDFObjectLayer/core/GOException.h"
#include "tests/BrokenFile.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

class GOPageSignatureTest : public ContentTest {
 protected:
  // "13:0 15": codes, some with a value.
  static GOPageSignature FromText(const std::string& text) {
    GOPageSignature signature;
    std::istringstream in(text);
    for (int code; in >> code;) {
      std::int32_t value = GOPageSignature::kNone;
      // A code without a colon keeps kNone, which is not the same as the value 0.
      if (in.peek() == ':') in.ignore() >> value;
      signature.Append({static_cast<GOSignatureCode>(code), value});
    }
    return signature;
  }
  // The version is set in the stored form and takes effect by reading it back, so the result knows
  // only what is stored and no objects.
  static GOPageSignature AsVersion(const GOPageSignature& signature, std::uint32_t version) {
    GOStoredPageSignature stored;
    signature.WriteStored(stored);
    stored.version = version;
    return GOPageSignature(stored);
  }
  GOPageSignature Of(const std::string& content) {
    GOPageSignature signature;
    Load(content,
         "/XObject << /X 10 0 R >> /Font << /F << /Subtype /Type1 /BaseFont /X /FirstChar 65 /Widths [500] >> >>",
         FormObject(10, "BX /A BMC 0 0 1 1 re f"))
        .ComputeSignature(signature);
    return signature;
  }
};

TEST_F(GOPageSignatureTest, Items) {
  const std::string fill = " 0 0 1 1 re f ", clip = " 0 0 9 9 re W n ";
  // Two rectangles in one path give 19 19 17:2, in two paths 19 17:1 19 17:1. In the fifth row the
  // first clip, 20 6:1, starts at item 2, behind 13:0 and 15. The clip inside q then gives 0:2
  // 34:2 20 6:1 1, a group of two that points back to item 2 and adds the new clip. After Q, 34:2
  // alone brings back the first one.
  const std::pair<std::string, std::string> cases[] = {
      {"", ""},
      {fill + "] " + fill, "19 17:1"},
      {"0 0 1 1 re" + fill + "BT /F 1 Tf (AA) Tj ET (x) PS", "19 19 17:2 21:2 35"},
      {"q" + clip + fill + fill + "Q" + fill, "20 6:1 19 17:1 19 17:1 33 19 17:1"},
      {clip + fill + "q" + clip + fill + "Q" + fill, "20 6:1 19 17:1 0:2 34:2 20 6:1 1 19 17:1 34:2 19 17:1"},
      {clip + fill + clip + fill + clip + fill, "20 6:1 19 17:1 0:2 34:2 20 6:1 1 19 17:1 0:3 20 6:1 1 19 17:1"},
      {"BT /F 1 Tf 7 Tr (A) Tj 1 Tc (A) Tj ET" + fill, "2:2 7:1 7:1 3 19 17:1"},
      {"/A BMC /B MP /C BMC EMC EMC /X Do", "25 27 25 27 28 26 24 28 26 9 11 25 27 29 19 17:1 30 28 26 12 10"},
  };
  for (const auto& [content, items] : cases) {
    const GOPageSignature signature = Of(content);
    std::string found;
    for (std::int32_t i = 0; i < signature.GetCount(); ++i)
      found += std::to_string(static_cast<int>(signature.GetItem(i).code)) + " ";
    EXPECT_TRUE(signature.HasSameItems(FromText("13:0 15 " + items + " 16 14"))) << content << '\n' << found;
  }
}

TEST_F(GOPageSignatureTest, ObjectsAreFoundAgainInAnotherCopyOfTheFile) {
  const GOPageSignature before = Of("0 0 9 9 re W n 0 0 1 1 re f /X Do 2 2 1 1 re f");
  const std::int32_t position = before.IndexOfObject(&ObjectAt(2));
  const GOPageSignature stored = AsVersion(before, 1);
  const GPathName packed = folder_ / "packed.pdf";
  Run("qpdf --object-streams=generate " + Save(*document_).GetNative() + " " + packed.GetNative());

  GODocument document(packed);
  const GSharedObject<GOPage> page = document.GetPage(0);
  GOPageSignature now;
  page->ComputeSignature(now);
  GTable<GOObject*> objects;
  // The position comes from the first document, the objects from the second: comparing the two
  // signatures leads from one to the other, although the file was rebuilt in between.
  ASSERT_TRUE(GOPageSignature::MapObjects(stored, {position}, now, objects));
  EXPECT_EQ(objects, GTable<GOObject*>{&page->GetContent()->GetObjectAt(2)});
  page->GetContent()->DeleteObjectAtIndex(0);
  page->ComputeSignature(now);
  EXPECT_FALSE(GOPageSignature::Compare(stored, now));
}

// A report would leave out the places of what was found behind it.
TEST_F(GOPageSignatureTest, WhatIsOutOfReachForAMomentIsNotLeftOut) {
  std::string noise;  // so much that it isn't read with the page
  // The default seed gives the same text on each run. The characters go from '0' to 'o' with no
  // line break among them, so all of it stays in the comment that % opens.
  std::mt19937 random;
  while (noise.size() < 1 << 20) noise += static_cast<char>('0' + random() % 64);
  Load("0 0 1 1 re f /X Do 2 2 1 1 re f", "/XObject << /X 10 0 R >>", FormObject(10, "0 0 1 1 re f %" + noise));
  const GPathName path = Save(*document_);
  GODocument document(path);
  const GSharedObject<GOPage> page = document.GetPage(0);
  GOPageSignature signature;
  {
    const BrokenFile broken(path);
    ASSERT_TRUE(broken.WasOpen());
    EXPECT_THROW(page->ComputeSignature(signature), PUNIXSystemException);
  }
  page->ReleaseContent();
  page->ComputeSignature(signature);
  // The form's fill stands between 9 11 and 12 10, and nothing is left in the signature from the
  // attempt that failed.
  EXPECT_TRUE(signature.HasSameItems(FromText("13:0 15 19 17:1 9 11 19 17:1 12 10 19 17:1 16 14")));
}

TEST_F(GOPageSignatureTest, StoredForm) {
  GOStoredPageSignature stored;
  FromText("13:4 15 2:7").WriteStored(stored);
  // A code takes one byte and a value four, lowest byte first: 5 + 1 + 5 = 11. The length is given
  // because the text contains zero bytes.
  EXPECT_EQ(stored.bytes.View().substr(0, 11), std::string_view("\x0D\4\0\0\0\x0F\2\7\0\0\0", 11));
  GOPageSignature read(stored);
  read.SetPageIndex(5);
  EXPECT_TRUE(read.HasSameItems(FromText("13:5 15 2:7")));
  stored.bytes.GetWritable()[14] ^= 1;
  EXPECT_THROW(read.ReadStored(stored), GOSimpleException);
  EXPECT_THROW(read.ReadStored({GBuffer("ab")}), GOSimpleException);
  // Item 1 would point at itself; a reference has to lead to an earlier item.
  EXPECT_THROW(AsVersion(FromText("13:0 34:1"), 1), GOSimpleException);
  EXPECT_EQ(GOPageSignature(GOStoredPageSignature()).GetCount(), 0);
}

TEST_F(GOPageSignatureTest, Comparison) {
  struct Case {
    const char *a, *b;
    const char* pairs;  // null: they differ
    std::uint32_t versionA = 1, versionB = 1;
  };
  // The group 0:1 20 6:1 1 equals a bare 20 6:1, so items 1, 2 and 4 pair with 0, 1 and 2. A clip
  // that is set again unchanged pairs twice, 0=0 and 0=3. Closing 25 27 and opening it again at
  // once counts as not closing it, so item 7 pairs with 3. In version 0 a single 4:0 matches both
  // 25 and 27.
  const Case cases[] = {
      {"", "22", nullptr},
      {"22 14", "8 22 14", nullptr},
      {"22 22 14", "22 14", nullptr},
      {"33 22 14", "22 14", "1=0 2=1 "},
      {"1 22 14", "22 14", nullptr},
      {"0:1 20 6:1 1 22", "20 6:1 22", "1=0 2=1 4=2 "},
      {"20 6:1 22", "20 20 6:2 22", nullptr},
      {"20 6:1 22 23", "20 6:1 22 20 6:1 23", "0=0 0=3 1=1 1=4 2=2 3=5 "},
      {"7:1 22 33 8 34:0 23", "7:1 22 33 8 7:1 23", "0=0 0=4 1=1 3=3 5=5 "},
      {"25 27 22 28 26 25 27 23", "25 27 22 23", "0=0 1=1 2=2 7=3 "},
      {"22 23 7:1 8", "22 7:1 8", nullptr},
      {"4:0 22 5 14", "25 27 22 28 26 14", "0=0 0=1 1=2 2=4 3=5 ", 0, 1},
      {"4:0 5 22", "25 27 28 26 22", "0=0 2=4 ", 0, 0},
      {"4:0 5 22", "4:0 5 22 14", nullptr},
      // A group that holds itself, twice.
      {"0:2 34:0 34:0 1 22", "7:1 22", nullptr},
  };
  for (const Case& c : cases) {
    GOPageSignature::Correspondence pairs;
    const bool same =
        GOPageSignature::Compare(AsVersion(FromText(c.a), c.versionA), AsVersion(FromText(c.b), c.versionB), pairs);
    std::string text;
    for (const auto& [inA, inB] : pairs) text += std::to_string(inA) + "=" + std::to_string(inB) + " ";
    EXPECT_EQ(same, c.pairs != nullptr) << c.a << " / " << c.b;
    EXPECT_EQ(text, c.pairs ? c.pairs : "") << c.a << " / " << c.b;
  }
}

}  // namespace
