#pragma once

#include <chrono>
#include <string>
#include <unordered_map>
#include <vector>

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports links to web addresses that can't be reached. It asks the servers, so it belongs into no run over documents
// whose addresses must not be called. Addresses that are neither web nor FTP ones are passed over. The servers of a
// page are asked side by side, and one that keeps silent no more than twice; after some minutes of waiting the rest are
// failures.
class GOVCheckURL final : public GOVClass<GOVCheckURL, GOVDefaultCheck> {
 public:
  GOVCheckURL();
  // An empty user needs no password.
  void UseProxy(const GString& server, std::int32_t port, const GString& user = {}, const GString& password = {});

  void BeginRun() override { work_.Reset(); }
  void CheckAnnotation(GOAnnotation& annotation) override;

 private:
  struct Work {
    std::unordered_map<GBuffer, bool> answers;      // by address
    std::unordered_map<std::string, int> silences;  // of hosts that never answered
    std::chrono::steady_clock::duration waited{};
  };
  void Fields(GOVFields& f) override;
  GString GetSought() const override { return {}; }  // it only has those for the proxy, and its password
  std::vector<GBuffer> CollectUnknown(const GBuffer& url) const;
  void AskServers(const std::vector<GBuffer>& urls);
  std::int32_t Ask(const std::string& url) const;

  static inline const GText kName{473810, "Check if URLs in Link Annotations are valid"};
  static inline const GText kFinding{4310920, "A link annotation uses URL %BadURL% that cannot be reached"};
  static inline const GText kGivenUp{10100007, "Too many servers keep silent; this address was not tried"};

  bool useProxy_ = false;
  GString proxy_;
  std::int32_t proxyPort_ = 0;
  GString proxyUser_, proxyPassword_;
  GOVWork<Work> work_;
};
