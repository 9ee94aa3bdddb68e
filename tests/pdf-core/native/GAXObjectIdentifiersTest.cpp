/*
 * Checks which XObjects still carry their GTS identifier keys after a document is edited and
 * saved. Each case loads the same small PDF, makes one change, saves twice, and after each save
 * compares the names that kept their keys with an expected list. The checks read the open
 * document, not the written files.
 */
#include <functional>

#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/pdf-core/TestDoc.h"

namespace {

// A page with a form, a form that holds a picture, and that picture, each with an identifier for presses.
constexpr const char* kFile = R"(%PDF-1.7
1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj
2 0 obj << /Type /Pages /Kids [3 0 R] /Count 1 >> endobj
3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [0 0 9 9]
  /Resources << /XObject << /Plain 4 0 R /Holder 5 0 R /Picture 6 0 R >> >> >> endobj
4 0 obj << /Subtype /Form /BBox [0 0 9 9] /GTS_XID (plain) /GTS_Scope /File /GTS_Env (e) /Length 1 >>
stream
n
endstream endobj
5 0 obj << /Subtype /Form /BBox [0 0 9 9] /Resources << /XObject << /P 6 0 R >> >>
  /GTS_XID (holder) /GTS_Scope /Global /GTS_Env (e) /Length 5 >>
stream
/P Do
endstream endobj
6 0 obj << /Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace 7 0 R
  /GTS_XID (picture) /GTS_Scope /Stream /GTS_Env (e) /Length 1 >>
stream
0
endstream endobj
7 0 obj [/Indexed /DeviceGray 0 <80>] endobj
trailer << /Root 1 0 R >>
)";

class XObjectIdentifiers : public DocTest {
 protected:
  static GADict GetXObjects(const GADoc& doc) { return GetPage(doc).GetDict("Resources"_name).GetDict("XObject"_name); }
  static std::string GetKept(const GADoc& doc) {
    std::string kept;
    for (const char* name : {"Plain", "Holder", "Picture"}) {
      const GADict dict = GetXObjects(doc).GetStream(GInternedName(name)).GetDict();
      // Adds three booleans, so 3 means the identifier is whole and 0 means it is gone. A count of
      // 1 or 2 yields "Plain? ", which matches no expected list, so a half-removed identifier
      // fails the test.
      const int count = dict.Contains("GTS_XID"_name) + dict.Contains("GTS_Scope"_name) + dict.Contains("GTS_Env"_name);
      if (count != 0) kept += name + std::string(count == 3 ? " " : "? ");
    }
    return kept;
  }
};

TEST_F(XObjectIdentifiers, GoWithTheLookThatPressesKeep) {
  const struct {
    const char* name;
    std::function<void(const GADoc&)> change;
    const char* kept;
  } cases[] = {
      {"the page", [](const GADoc& doc) { GetXObjects(doc).Put("Again"_name, GetXObjects(doc).Get("Plain"_name)); },
       "Plain Holder Picture "},
      {"a form",
       [](const GADoc& doc) {
         // The box goes from [0 0 9 9] to [1 0 9 9]; the other two XObjects don't use this form
         // and keep their keys.
         GetXObjects(doc).GetStream("Plain"_name).GetDict().GetArray("BBox"_name).SetAt(0, GANumber(doc, 1));
       },
       "Holder Picture "},
      {"a picture, by a new one in the form",
       [](const GADoc& doc) {
         const GAStream old = GetXObjects(doc).GetStream("Picture"_name);
         const GADict names = GetXObjects(doc).GetStream("Holder"_name).GetDict().GetDict("Resources"_name);
         // Only the form's /P entry is redirected. The page's /Picture still refers to object 6,
         // so the picture keeps its identifier while the form that draws it loses its own.
         names.GetDict("XObject"_name).Put("P"_name, GAStream(doc, old.GetDict(), GBuffer("1"), {}));
       },
       "Plain Picture "},
      {"what a picture's colors mean",
       [](const GADoc& doc) {
         const GAObject picture = doc.GetObject(6);  // nobody looks at the form
         // Index 3 is the lookup string of the Indexed array. That array is object 7, reached by
         // reference, so neither the picture's own entries nor its data change, yet both it and
         // Holder must lose their keys.
         GAStream::FromObject(picture).GetDict().GetArray("ColorSpace"_name).SetAt(3, GAString(doc, GBuffer("x")));
       },
       "Plain "},
  };
  for (const auto& item : cases) {
    // Each mode starts from a freshly written and loaded file, so no edit carries over between
    // runs.
    for (const std::uint32_t mode : {0u, +GADocSaveParams::kIncremental}) {
      SCOPED_TRACE(item.name + std::string(mode ? ", update" : ""));
      WriteTestFile(folder_ / "a.pdf", kFile);
      GADoc doc(folder_ / "a.pdf");
      item.change(doc);
      doc.Save(GADocSaveParams(mode, folder_ / "b.pdf"));
      EXPECT_EQ(GetKept(doc), item.kept);
      // What the last save wrote is old now.
      GetPage(doc).Put("Rotate"_name, GANumber(doc, 90));
      // The second save follows a page-only change, so it must neither strip more identifiers nor
      // bring back removed ones.
      doc.Save(GADocSaveParams(mode, folder_ / "c.pdf"));
      EXPECT_EQ(GetKept(doc), item.kept);
      doc.Close();
    }
  }
}

}  // namespace
