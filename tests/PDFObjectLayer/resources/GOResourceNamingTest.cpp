/*
 * Checks which names resources get while content is generated and which entries survive at its
 * end. Begin loads a page and starts the generation; asking for the name of a resource marks it as
 * used, and EndContentGeneration drops from the page's dictionary what was not used. The tests
 * then compare the sorted keys of the page's own dictionary with those of the one it shared, which
 * has to stay whole. Forms without resources of their own complicate this, since the names in
 * their content count as uses of the page's entries.
 */
#include <set>

#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"
#include "PDFObjectLayer/elements/GOXObjectResource.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

class GOResourceNamingTest : public ContentTest {
 protected:
  // Object 8 is added by Begin. #20 is the escape for a space, so the third name is "C " and
  // KeysOf shows it as "/C ".
  static constexpr const char* kFonts = "/Font << /A 8 0 R /B << /Subtype /Type1 >> /C#20 << /Subtype /Type1 >> >> ";

  // The resources are either entries or a reference such as 9 0 R, which makes the dictionary one
  // that others may share. The page itself has no content, so whatever is used is what the test
  // asks for.
  GOResourceManager& Begin(const std::string& resources, const std::string& objects = "") {
    GOResourceManager& manager =
        *Load("", resources, objects + " 8 0 obj << /Subtype /Type1 >> endobj").GetResourceManager();
    manager.BeginContentGeneration();
    return manager;
  }
  static std::string KeysOf(const GAObject& dict) {
    // Sorting makes the result independent of the order in the dictionary. A missing dictionary
    // gives "none", an empty one an empty text.
    std::set<std::string> keys;
    GInternedName key;
    if (dict.IsNull()) return "none";
    for (GADictIterator i(GADict::FromObject(dict)); i.NextKey(key);) keys.emplace(key.View());
    std::string text;
    for (const std::string& each : keys) text += "/" + each;
    return text;
  }
};

TEST_F(GOResourceNamingTest, NewNamesAvoidThoseThatAreTaken) {
  GOResourceManager& resources = Begin("/ColorSpace << /CS1 /DeviceRGB /CS2 /DeviceRGB /CS3 /DeviceRGB >>");
  std::string names;
  for (int i = 0; i < 5; ++i) {
    const GOColorSpaceRef space = GOObjectFactory::GetInstance()->CreateLabSpace(Doc());
    const GInternedName name = resources.GetResourceName(*space);
    // A second request must find the entry just made instead of adding another.
    EXPECT_EQ(resources.GetResourceName(*space), name);
    names += name.View();
  }
  // The numbers need not follow each other, but CS1 to CS3 are taken and no new name may come
  // twice. The exact sequence is pinned, so another way of numbering shows up here.
  EXPECT_EQ(names, "CS4CS6CS8CS10CS5");
}

TEST_F(GOResourceNamingTest, EqualStatesShareAName) {
  GOResourceManager& resources = Begin("");
  std::string names;
  for (const double alpha : {0.5, 0.25, 0.5}) {
    const auto state = resources.CreateExtGState();
    state->SetFillAlpha(alpha);
    names += resources.GetResourceName(*state).View();
  }
  // The third state has the same alpha as the first and takes over its name; GS3 is not made.
  EXPECT_EQ(names, "GS1GS2GS1");
}

TEST_F(GOResourceNamingTest, StatesWithMasksAreEqualWhenTheMasksAre) {
  std::string objects;
  // Forms 20 and 22 are separate objects with the same content; form 21 paints a smaller square.
  for (int i = 0; i < 3; ++i) objects += FormObject(20 + i, i == 1 ? "0 0 1 1 re f" : "0 0 2 2 re f");
  GOResourceManager& resources = Begin(
      "/ExtGState << /A << /SMask << /S /Alpha /G 20 0 R >> >> /B << /SMask << /S /Alpha /G 21 0 R >> >> "
      "/C << /SMask << /S /Alpha /G 22 0 R >> >> /D << /ca 1 >> /E << /ca 1.0 >> >>",
      objects);
  std::string found;
  for (const char* name : {"A", "B", "C", "D", "E"}) {
    const auto state = resources.GetExtGState(GInternedName(name));
    const auto equal = resources.FindEquivalentExtGState(*state);
    found += equal ? resources.GetResourceName(*equal).View() : "none";
  }
  // C finds A because their mask forms match, while B finds just itself. E finds D, as 1.0 and 1
  // are the same number.
  EXPECT_EQ(found, "ABADD");
}

