#pragma once

#include <cstdint>
#include <memory>
#include <string>

class GNFtpConnectionImp;
class GNHTTPImp;
class GNLdapConnectionImp;
class GNSendEmailImp;
class PNMacMessageSendBroadCastImp;

// Makes whatever speaks to the network by a protocol. The caller owns what it gets.
class GNFactory {
 public:
  virtual ~GNFactory() = default;
  virtual std::unique_ptr<GNFtpConnectionImp> CreateFtpConnection() = 0;
  virtual std::unique_ptr<GNLdapConnectionImp> CreateLdapConnection() = 0;
  virtual std::unique_ptr<GNSendEmailImp> CreateSendEmail() = 0;
  virtual std::unique_ptr<GNHTTPImp> CreateHTTP(bool withUpload) = 0;
  static constexpr const char* kLocalNetwork = "255.255.255.255";
  virtual std::unique_ptr<PNMacMessageSendBroadCastImp> CreateBroadcastMessenger(
      std::uint16_t port, const std::string& address = kLocalNetwork) = 0;
};

// The one in use; null while the network is not started.
GNFactory* GNGetFactory();
void GNSetFactory(std::unique_ptr<GNFactory> factory);

// Over libcurl, libldap and sockets. Each function throws 10111146 when libcurl can't work.
class GNIPWorksFactory final : public GNFactory {
 public:
  std::unique_ptr<GNFtpConnectionImp> CreateFtpConnection() override;
  std::unique_ptr<GNLdapConnectionImp> CreateLdapConnection() override;
  std::unique_ptr<GNSendEmailImp> CreateSendEmail() override;
  std::unique_ptr<GNHTTPImp> CreateHTTP(bool withUpload) override;
  std::unique_ptr<PNMacMessageSendBroadCastImp> CreateBroadcastMessenger(std::uint16_t port,
                                                                         const std::string& address) override;
};
