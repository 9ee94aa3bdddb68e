/*
 * Base for tests that need the running PDF layer, a folder and a small valid document. Tests build
 * or change a document, save it into folder_ and let qpdf judge the result through ExpectSound,
 * which reads the exit code that Run puts behind the output.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

#include "pdf-core/GAModule.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAStream.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/TestFolder.h"

// The layer runs while such a test does, and there is a folder for its files.
class DocTest : public testing::Test {
 protected:
  DocTest() { GAModuleInitialize(); }
  // Members of a derived test are destroyed before this runs, so their documents go while the
  // layer is still up; folder_ goes after it.
  ~DocTest() override { GAModuleTerminate(); }

  // A new document of one page that says something.
  static GADoc MakeDoc() {
    GADoc doc;
    doc.Open();
    // Pages and page point at each other through Kids and Parent, which takes indirect objects;
    // direct ones would contain themselves.
    const GADict pages(doc, kGAIndirect), page(doc, kGAIndirect), font(doc, kGAIndirect), fonts(doc), resources(doc);
    const GAArray kids(doc), box(doc);
    const GADict root = doc.GetRoot();
    root.Put("Type"_name, GAName(doc, "Catalog"_name));
    root.Put("Pages"_name, pages);
    pages.Put("Type"_name, GAName(doc, "Pages"_name));
    pages.Put("Kids"_name, kids);
    pages.Put("Count"_name, GANumber(doc, 1));
    kids.Append(page);
    page.Put("Type"_name, GAName(doc, "Page"_name));
    page.Put("Parent"_name, pages);
    for (const int side : {0, 0, 200, 100}) box.Append(GANumber(doc, side));
    page.Put("MediaBox"_name, box);
    font.Put("Type"_name, GAName(doc, "Font"_name));
    font.Put("Subtype"_name, GAName(doc, "Type1"_name));
    font.Put("BaseFont"_name, GAName(doc, "Helvetica"_name));
    fonts.Put("F1"_name, font);
    resources.Put("Font"_name, fonts);
    page.Put("Resources"_name, resources);
    page.Put("Contents"_name, GAStream(doc, GADict(doc), GBuffer("BT /F1 12 Tf 20 50 Td (Hello) Tj ET"), {}));
    return doc;
  }
  static GADict GetPage(const GADoc& doc) {
    return doc.GetRoot().GetDict("Pages"_name).GetArray("Kids"_name).GetDictAt(0);
  }

  // What a command prints, with how it ended behind it: "... [0]".
  static std::string Run(const std::string& command) {
    std::string out;
    // The redirection is appended to the text, so in a list of commands it covers the last one.
    std::FILE* pipe = popen((command + " 2>&1").c_str(), "r");
    char block[4096];
    for (std::size_t got; (got = std::fread(block, 1, sizeof(block), pipe)) > 0;) out.append(block, got);
    const int status = pclose(pipe);
    return out + "[" + std::to_string(WEXITSTATUS(status)) + "]";
  }
  static void ExpectSound(const GPathName& path, const std::string& options = "") {
    const std::string out = Run("qpdf " + options + " --check " + path.GetNative());
    // qpdf ends with 3 after mere warnings, so a file with warnings fails here as well.
    EXPECT_TRUE(out.ends_with("[0]")) << out;
  }

  TestFolder folder_;
};
