#pragma once

#include <cstdint>
#include <memory>

#include "pdf-core/native/GAStreamNativeImp.h"

// Keeps the data of changed and new objects until the document is saved: in memory as long as they are few, then in a
// file without a name that dies with the process. Bytes are only ever added; whoever reads them keeps them.
class GANativePDFTempFile {
 public:
  GANativePDFTempFile();
  ~GANativePDFTempFile();
  GSharedObject<const GAStreamData> Store(GInStream& data);
  GSharedObject<const GAStreamData> Store(const GBuffer& data);

 private:
  class File;
  class FileData;
  class MemoryData;

  std::shared_ptr<File> file_;
  std::int64_t inMemory_ = 0;
};
