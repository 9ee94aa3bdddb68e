/*
 * Checks the visitors that find streams whose data lies in another file, count file specifications
 * by kind and list the file name keys they lack. Each case is written as PDF syntax, walked by
 * GAVTraverseDeep and compared with a table.
 */
#include "pdf-core/visitors/GAFileSpecVisitors.h"

#include "tests/pdf-core/filters/FilterTest.h"

namespace {

using FileSpecVisitors = FilterTest;

// A string or a dictionary with /F or /Mac makes the stream external. A /UF alone does not, nor
// does a dictionary of /Type /F.
TEST_F(FileSpecVisitors, AStreamIsExternalWhenItNamesAFile) {
  const std::pair<const char*, int> cases[] = {
      {"null", 0},
      {"(a)", 1},
      {"<< /F (a) >>", 1},
      {"<< /Type /Filespec /Mac (a) >>", 1},
      {"<< /Type /F /F (a) >>", 0},
      {"<< /UF (a) >>", 0},
      {"<< /Unix (a) /DOS 1 >>", 0},
  };
  for (const auto& [file, count] : cases) {
    OpenWith(std::string("9 0 obj << /Length 0 /F ") + file + " >> stream\n\nendstream endobj");
    GAVCheckExternalStreams visitor;
    GAVTraverseDeep(visitor, doc_.GetObject(9));
    EXPECT_EQ(visitor.GetCount(), count) << file;
  }
}

TEST_F(FileSpecVisitors, SpecificationsAreCountedByKind) {
  std::string all = "<< /F (untyped) >> << /Type /Annot /EF 1 >>";
  int copies = 1;
  for (const char* kind :
       {"/Type /Filespec /EF 1", "/Type /F /FS (URL)", "/Type /F /FS /URL /EF 1", "/Type /Filespec /FS /URL"}) {
    // The kinds occur 1, 2, 4 and 8 times, so a total tells which were counted: 12 can only be 4 +
    // 8, the two with /FS /URL as a name. The string (URL) does not make a URL specification.
    for (int i = 0; i < copies; ++i) all += std::string("<< ") + kind + " >>";
    copies *= 2;
  }
  const GADict holder = Parse("<< /K [ " + all + " ] >>");
  const int counts[3][4] = {{1, 2, 3, 0}, {4, 8, 12, 0}, {0, 0, 0, 0}};
  for (int url = 0; url < 3; ++url) {
    for (int embedding = 0; embedding < 4; ++embedding) {
      GAVCheckFileSpecs visitor(url, embedding);
      GAVTraverseDeep(visitor, holder);
      EXPECT_EQ(visitor.GetCount(), counts[url][embedding]) << url << " " << embedding;
    }
  }
}

// A URL specification and a dictionary without /Type may lack keys. Keys are listed in the order
// in which they are first missed, so a missing UF before a missing F gives "UF F".
TEST_F(FileSpecVisitors, MissingKeysAreListedOnce) {
  const std::pair<const char*, const char*> cases[] = {
      {"<< /Type /Filespec /F (a) /UF (a) >> << /Type /Filespec /FS /URL >> << /DOS (a) >>", ""},
      {"<< /Type /F /F (a) >> << /Type /F /F (b) >>", "UF "},
      {"<< /Type /F /F (a) >> << /Type /Filespec /UF (b) >>", "UF F "},
      {"<< /Type /Filespec >>", "F UF "},
  };
  for (const auto& [specs, expected] : cases) {
    GTable<GBuffer> keys;
    GAVCheckFileSpecKeys visitor(keys);
    GAVTraverseDeep(visitor, Parse(std::string("<< /K [ ") + specs + " ] >>"));
    std::string missing;
    for (const GBuffer& key : keys) missing += key.ToStdString() + " ";
    EXPECT_EQ(missing, expected) << specs;
  }
}

}  // namespace
