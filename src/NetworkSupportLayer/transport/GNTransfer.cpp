/*
 * Runs one libcurl easy handle in a multi handle of its own, so that the waiting happens here and
 * can end by an abort signal or for lack of movement. Callers set options, headers and form before
 * Run, which drives the transfer to its end. Meanwhile libcurl calls the static functions, which
 * find their object by `self` and call its handlers through Guard. An exception from a handler
 * waits in thrown_ until Run throws it again, because it must not pass through C code.
 */
#include "NetworkSupportLayer/transport/GNTransfer.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "NetworkSupportLayer/transport/GNAbortSignal.h"
#include "NetworkSupportLayer/transport/GNError.h"

bool GNTransfer::Start() {
  // A static is initialised once, even with several threads. A failed start is remembered and not
  // tried again.
  static const bool works = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
  return works;
}

GNTransfer::GNTransfer(const std::string& url, const char* schemes, const GNAbortSignal* abort)
    : handle_(Start() ? curl_easy_init() : nullptr), group_(curl_multi_init()), abort_(abort) {
  Set(CURLOPT_PROTOCOLS_STR, schemes);
  // Holds redirects to the same schemes, so that a server can't lead the transfer to another
  // protocol.
  Set(CURLOPT_REDIR_PROTOCOLS_STR, schemes);
  Set(CURLOPT_URL, url);
  // Keeps libcurl from using signals for time-outs, which doesn't go together with threads.
  Set(CURLOPT_NOSIGNAL, 1L);
  // An empty text, unlike none, makes libcurl ignore the proxy variables of the environment; the
  // next line does the same for the exceptions from a proxy.
  Set(CURLOPT_PROXY, "");
  Set(CURLOPT_NOPROXY, "");
  Set(CURLOPT_ERRORBUFFER, errorText_);
  Set(CURLOPT_WRITEFUNCTION, Write);
  Set(CURLOPT_WRITEDATA, this);
  Set(CURLOPT_HEADERFUNCTION, Header);
  Set(CURLOPT_HEADERDATA, this);
  Set(CURLOPT_READFUNCTION, Read);
  Set(CURLOPT_READDATA, this);
  Set(CURLOPT_SEEKFUNCTION, Seek);
  Set(CURLOPT_SEEKDATA, this);
  Set(CURLOPT_XFERINFOFUNCTION, Progress);
  Set(CURLOPT_XFERINFODATA, this);
  // Without this libcurl would not call Progress at all.
  Set(CURLOPT_NOPROGRESS, 0L);
  Set(CURLOPT_BUFFERSIZE, 512L * 1024);
  if (const char* authorities = std::getenv("SSL_CERT_FILE"); authorities && *authorities) {
    Set(CURLOPT_CAINFO, authorities);
  }
}

GNTransfer::~GNTransfer() {
  // The easy handle leaves the group and goes first, as it still refers to the form and the
  // headers.
  if (handle_ && group_) curl_multi_remove_handle(group_, handle_);
  curl_easy_cleanup(handle_);
  curl_mime_free(form_);
  curl_multi_cleanup(group_);
  curl_slist_free_all(headers_);
}

void GNTransfer::SetProxy(const GNProxy& proxy) {
  if (proxy.type == GNProxy::kNone) return;
  Set(CURLOPT_PROXY, proxy.host);
  Set(CURLOPT_PROXYPORT, static_cast<long>(proxy.port));
  // The 4A and HOSTNAME kinds let the proxy resolve the server's name, so it need not be known on
  // this machine.
  Set(CURLOPT_PROXYTYPE, static_cast<long>(proxy.type == GNProxy::kSocks4   ? CURLPROXY_SOCKS4A
                                           : proxy.type == GNProxy::kSocks5 ? CURLPROXY_SOCKS5_HOSTNAME
                                                                            : CURLPROXY_HTTP));
  if (proxy.user.empty()) return;
  Set(CURLOPT_PROXYUSERNAME, proxy.user);
  Set(CURLOPT_PROXYPASSWORD, proxy.password);
}

