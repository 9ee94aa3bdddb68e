#include "PDFObjectActions/checks/annotations/GOVCheckURL.h"

#include <cctype>

#include <curl/curl.h>

#include "EncryptionLayer/GUserSecret.h"
#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

constexpr const char* kJudgedProtocols = "http,https,ftp,ftps";
constexpr long kConnectSeconds = 10, kRequestSeconds = 30;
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

std::size_t DropBytes(char*, std::size_t size, std::size_t count, void*) { return size * count; }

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
  const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> request(curl_easy_init(), curl_easy_cleanup);
  if (!request) return false;
  curl_easy_setopt(request.get(), CURLOPT_URL, url.ToStdString().c_str());
  curl_easy_setopt(request.get(), CURLOPT_PROTOCOLS_STR, kJudgedProtocols);
  curl_easy_setopt(request.get(), CURLOPT_REDIR_PROTOCOLS_STR, kJudgedProtocols);
  curl_easy_setopt(request.get(), CURLOPT_NOBODY, 1L);
  curl_easy_setopt(request.get(), CURLOPT_WRITEFUNCTION, DropBytes);
  curl_easy_setopt(request.get(), CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(request.get(), CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
  curl_easy_setopt(request.get(), CURLOPT_TIMEOUT, kRequestSeconds);
  if (useProxy_) {
    curl_easy_setopt(request.get(), CURLOPT_PROXY, proxy_.ToUTF8().c_str());
    curl_easy_setopt(request.get(), CURLOPT_PROXYPORT, static_cast<long>(proxyPort_));
    if (!proxyUser_.IsEmpty()) {
      curl_easy_setopt(request.get(), CURLOPT_PROXYUSERNAME, proxyUser_.ToUTF8().c_str());
      curl_easy_setopt(request.get(), CURLOPT_PROXYPASSWORD, proxyPassword_.ToUTF8().c_str());
    }
  }
  return curl_easy_perform(request.get()) == CURLE_OK;
}

const GOVRegistration<GOVCheckURL> kRegisterCheckURL;
