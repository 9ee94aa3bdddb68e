/*
 * Tools shared by the codecs' tests: a stream over a string, a stream that fails at its end, and a
 * temporary folder for command-line programs. A test writes its input into the folder, runs a
 * command there and reads the output files back.
 */
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <sstream>
#include <string>

#include "tests/BasicFrameworkCoreLayer/streams/TestStreams.h"

inline std::unique_ptr<GInStream> Over(const std::string& data) {
  return std::make_unique<GMemoryInStream>(GBuffer(data));
}

// Gives its bytes, then throws instead of ending.
class FailingStream final : public GInStream {
 public:
  explicit FailingStream(std::string data) : data_(std::move(data)) {}
  std::unique_ptr<GInStream> Clone() const override { return nullptr; }
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override {
    // copy gives 0 once the position is at the end: five bytes read by fours come as 4, then 1,
    // then the exception.
    const std::size_t read = data_.copy(reinterpret_cast<char*>(out), static_cast<std::size_t>(count), at_);
    if (read == 0) throw GSimpleException(GErrorCode::kReadFailed);
    at_ += read;
    return static_cast<std::int32_t>(read);
  }
  void Rewind() override { at_ = 0; }

 private:
  std::string data_;
  std::size_t at_ = 0;
};

// A folder where other programs read and write files; it goes with the object.
class ToolFolder {
 public:
  ToolFolder() {
    // mkdtemp overwrites the six X in place, so the name must be a writable string.
    std::string name = (std::filesystem::temp_directory_path() / "codecXXXXXX").string();
    path_ = mkdtemp(name.data());
  }
  ~ToolFolder() { std::filesystem::remove_all(path_); }

  void Write(const std::string& name, const std::string& data) const {
    std::ofstream(path_ / name, std::ios::binary) << data;
  }
  std::string Read(const std::string& name) const {
    std::ostringstream all;
    // A missing file reads as an empty string.
    all << std::ifstream(path_ / name, std::ios::binary).rdbuf();
    return all.str();
  }
  // Whether the shell's command, run in the folder, ended well.
  bool Run(const std::string& command) const {
    // The brackets send the output of all commands to the log, which each run overwrites.
    return std::system(("cd " + path_.string() + " && (" + command + ") > log 2>&1").c_str()) == 0;
  }

 private:
  std::filesystem::path path_;
};
