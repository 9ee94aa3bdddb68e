/*
 * Checks how the document manager keeps PDFs under their keys through opening, acquiring, saving
 * and working on a temporary copy, and which result codes the exceptions of the libraries turn
 * into. A save closes the file behind the key, while a failed one has to leave the document and
 * its unsaved changes as they were. The helpers fetch the document by its key each time, since a
 * save or a move may change what is behind it.
 */
#include "LumarinLibrary/GVLDocumentManager.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "colour/GCException.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/LumarinLibrary/GetErrorCode.h"
#include "tests/TestFolder.h"

namespace {

// A document of one empty page, without a cross-reference table. Tests compare files with this
// very text to see that the original was not touched.
constexpr const char* kDocument =
    "%PDF-1.4\n1 0 obj\n<</Type/Catalog/Pages 2 0 R>>\nendobj\n2 0 obj\n<</Type/Pages/Count 1/Kids[3 0 R]>>\nendobj\n"
    "3 0 obj\n<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>>\nendobj\ntrailer\n<</Root 1 0 R/Size 4>>\n%%EOF\n";

class GVLDocumentManagerTest : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR);
    WriteTestFile(path_, kDocument);
  }
  void TearDown() override { NLM_Finalize(); }

  static GADict GetRoot(std::uint32_t key) {
    return GVLGetDocumentManager()->GetPdf(key)->GetLowLevelDocument().GetRoot();
  }
  // Gives the code instead of throwing, with 0 for success.
  static std::int32_t Save(std::uint32_t key, const GPathName& path) {
    return GetErrorCode([&] { GVLGetDocumentManager()->SavePdf(key, GADocSaveParams(0, path)); });
  }

  // The path is made from the folder, so the folder has to be declared first.
  TestFolder folder_;
  GPathName path_ = folder_ / "a.pdf";
};

TEST_F(GVLDocumentManagerTest, ChangesOutliveAFailedSave) {
  GVLDocumentManager& manager = *GVLGetDocumentManager();
  const std::uint32_t key = manager.OpenPdf(path_, {});
  const GADoc doc = manager.GetPdf(key)->GetLowLevelDocument();
  GetRoot(key).Put("Changed"_name, GABool(doc, true));
  // Acquiring gives the document its model. The pointer is kept to see that the failed save
  // doesn't replace it by a new one, which would lack the changes not yet written back.
  const GODocument* const model = manager.AcquirePdf(key)->GetModelDocument();
  // A folder of that name stands in the way of the file, so the save must fail.
  GFileSystem::CreateFolder(folder_ / "taken");
  EXPECT_GE(Save(key, folder_ / "taken"), NLM_FIRST_ERROR);
  EXPECT_EQ(model, manager.GetPdf(key)->GetModelDocument());  // with what it has not written back yet
  EXPECT_EQ(0, Save(key, folder_ / "b.pdf"));
  // After a successful save the key is still known, but its file is no longer open.
  EXPECT_FALSE(manager.GetPdf(key)->IsOpen());
  manager.ReleasePdf(key);
  const std::uint32_t saved = manager.OpenPdf(folder_ / "b.pdf", {});
  EXPECT_TRUE(GetRoot(saved).Contains("Changed"_name));
  EXPECT_EQ(kDocument, ReadTestFile(path_));
}

// Work on the file itself gets a copy, which the next save takes away.
TEST_F(GVLDocumentManagerTest, TemporaryCopies) {
  GVLDocumentManager& manager = *GVLGetDocumentManager();
  const std::uint32_t key = manager.OpenPdf(path_, {});
  manager.AcquirePdf(key);
  // While the document is acquired it can't be moved. One close ends that, and a second close has
  // nothing to end and throws.
  EXPECT_THROW(manager.MovePdfToTemporaryCopy(key), GLCException);
  manager.ClosePdf(key);
  EXPECT_THROW(manager.ClosePdf(key), GLCException);
  manager.MovePdfToTemporaryCopy(key);
  const GPathName copy = manager.GetPdf(key)->GetPath();
  EXPECT_EQ("a.pdf", copy.GetNativeLeaf());
  EXPECT_EQ(kDocument, ReadTestFile(copy));
  // A document that is a temporary copy already stays where it is.
  manager.MovePdfToTemporaryCopy(key);
  EXPECT_EQ(copy, manager.GetPdf(key)->GetPath());
  // The key now stands for the copy, so opening the original path again must give another
  // document.
  EXPECT_NE(manager.GetPdf(manager.OpenPdf(path_, {})).Get(), manager.GetPdf(key).Get());
  EXPECT_EQ(0, Save(key, folder_ / "b.pdf"));
  // The folder that was made for the copy goes along with it, and the key goes on working with the
  // saved file.
  EXPECT_FALSE(GFileSystem::FolderExists(copy.GetParent()));
  EXPECT_EQ(1, manager.GetPdf(key)->GetPageCount());
}

template <class Exception, class... Arguments>
std::int32_t GetCodeOf(Arguments... arguments) {
  // The exception type is named by the caller and its arguments are deduced, so a row of the table
  // below needs no more than the type and what it is built from.
  return GetErrorCode([&] { throw Exception(arguments...); });
}

// Some exceptions bring their own number, as 3012 and 2008 do, while others are mapped by type or
// by the reason they carry. The int stands for a thrown value that belongs to no family and gets
// 8888.
TEST(GLCExceptionHandler, EveryFamilyHasItsCode) {
  EXPECT_EQ(3012, GetCodeOf<GLCException>(3012));
  EXPECT_EQ(2008, GetCodeOf<GDCException>(2008));
  EXPECT_EQ(2402, GetCodeOf<GAbortException>());
  EXPECT_EQ(8015, GetCodeOf<GAExLowLevelNative>(GACode::kPassword));
  EXPECT_EQ(8007, GetCodeOf<GAExLowLevel>(GACode::kParser));
  EXPECT_EQ(8008, GetCodeOf<GAExWrongObjectType>());
  EXPECT_EQ(8006, GetCodeOf<GASimpleException>(GACode::kNoHeader));
  EXPECT_EQ(3610, GetCodeOf<GCSimpleException>(GCSimpleException::kEngineUnavailable));
  EXPECT_EQ(8013, GetCodeOf<GCException>());
  EXPECT_EQ(8004, GetCodeOf<GMemoryException>());
  EXPECT_EQ(8004, GetCodeOf<std::bad_alloc>());
  EXPECT_EQ(8005, GetCodeOf<GSimpleException>(GErrorCode::kDiskFull));
  EXPECT_EQ(8003, GetCodeOf<GException>());
  EXPECT_EQ(8888, GetCodeOf<int>(1));
}

}  // namespace
