/*
 * Asks servers whether the addresses of link annotations can be reached. CheckAnnotation looks an
 * address up among the known answers; if it is new, CollectUnknown gathers the open addresses of
 * the page, and AskServers requests them in batches of threads. Answers, silent hosts and the time
 * waited are kept in work_ until BeginRun clears them, so a known address is not asked again. Once
 * the time is used up, an address without an answer raises an exception instead of a finding.
 */
#include "PDFObjectActions/checks/annotations/GOVCheckURL.h"

#include <cctype>
#include <climits>
#include <system_error>
#include <thread>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "EncryptionLayer/GUserSecret.h"
#include "NetworkSupportLayer/transport/GNError.h"
#include "NetworkSupportLayer/transport/GNTransfer.h"
#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

// IsJudged has the same four schemes. One added here only would never get as far as a request.
constexpr const char* kJudgedProtocols = "http,https,ftp,ftps";
constexpr std::chrono::seconds kIdleTimeout{10};
constexpr long kRequestSeconds = 30;
// Limits the summed time of the batches. It is tested before a batch and not within one, so the
// total can pass it by the length of a batch.
constexpr std::chrono::minutes kLongestWait{3};
constexpr std::size_t kAtOnce = 16;
constexpr int kMostSilences = 2;
constexpr std::int32_t kProxyPasswordTag = 5;

// As browsers read it: people paste addresses with blanks and line ends.
std::string GetAddress(GBuffer url) {
  // Zeros go before the trailing white space, which may stand in front of them. Inside the address
  // a blank becomes %20 and other white space is dropped: "a b", a line end and "c" give "a%20bc".
  TrimTrailingWhiteSpace(TrimTrailingZeros(TrimLeadingWhiteSpace(url), false));
  std::string address;
  for (const char letter : url.View()) {
    if (letter == ' ') {
      address += "%20";
    } else if (!IsWhiteSpace(letter)) {
      address += letter;
    }
  }
  return address;
}

// An address without a scheme is one of the web; "host:80" has none.
bool IsJudged(const std::string& text) {
  const std::size_t colon = text.find(':');
  // A colon behind the start of a path, query or fragment belongs to no scheme: "a.com/x:y" has
  // its slash at 5 and its colon at 7.
  if (colon == text.npos || text.find_first_of("/?#") < colon) return true;
  // The cast is needed because isdigit is undefined for negative values, which a plain char can
  // have.
  if (colon + 1 < text.size() && std::isdigit(static_cast<unsigned char>(text[colon + 1]))) return true;
  std::string scheme;
  for (const char letter : text.substr(0, colon))
    scheme += static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
  return scheme == "http" || scheme == "https" || scheme == "ftp" || scheme == "ftps";
}

// Empty for an annotation without such an address.
GBuffer GetJudgedURL(const GOAnnotation& annotation) {
  const auto* link = dynamic_cast<const GOAnnotLink*>(&annotation);
  GADict action;
  if (!link || link->GetExternalLinkType() != GOAnnotLink::kURI || !link->GetAction(action)) return {};
  const GBuffer url = action.GetString("URI"_name).GetBytes();
  // Returns the bytes as they stand in the document, since they are the key of the answers and the
  // text in the finding. An empty URI passes IsJudged, but comes back empty and so counts as none.
  return IsJudged(GetAddress(url)) ? url : GBuffer();
}

// With the scheme and the port: each is another server.
std::string GetHost(const std::string& url) {
  const std::size_t scheme = url.find("://");
  return url.substr(0, url.find_first_of("/?#", scheme == url.npos ? 0 : scheme + 3));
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
    // The array is what tells guarded bytes from a plain text when the settings are read.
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
  const GBuffer url = GetJudgedURL(annotation);
  if (url.IsEmpty()) return;
  const std::unordered_map<GBuffer, bool>& answers = work_->answers;
  // After the limit no more servers are asked, but known answers still count.
  if (!answers.contains(url) && work_->waited < kLongestWait) AskServers(CollectUnknown(url));
  const auto answer = answers.find(url);
  // The address is first in the list for AskServers, so its first batch settles it. It is missing
  // here only if the time was used up before.
  if (answer == answers.end()) throw GLngException(GLngMessage(kGivenUp));
  if (!answer->second) Finding().Value("BadURL", url);
}

