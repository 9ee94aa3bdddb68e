/*
 * Writes small PDF files from object text, opens and saves them, and lets outside programs judge
 * the results. The constructor starts the object model and the destructor ends it; members of a
 * derived fixture, such as an open document, are destroyed before that.
 */
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "PDFObjectLayer/GOModule.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/TestFolder.h"

// Starts the object model, and makes documents from what their objects look like.
class ObjectModelTest : public testing::Test {
 protected:
  ObjectModelTest() { EXPECT_TRUE(GOModule::Initialize()); }
  ~ObjectModelTest() override { GOModule::Terminate(); }

  // "1 0 obj ... endobj ..."; object 1 is the catalog.
  std::unique_ptr<GODocument> Open(const std::string& objects) {
    const GPathName path = folder_ / ("document" + std::to_string(++files_) + ".pdf");
    // There is no cross-reference table, so the reader has to find the objects by their "n 0 obj"
    // marks.
    WriteTestFile(path, "%PDF-1.7\n" + objects + "\ntrailer << /Root 1 0 R >>\n");
    return std::make_unique<GODocument>(path);
  }
  // One page, object 3, with these entries beside its type and parent; its node, object 2, has the others.
  std::unique_ptr<GODocument> OpenPage(const std::string& entries, const std::string& inherited = "") {
    return Open("1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj 2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] " +
                inherited + " >> endobj 3 0 obj << /Type /Page /Parent 2 0 R " + entries + " >> endobj");
  }
  GPathName Save(GODocument& document, const std::string& name = "saved.pdf") {
    const GPathName path = folder_ / name;
    document.GetGADocRef().Save(GADocSaveParams(0, path));
    return path;
  }
  static std::string Run(const std::string& command) {
    std::string output;
    // The braces make 2>&1 cover the whole command, not just its last part.
    FILE* pipe = popen(("{ " + command + "\n} 2>&1").c_str(), "r");
    char buffer[4096];
    while (const std::size_t length = fread(buffer, 1, sizeof(buffer), pipe)) output.append(buffer, length);
    // This is a wait status, not the exit code: on Linux, code 3 reads "exit 768".
    const int status = pclose(pipe);
    return status == 0 ? output : "exit " + std::to_string(status) + ": " + output;
  }
  static void ExpectSound(const GPathName& path) {
    // qpdf ends with a non-zero status for warnings too, so those also fail the test.
    const std::string verdict = Run("qpdf --check " + path.GetNative());
    EXPECT_EQ(verdict.substr(0, 4) == "exit", false) << verdict;
  }

  TestFolder folder_;

 private:
  int files_ = 0;
};
