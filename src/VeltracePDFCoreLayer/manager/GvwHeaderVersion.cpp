/*
 * Searches the first 1000 bytes for the header and overwrites a single byte in place, so `minor`
 * must be from 0 to 9.
 */
#include "VeltracePDFCoreLayer/manager/GvwHeaderVersion.h"

#include <string>

#include "BasicFrameworkCoreLayer/platform/GFileBase.h"

void GvwPatchHeaderVersion(GFileBase& file, std::int32_t minor) {
  constexpr std::int64_t kHeaderLength = 1000;
  std::string head(kHeaderLength, '\0');
  head.resize(static_cast<std::size_t>(file.ReadAt(0, head.data(), kHeaderLength)));
  std::size_t start = head.find("%PDF-");
  if (start == std::string::npos) {
    start = head.find("%!PS-Adobe");
    start = start == std::string::npos ? start : head.find("PDF-", start);
  }
  if (start == std::string::npos) return;
  // In "%PDF-1.4" the hyphen is at 4 and the digit at 7.
  const std::size_t digit = head.find('-', start) + 3;
  const char text = static_cast<char>('0' + minor);
  if (digit < head.size()) file.WriteAt(static_cast<std::int64_t>(digit), &text, 1);
}
