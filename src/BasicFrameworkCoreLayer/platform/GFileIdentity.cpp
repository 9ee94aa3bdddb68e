/*
 * Condenses the result of stat or fstat into a comparable value. A failed call gives the default
 * identity, whose length of -1 makes Exists false; a link gets the identity of what it leads to.
 */
#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"

#include <sys/stat.h>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

namespace {

GFileIdentity ToIdentity(const struct stat& status) {
  return {status.st_dev, status.st_ino, status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
}

}  // namespace

GFileIdentity GFileIdentity::OfPath(const GPathName& path) {
  struct stat status;
  return stat(path.c_str(), &status) == 0 ? ToIdentity(status) : GFileIdentity();
}

GFileIdentity GFileIdentity::OfDescriptor(int descriptor) {
  struct stat status;
  return fstat(descriptor, &status) == 0 ? ToIdentity(status) : GFileIdentity();
}
