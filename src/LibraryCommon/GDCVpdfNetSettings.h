#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

// That service could not be asked. The code is the number of its message.
class GDException final : public GException {
 public:
  enum Code : std::int32_t {
    kNoConnection = 10115000,
    kNotLoggedOn = 10115001,
    kNoServer = 10115002,
    kUnknownProblem = 10115003,
    kNoLocalFile = 10115004,
  };
  using GException::GException;
};

// How the service is reached that knows the state of documents. There is no server until the host names one.
struct GDCVpdfNetConnection {
  static constexpr std::int32_t kDefaultPort = 21, kDefaultTimeout = 3;

  GBuffer host, user, password;  // in the system's encoding
  std::int32_t port = kDefaultPort;
  std::int32_t timeout = kDefaultTimeout;  // in seconds
};

// The connection and the account of the current configuration, for whoever asks that service.
class GDCVpdfNetSettings {
 public:
  static GDCVpdfNetSettings& Instance();
  // At the library's stop.
  static void Clear() { Instance() = GDCVpdfNetSettings(); }

  void SetConnection(const GDCVpdfNetConnection& connection) { connection_ = connection; }
  void SetIdentity1(const GString& text) { identity1_ = text; }
  void SetIdentity2(const GString& text) { identity2_ = text; }
  // What the service says of the account: 0 to 3, and 0 when it says nothing. Throws a GDException.
  std::int32_t CheckStatus() const;
  const GDCVpdfNetConnection& GetConnection() const { return connection_; }
  const GString& GetIdentity1() const { return identity1_; }
  const GString& GetIdentity2() const { return identity2_; }

 private:
  GDCVpdfNetConnection connection_;
  GString identity1_, identity2_;
};

inline GDCVpdfNetSettings& GDCVpdfNetSettings::Instance() {
  static auto& settings = *new GDCVpdfNetSettings;
  return settings;
}
