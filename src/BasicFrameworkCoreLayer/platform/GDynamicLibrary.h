#pragma once

#include <memory>

class GPathName;

// A code library that is loaded at run time, and stays as long as this object.
class GDynamicLibrary {
 public:
  GDynamicLibrary() = default;
  // Without a library when the file cannot be loaded.
  static GDynamicLibrary Open(const GPathName& path);
  void Close() { handle_.reset(); }

  explicit operator bool() const { return handle_ != nullptr; }
  // Null for a name that it does not export.
  void* GetSymbol(const char* name) const;

 private:
  struct Unload {
    void operator()(void* handle) const;
  };
  std::unique_ptr<void, Unload> handle_;
};