// This address first, and then the others of its page.
std::vector<GBuffer> GOVCheckURL::CollectUnknown(const GBuffer& url) const {
  std::vector<GBuffer> urls{url};
  // The empty buffer counts as seen from the start, which skips annotations without a judged
  // address.
  std::unordered_set<GBuffer> seen{url, GBuffer()};
  GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page) return urls;
  for (const GSharedObject<GOAnnotation>& annotation : page->GetAnnotations()) {
    try {
      const GBuffer other = GetJudgedURL(*annotation);
      if (seen.insert(other).second && !work_->answers.contains(other)) urls.push_back(other);
    } catch (const GException&) {  // it fails in its own turn
    }
  }
  return urls;
}

void GOVCheckURL::AskServers(const std::vector<GBuffer>& urls) {
  struct Question {
    GBuffer url;
    std::string text, host;
    std::int32_t error = GNError::kNone;
  };
  // The inner loop moves next on, so 40 addresses of hosts not given up make batches of 16, 16 and
  // 8.
  for (std::size_t next = 0; next < urls.size() && work_->waited < kLongestWait;) {
    const GProgressScope progress(0);
    std::vector<Question> questions;
    for (; next < urls.size() && questions.size() < kAtOnce; ++next) {
      const std::string text = GetAddress(urls[next]), host = GetHost(text);
      const auto silences = work_->silences.find(host);
      // The addresses of a host that was given up fail without a request and so cost no waiting
      // time.
      if (silences != work_->silences.end() && silences->second >= kMostSilences) {
        work_->answers[urls[next]] = false;
      } else {
        questions.push_back({urls[next], text, host});
      }
    }
    const auto start = std::chrono::steady_clock::now();
    std::vector<std::thread> others;
    // With room for all, emplace_back does not reallocate, so once threads are running only the
    // start of another can fail.
    others.reserve(questions.size());
    for (Question& question : questions) {
      // Each thread writes to its own question only, and the vector does not grow while they run,
      // so the references stay valid. The errors are read after the join.
      const auto ask = [this, &question] { question.error = Ask(question.text); };
      try {
        others.emplace_back(ask);
      } catch (const std::system_error&) {  // the machine has no thread to give
        ask();
      }
    }
    for (std::thread& other : others) other.join();
    // This is the time of the whole batch, not the sum of its requests: 16 that take 10 seconds
    // side by side add about 10.
    work_->waited += std::chrono::steady_clock::now() - start;
    for (const Question& question : questions) {
      work_->answers[question.url] = question.error == GNError::kNone;
      int& silences = work_->silences[question.host];
      // One answer shows that the host is there, however slow some of its pages are.
      silences = question.error == GNError::kTimeout ? silences + 1 : INT_MIN / 2;
    }
  }
}

// Answers a GNError.
std::int32_t GOVCheckURL::Ask(const std::string& url) const {
  GNTransfer request(url, kJudgedProtocols);
  // Leaves out the content, which is not needed to learn whether the address answers.
  request.Set(CURLOPT_NOBODY, 1L);
  // Bounds the whole transfer, besides the idle time given to Run. A server that sends a little
  // now and then would otherwise hold up its batch, as the join waits for the slowest.
  request.Set(CURLOPT_TIMEOUT, kRequestSeconds);
  if (useProxy_) {
    request.SetProxy({GNProxy::kHTTP, proxy_.ToUTF8(), proxyUser_.ToUTF8(), proxyPassword_.ToUTF8(), proxyPort_});
  }
  return request.Run(kIdleTimeout);
}

const GOVRegistration<GOVCheckURL> kRegisterCheckURL;
