#pragma once

#include <memory>

#include <openssl/bio.h>
#include <openssl/err.h>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// What the units over OpenSSL share; no header of this layer includes it.

template <auto kFree>
struct GOpenSSLDeleter {
  template <class T>
  void operator()(T* object) const {
    kFree(object);
  }
};
using GBIO = std::unique_ptr<BIO, GOpenSSLDeleter<BIO_free_all>>;

// Reads the bytes where they are.
inline GBIO GOpenBIO(const GBuffer& data) { return GBIO(BIO_new_mem_buf(data.CStr(), data.GetLength())); }

// What was written to a memory BIO.
inline GBuffer GTakeBIOContent(BIO* bio) {
  char* data = nullptr;
  const long length = BIO_get_mem_data(bio, &data);
  return GBuffer(std::string_view(data, length > 0 ? static_cast<std::size_t>(length) : 0));
}

// OpenSSL's text for the first error since ERR_clear_error; empty when there was none.
inline GBuffer GTakeOpenSSLError() {
  const unsigned long code = ERR_get_error();
  if (code == 0) return GBuffer();
  char text[256];
  ERR_error_string_n(code, text, sizeof text);
  return GBuffer(text);
}
