#pragma once

#include <unordered_map>

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports links to web addresses that can't be reached. It asks the servers, so it belongs into no run over documents
// whose addresses must not be called. Addresses that are neither web nor FTP ones are passed over.
class GOVCheckURL final : public GOVClass<GOVCheckURL, GOVDefaultCheck> {
 public:
  GOVCheckURL();
  // An empty user needs no password.
  void UseProxy(const GString& server, std::int32_t port, const GString& user = {}, const GString& password = {});

  void BeginRun() override { answers_.Reset(); }
  void CheckAnnotation(GOAnnotation& annotation) override;

 private:
  void Fields(GOVFields& f) override;
  bool IsReachable(const GBuffer& url) const;

  static inline const GText kName{473810, "Check if URLs in Link Annotations are valid"};
  static inline const GText kFinding{4310920, "A link annotation uses URL %BadURL% that cannot be reached"};

  bool useProxy_ = false;
  GString proxy_;
  std::int32_t proxyPort_ = 0;
  GString proxyUser_, proxyPassword_;
  GOVWork<std::unordered_map<GBuffer, bool>> answers_;  // of this run
};
