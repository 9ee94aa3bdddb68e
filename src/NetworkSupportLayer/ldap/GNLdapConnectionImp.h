#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

struct ldap;

// A user or a group of a directory.
struct GNLdapEntry {
  enum Kind : std::int32_t { kUser = 0, kGroup = 1, kOther = 2 };

  GBuffer dn;
  GBuffer name;     // GNLdapCommonName
  GBuffer account;  // GNLdapDomainAccount
  GBuffer mail;
  Kind kind = kOther;
};

// Looks up users and groups in an LDAP directory. Failures are GNExceptions that name the step, with the server's code
// and text. One thread uses it.
class GNLdapConnectionImp {
 public:
  static constexpr std::int32_t kSearchSeconds = 60;

  // In seconds, for every answer; at first that of a search.
  void SetTimeout(std::int32_t seconds) { timeout_ = seconds; }
  // The base is where searches begin; the server is asked for it when it is empty.
  void Configure(const GBuffer& server, std::int32_t port, std::int32_t protocolVersion, const GBuffer& user,
                 const GBuffer& password, const GBuffer& baseDN);
  // An empty text stands for the configured one. Without any text, a connection that stands is kept.
  void Bind(const GBuffer& user, const GBuffer& password);
  // In the order of the server. The filter is one of the standard's string form.
  GTable<GNLdapEntry> Search(const GBuffer& filter);
  void Unbind() { session_.reset(); }
  bool IsConnected() const { return session_ != nullptr; }

 private:
  struct CloseSession {
    void operator()(ldap* session) const;
  };
  struct Answer;

  [[noreturn]] void Fail(std::int32_t message, int result);
  Answer Ask(const std::string& base, int scope, const char* filter);

  std::string server_, user_, password_, baseDN_;
  std::int32_t port_ = 389, protocolVersion_ = 3, timeout_ = kSearchSeconds;
  std::unique_ptr<ldap, CloseSession> session_;
};

// The first part of a distinguished name where that is a "cn" and others follow: "CN=Smith\, John,OU=Staff" gives
// "Smith, John". Empty otherwise.
std::string GNLdapCommonName(std::string_view dn);
// With the first domain component: "Corp\jsmith". Empty when there is none.
std::string GNLdapDomainAccount(std::string_view dn, std::string_view account);
