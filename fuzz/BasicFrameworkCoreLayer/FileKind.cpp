// Any bytes as a file of unknown kind, and as a path in each foreign form.

#include <cstdlib>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/streams/GFileKind.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const GMemoryInStream memory(data, static_cast<std::int32_t>(size));
  const std::int32_t kind = DetectStreamKind(memory);
  // A kind that was detected must also pass the test for that one kind.
  if (kind > kEmptyKind && !IsStreamOfKind(memory, kind)) std::abort();

  const GPathName path(std::string_view(reinterpret_cast<const char*>(data), size));
  // The native form has to lead back to an equal path.
  if (GPathName(path.GetNative()) != path) std::abort();
  // An entry put below a path must count as within it; the empty path is exempt.
  if (!GPathName(path, GPathName("x")).IsWithin(path) && !path.IsEmpty()) std::abort();
  GPathName other;
  // One try holds both forms, so a colon path that raises an exception skips the URL.
  try {
    other.SetFromColonPath(path.GetColonPath());
    other.SetFromURL(path.GetURLPath());
  } catch (const GSimpleException&) {
  }
  return 0;
}
