// Any bytes as a PDF file, changed and saved in one of the many ways; all streams are read before, and the copy
// opens again with the change.

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <string>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "pdf-core/GAModule.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

void WriteFile(const std::string& path, const std::uint8_t* data, std::size_t size) {
  std::FILE* file = std::fopen(path.c_str(), "wb");
  if (!file || std::fwrite(data, 1, size, file) != size || std::fclose(file) != 0) std::abort();
}

// Reads a little of every stream: decoding all of a bomb is not what is tried here.
class Reader final : public GAVisitor {
 public:
  void VisitStream(const GAStream& stream) override {
    std::uint8_t block[4096];
    try {
      ReadFully(*stream.GetInStream(true), block, sizeof(block));
    } catch (const GException&) {
    }
  }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const bool started = GAModuleInitialize();
  static_cast<void>(started);
  static const std::string folder = "/dev/shm/fuzz-saved-" + std::to_string(getpid());
  const std::string in = folder + ".pdf", out = folder + "-out.pdf";
  WriteFile(in, data, size);
  bool isSaved = false;
  try {
    GADoc doc{GPathName(in)};
    Reader reader;
    GAVTraverseDeep(reader, doc);
    // The way of saving follows from the input, so that findings repeat.
    GADocSaveParams params(size % 8, GPathName(out));
    if (size % 3 == 0) params.SetCompressionMode(3);
    if (size % 5 == 0) {
      GASecuritySettings settings;
      settings.level = static_cast<GASecuritySettings::Level>(size / 5 % 4);
      params.SetSecuritySettings(settings);
      params.SetOwnerPassword(GBuffer("owner"));
    }
    doc.GetRoot().Put("Changed"_name, GABool(doc, true));
    doc.Save(params);
    doc.Close();
    isSaved = true;
    GADoc copy{GPathName(out)};
    if (!copy.GetRoot().Contains("Changed"_name)) std::abort();
    copy.Close();
  } catch (const GException& exception) {
    if (isSaved) {
      std::fprintf(stderr, "the copy does not open: %d\n", exception.GetCode());
      std::abort();
    }
  }
  std::remove(in.c_str());
  std::remove(out.c_str());
  return 0;
}