void GNTransfer::AddHeader(const std::string& line) {
  // The append answers null when memory runs out and leaves the old list intact; assigning that
  // directly would lose the list.
  if (curl_slist* longer = curl_slist_append(headers_, line.c_str())) headers_ = longer;
}

curl_mime* GNTransfer::MakeForm() {
  // Each transfer has one form: a second call makes the pointer from the first one invalid.
  curl_mime_free(form_);
  return form_ = curl_mime_init(handle_);
}

std::int32_t GNTransfer::Run(std::chrono::milliseconds idleTimeout) {
  if (!handle_ || !group_) return GNError::kOther;
  if (refusedOption_) return GNError::kScheme;
  if (idleTimeout.count() <= 0) idleTimeout = kDefaultTimeout;
  if (headers_) Set(CURLOPT_HTTPHEADER, headers_);
  // What the dialogue tells counts as movement, so it is always followed.
  Set(CURLOPT_DEBUGFUNCTION, Trail);
  Set(CURLOPT_DEBUGDATA, this);
  Set(CURLOPT_VERBOSE, 1L);
  Set(CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(idleTimeout.count()));
  // In whole seconds and above the idle time-out, 1500 ms giving 2 s and 60 s giving 61 s, so that
  // the check in the loop comes first.
  Set(CURLOPT_SERVER_RESPONSE_TIMEOUT, static_cast<long>(idleTimeout.count() / 1000 + 1));
  lastMove_ = std::chrono::steady_clock::now();
  curl_multi_add_handle(group_, handle_);

  CURLcode result = CURLE_OK;
  for (int running = 1; running > 0;) {
    if (curl_multi_perform(group_, &running) != CURLM_OK) return GNError::kOther;
    int waiting;
    // There is a message only when the transfer has ended; until then the result stays as it was.
    if (const CURLMsg* message = curl_multi_info_read(group_, &waiting)) result = message->data.result;
    // Before any return that follows, so that the caller gets the handler's exception and not the
    // libcurl error which it caused.
    if (thrown_) std::rethrow_exception(std::exchange(thrown_, nullptr));
    if (running == 0) break;
    if (abort_ && abort_->IsRaised()) return GNError::kAborted;
    // Callbacks push lastMove_ forward during curl_multi_perform, so this is the time since the
    // last movement, not since the start. Rounding up keeps a rest of 0.4 ms at 1 and doesn't end
    // the wait too early.
    const auto left =
        std::chrono::ceil<std::chrono::milliseconds>(lastMove_ + idleTimeout - std::chrono::steady_clock::now());
    if (left.count() <= 0) return GNError::kTimeout;
    // Wakes the poll as soon as the signal is raised; without a signal, the count of 0 below
    // leaves this entry out.
    curl_waitfd signal{abort_ ? abort_->GetDescriptor() : -1, CURL_WAIT_POLLIN, 0};
    curl_multi_poll(group_, &signal, abort_ ? 1 : 0, static_cast<int>(std::min<std::int64_t>(left.count(), 1000)),
                    nullptr);
  }
  // An abort raised during the last step still wins over the result.
  if (abort_ && abort_->IsRaised()) return GNError::kAborted;
  long systemError = 0;
  curl_easy_getinfo(handle_, CURLINFO_OS_ERRNO, &systemError);
  return GNError::FromCurl(result, systemError);
}

std::int32_t GNTransfer::GetStatus() const {
  long status = 0;
  if (handle_) curl_easy_getinfo(handle_, CURLINFO_RESPONSE_CODE, &status);
  return static_cast<std::int32_t>(status);
}

bool GNTransfer::HasConnected() const {
  // Stays 0 until a connection stands, which tells a failure to connect from a later one.
  curl_off_t microseconds = 0;
  if (handle_) curl_easy_getinfo(handle_, CURLINFO_CONNECT_TIME_T, &microseconds);
  return microseconds > 0;
}

curl_socket_t GNTransfer::GetSocket() const {
  curl_socket_t socket = CURL_SOCKET_BAD;
  if (handle_) curl_easy_getinfo(handle_, CURLINFO_ACTIVESOCKET, &socket);
  return socket;
}