TEST_F(GOResourceNamingTest, PruningLeavesWhatIsUsedAndWhatOthersShare) {
  GOResourceManager& resources =
      Begin("9 0 R",
            "9 0 obj << /Font 7 0 R /ColorSpace << /DefaultRGB [/Lab <<>>] /X /DeviceRGB >> /Other << /Y 1 >> "
            "/ProcSet [/ImageC] >> endobj 7 0 obj << /A 8 0 R /B << /Subtype /Type1 >> /C#20 << /Subtype /Type1 >> >> "
            "endobj");
  // Kept to prove later that pruning worked on a copy.
  const GADict shared = resources.GetResourceDict().GetDict("Font"_name);
  GOResourceManager child(Doc());
  child.SetParent(&resources);
  // The child has no fonts and looks in its parent, which marks /A as used there.
  EXPECT_EQ(child.GetFont("A"_name), resources.GetFont("A"_name));
  EXPECT_THROW(child.GetFont("X"_name), GOSimpleException);
  // Fetched from the manager itself but not named, so it counts as unused.
  const auto unused = resources.GetFont("B"_name);
  GBuffer name;
  // Content needs the escaped form of the name, unlike the key in the dictionary.
  resources.GetResourceNameForContent(*resources.GetFont("C "_name), name);
  EXPECT_EQ(name, "C#20");
  resources.EndContentGeneration();

  const GADict& dict = resources.GetResourceDict();
  // /B, /X and /Other are gone. /DefaultRGB stays although nobody named it, because it changes how
  // device colours look without being mentioned in content.
  EXPECT_EQ(KeysOf(dict) + KeysOf(dict.Get("Font"_name)) + KeysOf(dict.Get("ColorSpace"_name)),
            "/ColorSpace/Font/ProcSet/A/C /DefaultRGB");
  EXPECT_EQ(dict.GetArray("ProcSet"_name).GetCount(), 5);
  EXPECT_EQ(KeysOf(shared), "/A/B/C ");
  // Its entry /B was dropped, so the font is entered anew under a fresh name.
  EXPECT_EQ(resources.GetResourceName(*unused), "F1"_name);
}

// Copies with all that thousands of pages share would fill the memory.
TEST_F(GOResourceNamingTest, APageTakesWhatItUsesFromALargeSharedDictionary) {
  std::string fonts;
  for (int i = 0; i < 300; ++i) fonts += "/S" + std::to_string(i) + " 8 0 R ";
  GOResourceManager& resources = Begin("9 0 R", "9 0 obj << /Font << " + fonts +
                                                    ">> /ColorSpace << /DefaultRGB [/Lab <<>>] /X /DeviceRGB >> "
                                                    "/XObject << /I 8 0 R >> >> endobj");
  const GADict shared = resources.GetResourceDict();
  resources.GetResourceName(*resources.GetFont("S7"_name));
  // Gets the name CS1 in the page's own dictionary.
  resources.GetResourceName(*GOObjectFactory::GetInstance()->CreateLabSpace(Doc()));
  resources.EndContentGeneration();
  const GADict& own = resources.GetResourceDict();
  // No XObject was used, so that category is left out altogether, while /ProcSet is added.
  EXPECT_EQ(KeysOf(own), "/ColorSpace/Font/ProcSet");
  EXPECT_EQ(KeysOf(own.Get("Font"_name)), "/S7");
  EXPECT_EQ(KeysOf(own.Get("ColorSpace"_name)), "/CS1/DefaultRGB");
  EXPECT_EQ(KeysOf(shared), "/ColorSpace/Font/XObject");
  EXPECT_EQ(shared.GetDict("Font"_name).GetCount(), 300);
}

