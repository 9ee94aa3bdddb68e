#include "PDFObjectActions/checks/annotations/GOVCheckURL.h"

#include <cctype>

#include "EncryptionLayer/GUserSecret.h"
#include "NetworkSupportLayer/transport/GNError.h"
#include "NetworkSupportLayer/transport/GNTransfer.h"
#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

constexpr const char* kJudgedProtocols = "http,https,ftp,ftps";
constexpr std::chrono::seconds kIdleTimeout{10};
constexpr long kRequestSeconds = 30;
constexpr std::int32_t kProxyPasswordTag = 5;

// An address without a scheme is one of the web; "host:80" has none.
bool IsJudged(const GBuffer& url) {
  const std::string_view text = url.View();
  const std::size_t colon = text.find(':');
  if (colon == text.npos || text.find_first_of("/?#") < colon) return true;
  if (colon + 1 < text.size() && std::isdigit(static_cast<unsigned char>(text[colon + 1]))) return true;
  std::string scheme;
  for (const char letter : text.substr(0, colon))
    scheme += static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
  return scheme == "http" || scheme == "https" || scheme == "ftp" || scheme == "ftps";
}

}  // namespace

GOVCheckURL::GOVCheckURL()
    : GOVClass({.id = 4762,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}) {
  Ready();
}

void GOVCheckURL::UseProxy(const GString& server, std::int32_t port, const GString& user, const GString& password) {
  useProxy_ = true;
  proxy_ = server;
  proxyPort_ = port;
  proxyUser_ = user;
  proxyPassword_ = password;
  Ready();
}

// The password is stored as an array with the guarded bytes. Older settings have it as a plain text.
void GOVCheckURL::Fields(GOVFields& f) {
  f("UseProxy", 1, useProxy_);
  f("ProxyServerAddress", 2, proxy_);
  f("ProxyPortNumber", 3, proxyPort_);
  f("ProxyUser", 4, proxyUser_);
  f("ProxyPassword", proxyPassword_);
  if (f.IsWriting() && !proxyPassword_.IsEmpty()) {
    GSettingsStore& store = f.GetTarget();
    const GAArray guarded(store.GetDoc());
    guarded.Append(store.MakeByteStringValue(GGuardSecret(GBuffer(proxyPassword_.ToUTF8()))));
    store.PutObject(kProxyPasswordTag, guarded);
  }
  if (!f.IsReading()) return;
  GAObject stored;
  if (f.GetSource().GetObject(kProxyPasswordTag, stored) && stored.Is(kGAArray)) {
    GBuffer guarded, secret;
    GSettingsStore::ReadBytes(GAArray::FromObject(stored).GetAt(0), guarded);
    GRevealSecret(guarded, secret);
    proxyPassword_ = GString::FromUTF8(secret.View());
  } else {
    f(kProxyPasswordTag, proxyPassword_);
  }
}

void GOVCheckURL::CheckAnnotation(GOAnnotation& annotation) {
  const auto* link = dynamic_cast<const GOAnnotLink*>(&annotation);
  GADict action;
  if (!link || link->GetExternalLinkType() != GOAnnotLink::kURI || !link->GetAction(action)) return;
  const GBuffer url = action.GetString("URI"_name).GetBytes();
  if (!IsJudged(url)) return;
  const auto [answer, isNew] = answers_->try_emplace(url, true);
  if (isNew) answer->second = IsReachable(url);
  if (!answer->second) Finding().Value("BadURL", url);
}

bool GOVCheckURL::IsReachable(const GBuffer& url) const {
  GNTransfer request(url.ToStdString(), kJudgedProtocols);
  request.Set(CURLOPT_NOBODY, 1L);
  request.Set(CURLOPT_TIMEOUT, kRequestSeconds);
  if (useProxy_) {
    request.SetProxy({GNProxy::kHTTP, proxy_.ToUTF8(), proxyUser_.ToUTF8(), proxyPassword_.ToUTF8(), proxyPort_});
  }
  return request.Run(kIdleTimeout) == GNError::kNone;
}

const GOVRegistration<GOVCheckURL> kRegisterCheckURL;
