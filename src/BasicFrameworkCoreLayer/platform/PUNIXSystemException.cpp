/*
 * Turns a failed system call into an exception that carries errno and its text, and tells errors
 * that may pass from lasting ones.
 */
#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <iterator>

bool PUNIXSystemException::IsPassing() const {
  constexpr int kPassing[] = {EMFILE, ENFILE, ENOMEM, EIO, ENOSPC, EDQUOT, ESTALE, ETIMEDOUT, ENOTCONN, EHOSTDOWN};
  return std::ranges::find(kPassing, error_) != std::end(kPassing);
}

GString PUNIXSystemException::ErrorText(int error) {
  const char* text = strerrordesc_np(error);  // English, whatever the locale
  return text ? GString::FromUTF8(text) : GString();
}

void PUNIXThrowIfFailed(bool succeeded) {
  // A failure that left errno at 0 goes by without an exception.
  if (!succeeded && errno != 0) throw PUNIXSystemException(errno);
}
