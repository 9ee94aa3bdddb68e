/*
 * Keeps the process's one factory and makes the protocol clients. The Create functions all go
 * through Make, which starts libcurl first, so no client is built when that fails.
 */
#include "NetworkSupportLayer/module/GNFactory.h"

#include "NetworkSupportLayer/ftp/GNIPWorksFTPConnectionImp.h"
#include "NetworkSupportLayer/http/GNHTTPImp.h"
#include "NetworkSupportLayer/ldap/GNLdapConnectionImp.h"
#include "NetworkSupportLayer/mail/GNSendEmailImp.h"
#include "NetworkSupportLayer/module/GNException.h"
#include "NetworkSupportLayer/transport/GNTransfer.h"
#include "NetworkSupportLayer/udp/GNUDPEndpoints.h"

namespace {

// On the heap and not deleted at exit, so that it can still be used while other static objects are
// destroyed. Setting null is what frees the factory.
std::unique_ptr<GNFactory>& Installed() {
  static auto& factory = *new std::unique_ptr<GNFactory>;
  return factory;
}

template <class Kind, class... Arguments>
std::unique_ptr<Kind> Make(Arguments... arguments) {
  // Start does its work once and remembers the result, so asking before each object costs little.
  if (!GNTransfer::Start()) throw GNException(GNCode::kNotStarted);
  return std::make_unique<Kind>(arguments...);
}

}  // namespace

GNFactory* GNGetFactory() { return Installed().get(); }
// Destroys the factory before it; pointers that GNGetFactory gave out earlier are then invalid.
void GNSetFactory(std::unique_ptr<GNFactory> factory) { Installed() = std::move(factory); }

std::unique_ptr<GNFtpConnectionImp> GNIPWorksFactory::CreateFtpConnection() {
  return Make<GNIPWorksFTPConnectionImp>();
}

std::unique_ptr<GNLdapConnectionImp> GNIPWorksFactory::CreateLdapConnection() { return Make<GNLdapConnectionImp>(); }
std::unique_ptr<GNSendEmailImp> GNIPWorksFactory::CreateSendEmail() { return Make<GNSendEmailImp>(); }
std::unique_ptr<GNHTTPImp> GNIPWorksFactory::CreateHTTP(bool withUpload) { return Make<GNHTTPImp>(withUpload); }
std::unique_ptr<PNMacMessageSendBroadCastImp> GNIPWorksFactory::CreateBroadcastMessenger(std::uint16_t port,
                                                                                         const std::string& address) {
  return Make<PNMacMessageSendBroadCastImp>(port, address);
}
