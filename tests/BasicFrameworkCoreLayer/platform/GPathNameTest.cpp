/*
 * Checks how a path is normalized, compared, split, renamed and joined, and how it is turned into
 * colon, URL and Windows forms and back. Most tests run a table of inputs through the class and
 * compare the resulting bytes, printing the input when a row fails. They share no state, so a new
 * case is usually one more row.
 */
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

#include <gtest/gtest.h>

#include "tests/TestFolder.h"

namespace {

// Empty components inside a path are kept, so "a//b" stays as it is. In "a/..//etc/b", dropping
// "a/.." would leave leading slashes, and they go too, or a relative path would turn absolute.
// Note that "/a/.." becomes empty, not "/".
TEST(GPathName, Normalizes) {
  const struct {
    std::string_view text, path;
  } cases[] = {
      {"/a/b/../c/./", "/a/c"},
      {"a//b", "a//b"},
      {"/..", "/.."},
      {"../a", "../a"},
      {"a/../../b", "../b"},
      {"/a/..", ""},
      {"a/./..", ""},
      {"./", ""},
      {".//a", "a"},  // what is relative stays so
      {"a/..//etc/b", "etc/b"},
      {"//", "/"},
      {"/", "/"},
      {"", ""},
      {"/a b/\n:\\", "/a b/\n:\\"},
      {"/\xFF/e\xCC\x81", "/\xFF/e\xCC\x81"},  // bytes that are no text, and a letter that is not composed
  };
  for (const auto& c : cases) EXPECT_EQ(GPathName(c.text).GetNative(), c.path) << c.text;
}

TEST(GPathName, ComparesByteByByte) {
  const GPathName upper("/x/A.pdf"), lower("/x/a.pdf");
  EXPECT_NE(upper, lower);
  EXPECT_NE(upper.Hash(), lower.Hash());
  // Paths are normalized before they are compared, so a different spelling of the same path is
  // equal.
  EXPECT_EQ(lower, GPathName("/x/y/../a.pdf"));
  EXPECT_FALSE(GPathName("/A/b").IsWithin(GPathName("/a")));
}

// The extension follows the last dot of the leaf, so "a.tar.gz" splits into "a.tar" and "gz". A
// dot that starts the leaf does not count, nor does one in a folder name. The parent of "/" is "/"
// again, so a loop that climbs must not wait for an empty path.
TEST(GPathName, TakesNamesApart) {
  const struct {
    const char *path, *parent, *leaf, *bare, *extension;
  } cases[] = {
      {"/a/b.pdf", "/a", "b.pdf", "b", "pdf"},
      {"/a", "/", "a", "a", ""},
      {"/", "/", "", "", ""},
      {"a", "", "a", "a", ""},
      {"", "", "", "", ""},
      {"/x/.profile", "/x", ".profile", ".profile", ""},
      {"/x/name.", "/x", "name.", "name", ""},
      {"/x.y/a.tar.gz", "/x.y", "a.tar.gz", "a.tar", "gz"},
      {"/ü/é.Ä", "/ü", "é.Ä", "é", "Ä"},
  };
  for (const auto& c : cases) {
    const GPathName path(c.path);
    EXPECT_EQ(path.GetParent(), GPathName(c.parent)) << c.path;
    EXPECT_EQ(path.GetLeafName().ToUTF8(), c.leaf) << c.path;
    EXPECT_EQ(path.GetLeafNameWithoutExtension().ToUTF8(), c.bare) << c.path;
    EXPECT_EQ(path.GetExtension().ToUTF8(), c.extension) << c.path;
  }
}

// Slashes in the given name are dropped: "../y" becomes "..y". The root has no leaf, so it can
// take a name but no extension.
TEST(GPathName, ChangesTheLeaf) {
  const struct {
    const char *path, *name, *named, *keepingExtension, *withExtension;
  } cases[] = {
      {"/a/b.txt", "c", "/a/c", "/a/c.txt", "/a/b.c"},
      {"/b", "c", "/c", "/c", "/b.c"},
      {"b", "c", "c", "c", "b.c"},
      {"/", "c", "/c", "/c", "/"},
      {"/x/.rc", "pdf", "/x/pdf", "/x/pdf", "/x/.rc.pdf"},
      {"/x/a.", "pdf", "/x/pdf", "/x/pdf", "/x/a.pdf"},
      {"/x/a", "../y", "/x/..y", "/x/..y", "/x/a...y"},  // never into another folder
  };
  for (const auto& c : cases) {
    const GString name = GString::FromUTF8(c.name);
    // The setters change the path in place, so each one gets its own copy.
    GPathName named(c.path), kept(c.path), extended(c.path);
    named.SetLeafName(name);
    kept.SetLeafNameKeepExtension(name);
    extended.SetExtension(name);
    EXPECT_EQ(named.GetNative(), c.named) << c.path;
    EXPECT_EQ(kept.GetNative(), c.keepingExtension) << c.path;
    EXPECT_EQ(extended.GetNative(), c.withExtension) << c.path;
  }
}

TEST(GPathName, JoinsAndMakesRelative) {
  const GPathName base("/x/y");
  EXPECT_EQ(GPathName(base, GPathName("../z")), GPathName("/x/z"));
  EXPECT_EQ(GPathName(base, GPathName()), base);
  // An absolute second part is refused; it does not replace the base.
  EXPECT_EQ(GetThrownCode([&] { GPathName(base, GPathName("/z")); }), GErrorCode::kNotRelative);

  // The target comes first, then the folder to start from: one step up leaves "d", then "b/c.pdf"
  // leads down.
  EXPECT_EQ(GPathName::MakeRelative(GPathName("/a/b/c.pdf"), GPathName("/a/d")), GPathName("../b/c.pdf"));
  EXPECT_EQ(GPathName::MakeRelative(GPathName("/a/b"), GPathName("/")), GPathName("a/b"));
  EXPECT_TRUE(GPathName::MakeRelative(base, base).IsEmpty());
  EXPECT_EQ(GetThrownCode([&] { GPathName::MakeRelative(base, GPathName("c")); }), GErrorCode::kNotAbsolute);

  EXPECT_TRUE(GPathName("/a/b").IsWithin(GPathName("/a")));
  EXPECT_TRUE(GPathName("/a/b").IsWithin(GPathName("/")));
  // Whole names count, not leading bytes, though "/ab" starts with "/a".
  EXPECT_FALSE(GPathName("/ab").IsWithin(GPathName("/a")));
  EXPECT_FALSE(GPathName("/a").IsWithin(GPathName("/a/b")));
  EXPECT_FALSE(GPathName("/a").IsWithin(GPathName()));
}

// Flag 1 replaces the colon, 2 the slash, and 4 both of them and the star as well; 0 changes
// nothing.
TEST(GPathName, ReplacesWhatNamesMustNotHold) {
  const struct {
    std::int32_t flags;
    const char* name;
  } cases[] = {{0, "a:b/c*"}, {1, "a_b/c*"}, {2, "a:b_c*"}, {4, "a_b_c_"}};
  for (const auto& c : cases) {
    GString name("a:b/c*");
    GPathName::ReplaceIllegalNameChars(name, c.flags, '_');
    EXPECT_EQ(name.ToUTF8(), c.name) << c.flags;
  }
}

// Each row is checked in both directions. In the colon form a leading colon marks a relative path,
// and ".." is "::". A colon within a name trades places with the slash, so "/Users/a:b" gives
// "Disk:Users:a/b"; the URL form puts a backslash before that slash.
TEST(GPathName, ReadsAndWritesForeignForms) {
  const struct {
    const char *path, *colons, *url;
  } cases[] = {
      {"/Users/me", "Disk:Users:me", "/Disk/Users/me"},
      {"/", "Disk:", "/Disk/"},
      {"/Users/a:b", "Disk:Users:a/b", "/Disk/Users/a\\/b"},
      {"/Volumes/Gone/x", "Disk:Volumes:Gone:x", "/Disk/Volumes/Gone/x"},  // nothing is mounted there
      {"a/b", ":a:b", "a/b"},
      {"..", "::", "../"},
      {"a", "a", "a"},
      {"", "", "./"},
  };
  for (const auto& c : cases) {
    const GPathName path(c.path);
    EXPECT_EQ(path.GetColonPath().ToUTF8(), c.colons) << c.path;
    EXPECT_EQ(path.GetURLPath().ToUTF8(), c.url) << c.path;
    GPathName fromColons, fromURL;
    fromColons.SetFromColonPath(GString(c.colons));
    fromURL.SetFromURL(GString(c.url));
    EXPECT_EQ(fromColons, path) << c.path;
    EXPECT_EQ(fromURL, path) << c.path;
  }

  EXPECT_EQ(GPathName("//a//b").GetColonPath().ToUTF8(), "Disk:a:b");  // "Disk:a::b" would be "/b"

  // A refused URL must leave the earlier path untouched.
  GPathName path("/kept");
  EXPECT_EQ(GetThrownCode([&] { path.SetFromURL(GString("http://x/y")); }), 40090);
  EXPECT_EQ(path, GPathName("/kept"));
  // A volume other than "Disk" is looked for under "/Volumes".
  path.SetFromColonPath(GString("Data:x"));
  EXPECT_EQ(path, GPathName("/Volumes/Data/x"));
  path.SetFromColonPath(GString("/a/b"));  // a path of this system in a place for the other form
  EXPECT_EQ(path, GPathName("/a/b"));

  const struct {
    const char *windows, *text;
  } windows[] = {{"\\\\?\\UNC\\srv\\share", "/srv/share"}, {"\\\\?\\C:\\x", "C:/x"}, {"a\\b", "a/b"}};
  // The same text receives every result, so a conversion has to replace what it held.
  GString text;
  for (const auto& c : windows) {
    GPathName::FromWindowsText(GString(c.windows), text);
    EXPECT_EQ(text.ToUTF8(), c.text);
  }
  GPathName::ToWindowsText(GString("a/b"), text);
  EXPECT_EQ(text.ToUTF8(), "a\\b");
  GPathName::ToWindowsText(GString(), text);
  EXPECT_EQ(text.ToUTF8(), ".");
}

}  // namespace
