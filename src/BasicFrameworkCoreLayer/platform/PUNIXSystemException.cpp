#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"

#include <cerrno>
#include <cstring>

GString PUNIXSystemException::ErrorText(int error) {
  const char* text = strerrordesc_np(error);  // English, whatever the locale
  return text ? GString::FromUTF8(text) : GString();
}

void PUNIXThrowIfFailed(bool succeeded) {
  if (!succeeded && errno != 0) throw PUNIXSystemException(errno);
}
