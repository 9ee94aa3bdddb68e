#include "BasicFrameworkCoreLayer/platform/GDynamicLibrary.h"

#include <dlfcn.h>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

void GDynamicLibrary::Unload::operator()(void* handle) const { dlclose(handle); }

GDynamicLibrary GDynamicLibrary::Open(const GPathName& path) {
  GDynamicLibrary library;
  // The system takes an empty name for the program itself and searches its own folders for a bare one.
  if (!path.IsRelative()) library.handle_.reset(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL));
  return library;
}

void* GDynamicLibrary::GetSymbol(const char* name) const { return handle_ ? dlsym(handle_.get(), name) : nullptr; }