template <class Action>
bool GNTransfer::Guard(Action action) {
  if (thrown_) return false;
  try {
    action();
    return true;
  } catch (...) {
    thrown_ = std::current_exception();
    return false;
  }
}

std::size_t GNTransfer::Write(char* data, std::size_t size, std::size_t count, void* self) {
  auto& transfer = *static_cast<GNTransfer*>(self);
  const std::size_t length = size * count;
  const bool taken = transfer.Guard([&] {
    if (transfer.onBody) transfer.onBody({data, length});
  });
  // One more than the length is wrong even for an empty piece, where 0 would count as success.
  return taken ? length : length + 1;  // not the length: an error
}

std::size_t GNTransfer::Header(char* data, std::size_t size, std::size_t count, void* self) {
  auto& transfer = *static_cast<GNTransfer*>(self);
  const std::size_t length = size * count;
  std::string_view line(data, length);
  while (!line.empty() && (line.back() == '\r' || line.back() == '\n')) line.remove_suffix(1);
  const bool taken = transfer.Guard([&] {
    // The blank line that ends the headers arrives here as an empty view.
    if (transfer.onHeader) transfer.onHeader(line);
  });
  return taken ? length : length + 1;
}

std::size_t GNTransfer::Read(char* data, std::size_t size, std::size_t count, void* self) {
  auto& transfer = *static_cast<GNTransfer*>(self);
  // Without onSource it stays 0, which tells libcurl that the upload is at its end.
  std::size_t length = 0;
  const bool given = transfer.Guard([&] {
    if (transfer.onSource) length = transfer.onSource(data, size * count);
  });
  return given ? length : CURL_READFUNC_ABORT;
}

int GNTransfer::Seek(void* self, curl_off_t offset, int origin) {
  auto& transfer = *static_cast<GNTransfer*>(self);
  // Only going back to the start is possible, as when libcurl has to send the same data again.
  if (offset != 0 || origin != SEEK_SET || !transfer.onRewind) return CURL_SEEKFUNC_CANTSEEK;
  return transfer.Guard(transfer.onRewind) ? CURL_SEEKFUNC_OK : CURL_SEEKFUNC_FAIL;
}

int GNTransfer::Progress(void* self, curl_off_t total, curl_off_t done, curl_off_t sendTotal, curl_off_t sent) {
  auto& transfer = *static_cast<GNTransfer*>(self);
  // libcurl also calls when nothing has moved. Counting those calls as movement would keep the
  // idle time-out from ever ending the transfer.
  if (transfer.moved_ == done + sent) return 0;
  transfer.moved_ = done + sent;
  transfer.lastMove_ = std::chrono::steady_clock::now();
  // Until the first byte of body arrives, the upload is what is reported; from then on, the
  // download.
  const bool isSending = done == 0;
  return transfer.Guard([&] {
    if (transfer.onProgress) transfer.onProgress(isSending ? sent : done, isSending ? sendTotal : total);
  })
             ? 0
             : 1;
}

int GNTransfer::Trail(CURL*, curl_infotype type, char* data, std::size_t length, void* self) {
  auto& transfer = *static_cast<GNTransfer*>(self);
  // Text is libcurl's own remark and not traffic, so it doesn't put off the time-out.
  if (type != CURLINFO_TEXT) transfer.lastMove_ = std::chrono::steady_clock::now();
  if (!transfer.onTrail || (type != CURLINFO_HEADER_IN && type != CURLINFO_HEADER_OUT)) return 0;
  // One piece may hold several lines: "250-SIZE\r\n250 OK\r\n" becomes two calls without line
  // ends.
  transfer.Guard([&] {
    for (std::string_view rest(data, length); !rest.empty();) {
      const std::size_t end = std::min(rest.find('\n'), rest.size());
      std::string_view line = rest.substr(0, end);
      if (line.ends_with('\r')) line.remove_suffix(1);
      if (!line.empty()) transfer.onTrail(type == CURLINFO_HEADER_OUT, line);
      // The last line may lack its line feed; then end + 1 lies beyond the rest, and remove_prefix
      // must not go that far.
      rest.remove_prefix(std::min(end + 1, rest.size()));
    }
  });
  return 0;
}
