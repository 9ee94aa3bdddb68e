#pragma once

#include <cstdint>
#include <memory>

#include "VisitorFrameworkLayer/certification/GvwCertificateID.h"
#include "VisitorFrameworkLayer/certification/GvwClientMessage.h"

// The types of certificates that the process knows, with their handlers and the applications that brought them. An
// index stays the same until all types go.
class GvwCertificateTypeRegistry {
 public:
  // -1, and the handler goes, when it names no kind. One for the same type is replaced.
  static std::int32_t Register(std::unique_ptr<GvwClientInterface> handler, std::int32_t application);
  static void Unregister(std::int32_t index);
  static void UnregisterAll();

  static const GvwCertificateID* GetAt(std::int32_t index);
  static std::int32_t IndexOf(const GBuffer& type);
  static const GvwCertificateID* Find(const GBuffer& type) { return GetAt(IndexOf(type)); }
  static std::int32_t GetApplicationID(const GBuffer& type);
  static GvwClientInterface* GetHandler(const GBuffer& type);
};
