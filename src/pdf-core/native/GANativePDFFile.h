#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "pdf-core/file/GAPDFFile.h"

// A PDF file on disk. Streams made from it keep it open.
class GANativePDFFile final : public GAPDFFile {
 public:
  explicit GANativePDFFile(const GPathName& path);
  explicit GANativePDFFile(GSharedFile file);
  ~GANativePDFFile() override;

  std::unique_ptr<GInStream> OpenStreamAt(std::int64_t offset) override;
  std::int64_t GetLength() override;
  std::int32_t ReadAt(std::int64_t offset, std::uint8_t* out, std::int32_t count) override;
  const std::uint8_t* GetWindow(std::int64_t offset, std::int32_t wanted, std::int32_t& have) override;
  std::int64_t GetPosition() const override { return position_; }
  bool Seek(std::int64_t offset) override;
  std::int32_t Write(const GBuffer& data) override;
  const GPathName& GetPathName() const override { return path_; }

  // Whether somebody else has written to it since it was opened, and whether another file has its name now.
  bool WasOverwritten() const;
  bool WasReplaced() const;
  // Whether it no longer holds what was read from it: one that was written to may only have got another date.
  bool HasOtherContent();

  static constexpr std::int32_t kBlock = 4096;  // of the windows that are kept

 private:
  GPathName path_;
  GSharedFile file_;
  GFileIdentity identity_;
  std::int64_t length_ = -1;
  std::int64_t position_ = 0;
  struct Window {
    GBuffer bytes;
    std::int64_t start = 0;
  };
  std::vector<Window> blocks_;  // a block of the file has one place here
  Window large_;
};
