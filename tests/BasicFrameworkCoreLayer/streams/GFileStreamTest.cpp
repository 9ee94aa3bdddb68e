/*
 * Checks file streams and the file class beneath them against real files in a test folder. Clones
 * and separately opened streams keep their own positions in the same file, and written bytes are
 * read back from disk while the stream is still open. Failures of the system come out as
 * exceptions with the Unix error code, whose text names the path.
 */
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"

#include <sys/stat.h>
#include <unistd.h>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "tests/TestFolder.h"

namespace {

// Turns a negative result into the word "end" and checks that the buffer length agrees with the
// count, so an ended read must leave the buffer empty.
std::string Read(GInStream& stream, std::int32_t count) {
  GBuffer out;
  const std::int32_t read = stream.Read(out, count);
  EXPECT_EQ(out.GetLength(), std::max(read, 0));
  return read < 0 ? "end" : std::string(out.View());
}

TEST(GFileStream, ClonesReadOnTheirOwn) {
  TestFolder folder;
  WriteTestFile(folder / "a", "0123456789");
  GFileInStream stream(folder / "a");
  EXPECT_EQ(Read(stream, 4), "0123");
  const std::unique_ptr<GInStream> clone = stream.Clone();
  // The clone starts at position 4, where the original stood, and neither moves the other from
  // then on.
  EXPECT_EQ(Read(*clone, 2), "45");
  EXPECT_EQ(Read(stream, 0x7FFFFFFF), "456789");
  EXPECT_EQ(Read(stream, 1), "end");
  EXPECT_EQ(clone->Skip(3), 3);
  EXPECT_EQ(Read(*clone, 9), "9");
  clone->Rewind();
  // As with the memory stream, a read of zero bytes reports the end even at the start of the file.
  EXPECT_EQ(Read(*clone, 0), "end");
  // Skipping stops at the end of the file, so 10 is returned and not 100.
  EXPECT_EQ(clone->Skip(100), 10);
  EXPECT_EQ(Read(*clone, 1), "end");
  EXPECT_EQ(stream.GetLength(), 10);
}

TEST(GFileStream, WritesWhereItStands) {
  TestFolder folder;
  const GPathName path = folder / "new/a";
  // The folder "new" does not exist yet; opening for writing creates it.
  GFileOutStream first(path, false);
  first.WriteView("0123456789");
  // Moves past the end without writing. The next write leaves a gap of two zero bytes.
  EXPECT_EQ(first.Skip(2), 2);
  first.WriteView("x");
  EXPECT_EQ(ReadTestFile(path), std::string("0123456789\0\0x", 13));
  first.SetLength(10);
  first.Close();

  // With false the old content stays and writing begins at its start; with true, further down, the
  // file is emptied first.
  GFileOutStream patch(path, false);
  patch.Skip(4);
  patch.WriteView("ab");
  EXPECT_EQ(patch.GetPosition(), 6);
  patch.Rewind();
  patch.WriteView("c");
  EXPECT_EQ(patch.GetLength(), 10);
  EXPECT_EQ(ReadTestFile(path), "c123ab6789");
  GFileOutStream(path, true).WriteView("z");
  EXPECT_EQ(ReadTestFile(path), "z");

  // This Linux device opens normally but refuses every write for lack of space.
  GFileOutStream full(GPathName("/dev/full"), false);
  EXPECT_EQ(GetThrownCode([&] { full.WriteView("x"); }), GErrorCode::kUnixError);
  try {
    GFileInStream missing(folder / "missing");
    ADD_FAILURE();
  } catch (const GException& exception) {
    const std::string text = exception.GetText().ToUTF8();
    EXPECT_NE(text.find((folder / "missing").GetNative()), std::string::npos) << text;
    EXPECT_NE(text.find("No such file or directory"), std::string::npos) << text;
  }
}

TEST(GFileBase, OpensByMode) {
  TestFolder folder;
  const GPathName path = folder / "new/a";
  GFileBase file(path);
  // A length of -1 stands for a file that does not exist.
  EXPECT_EQ(file.GetLength(), -1);
  EXPECT_EQ(GetThrownCode([&] { file.Open(GFileBase::kRead); }), GErrorCode::kUnixError);
  file.Open(GFileBase::kRead | GFileBase::kWrite | GFileBase::kCreate);
  struct stat status;
  ASSERT_EQ(stat(path.c_str(), &status), 0);
  // Only the owner may read and write a newly created file.
  EXPECT_EQ(status.st_mode & 0777, 0600u);
  file.WriteAt(3, "x", 1);
  EXPECT_EQ(file.GetLength(), 4);
  char bytes[8];
  // The file ends at 4, so from position 2 only two of the eight bytes asked for arrive.
  EXPECT_EQ(file.ReadAt(2, bytes, sizeof bytes), 2);
  // More than a disk can give; the failure must not change the length.
  EXPECT_EQ(GetThrownCode([&] { file.Reserve(std::int64_t{1} << 60); }), GErrorCode::kUnixError);
  EXPECT_EQ(file.GetLength(), 4);
  file.Close();
  file.Close();
  // The length can be asked for without the file being open.
  EXPECT_EQ(file.GetLength(), 4);
  // Exclusive creation fails because the file is already there.
  EXPECT_EQ(GetThrownCode([&] { file.Open(GFileBase::kWrite | GFileBase::kCreate | GFileBase::kExclusive); }),
            GErrorCode::kUnixError);

  const GFileBase temporary(folder / "t", GFileBase::kWrite | GFileBase::kCreate, true);
  EXPECT_TRUE(temporary.IsOpen());
  // The temporary file is open, yet its name "t" does not appear in the folder.
  EXPECT_EQ(folder.List(), (std::set<std::string>{"new", "new/a"}));
}

}  // namespace
