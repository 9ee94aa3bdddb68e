#include "MutatorLayer/profiles/GfmFile.h"

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"

GfmTemporaryFile::GfmTemporaryFile(const char* pattern) {
  GFileSystem::CreateUniqueFilePath(
      GPathName::GPathNameJoined(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), pattern), path_);
}

GfmTemporaryFile::~GfmTemporaryFile() { GFileSystem::DeleteFileNoThrow(path_); }

void GfmTemporaryFile::Write(const GBuffer& bytes) const {
  GMemoryInStream in(bytes);
  Write(in);
}

void GfmTemporaryFile::Write(GInStream& in) const {
  GFileOutStream out(path_, true);
  GInStreamCopyToOutStream(in, out);
  out.Close();
}

GBuffer GfmReadFile(const GPathName& path) {
  GFileInStream in(path);
  GBuffer bytes;
  GInStreamReadAll(in, bytes);
  return bytes;
}