TEST_F(GOResourceNamingTest, AFormTakesWhatItUsesFromALargeSharedDictionary) {
  std::string fonts;
  for (int i = 0; i < 300; ++i) fonts += "/S" + std::to_string(i) + " 8 0 R ";
  GOResourceManager& resources =
      Begin("9 0 R", "9 0 obj << /Font << " + fonts + ">> /XObject << /X 10 0 R /Y 11 0 R >> >> endobj " +
                         FormObject(10, "/S5 1 Tf") + FormObject(11, "/X Do /S7 1 Tf"));
  const GADict shared = resources.GetResourceDict();
  GOResourceManager child(Doc());
  child.SetParent(&resources);
  // A lookup through the child is enough to mark /S9 as used.
  child.GetFont("S9"_name);
  const GAStream form = resources.GetXObject("Y"_name)->GetStream();
  // Form 11 names /S7 itself and reaches /S5 through /X, which is form 10. Neither has resources,
  // so both depend on these; /S9 comes from the child's lookup.
  EXPECT_EQ(KeysOf(resources.GetResourcesFor(form).Get("Font"_name)), "/S5/S7/S9");

  resources.ShareContainer(form);
  // The change forces an own dictionary, which must hold the same three fonts and not the 300 of
  // the shared one.
  resources.SetDefaultRGB(GOObjectFactory::GetInstance()->CreateLabSpace(Doc()));
  const GADict& own = resources.GetResourceDict();
  EXPECT_EQ(KeysOf(own.Get("Font"_name)) + KeysOf(own.Get("ColorSpace"_name)), "/S5/S7/S9/DefaultRGB");
  EXPECT_EQ(KeysOf(shared), "/Font/XObject");
  EXPECT_EQ(shared.GetDict("Font"_name).GetCount(), 300);
}

TEST_F(GOResourceNamingTest, FormsWithoutResourcesKeepWhatTheyNameUnparsed) {
  // Content and entries of form 10, then the page's fonts that must stay. In the third case the
  // parenthesis is image data and opens no string, so /Y is seen and leads to /B; /X is the form
  // itself, and following it must come to an end. In the fourth the string does not close, so the
  // names cannot be told and every font stays. In the fifth the glyph's /C#20 is found in the
  // form's own fonts, but its /Y only in the page.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"/A 1 Tf", "", "/A"},
      {"/A 1 Tf", "/Resources << /Font << /A 8 0 R >> >>", "none"},
      {"BI /W 1 /H 1 /IM true ID ( EI /Y Do /X Do", "", "/B"},
      {"(/A 1 Tf", "", "/A/B/C "},
      // glyphs that a group shows, as Ghostscript writes emoji
      {"/T 1 Tf", "/Resources << /Font << /C#20 8 0 R /T << /Subtype /Type3 /CharProcs << /a 12 0 R >> >> >> >>", "/B"},
      // a soft mask that the group lists, but only a form two levels down names
      {"/P Do", "/Resources << /ExtGState << /G << /SMask << /G 11 0 R >> >> >> /XObject << /P 13 0 R >> >>", "/B"},
      // those that it only lists, as Scribus does with all that the page has so far
      {"", "/Resources << /Font << /C#20 8 0 R /T << /Subtype /Type3 /CharProcs << /a 12 0 R >> >> >> >>", "none"},
  };
  for (const auto& [content, entries, fonts] : cases) {
    GOResourceManager& resources =
        Begin(kFonts + std::string("/XObject << /X 10 0 R /Y 11 0 R >>"),
              FormObject(10, content, entries) + FormObject(11, "/B 1 Tf") + FormObject(12, "/C#20 1 Tf /Y Do") +
                  FormObject(13, "/Q Do", "/Resources << /XObject << /Q 14 0 R >> >>") + FormObject(14, "/G gs"));
    // Just /X is marked as used; /Y and the fonts have to be found through its content.
    resources.GetResourceName(*resources.GetXObject("X"_name));
    resources.EndContentGeneration();
    EXPECT_EQ(KeysOf(resources.GetResourceDict().Get("Font"_name)), fonts) << content;
  }
}

}  // namespace
