/*
 * Gives protocols a plain byte stream over a non-blocking TCP socket. Connect lets a GNTransfer
 * open the connection, through a proxy if asked, and then works on its socket; Listen and Accept
 * use a socket of the stream's own. Read and Write try first and call Wait only when the socket
 * has nothing to give or take.
 */
#include "NetworkSupportLayer/transport/GNStream.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <utility>

#include "NetworkSupportLayer/transport/GNAbortSignal.h"
#include "NetworkSupportLayer/transport/GNError.h"

namespace {

// Whether the other side closed before or after our last words is chance.
std::int32_t ExplainBreak(int error) {
  // Taken out before FromSystem, which would give 10054 for both.
  return error == ECONNRESET || error == EPIPE ? +GNError::kDropped : GNError::FromSystem(error);
}

}  // namespace

std::string GNMakeURL(const char* scheme, const std::string& host, std::int32_t port) {
  // The colons of "::1" would be read as the start of a port, so it becomes "[::1]". A host
  // already in brackets stays as it is.
  const bool isBareIPv6 = host.find(':') != host.npos && host[0] != '[';
  const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
  char* text = nullptr;
  // Each of these characters would end the host or start another part of the URL, and a null
  // character would cut it short in c_str().
  if (host.empty() || host.find_first_of("/?#@ %\\") != host.npos || host.find('\0') != host.npos || port < 1 ||
      port > 0xFFFF || curl_url_set(parts.get(), CURLUPART_SCHEME, scheme, 0) != CURLUE_OK ||
      curl_url_set(parts.get(), CURLUPART_HOST, (isBareIPv6 ? "[" + host + "]" : host).c_str(), 0) != CURLUE_OK ||
      curl_url_set(parts.get(), CURLUPART_PORT, std::to_string(port).c_str(), 0) != CURLUE_OK ||
      curl_url_get(parts.get(), CURLUPART_URL, &text, 0) != CURLUE_OK)
    return "";
  // The text was allocated by libcurl, so curl_free has to release it.
  const std::unique_ptr<char, decltype(&curl_free)> url(text, curl_free);
  return url.get();
}

std::int32_t GNStream::Connect(const std::string& host, std::int32_t port, const GNProxy& proxy) {
  Close();
  const std::string url = GNMakeURL("http", host, port);
  if (url.empty()) return GNError::kServerName;
  connection_ = std::make_unique<GNTransfer>(url, "http", &abort_);
  // Run ends once the connection stands. No HTTP request goes to the server, so the scheme "http"
  // only serves to make a URL.
  connection_->Set(CURLOPT_CONNECT_ONLY, 1L);
  // Has an HTTP proxy open a tunnel by CONNECT, through which bytes of any protocol can pass.
  connection_->Set(CURLOPT_HTTPPROXYTUNNEL, 1L);
  connection_->SetProxy(proxy);
  if (const std::int32_t error = connection_->Run(timeout_); error != GNError::kNone) {
    Close();
    return error;
  }
  // Only borrowed: connection_ still owns the socket and must live as long as it is used.
  socket_ = connection_->GetSocket();
  return IsOpen() ? GNError::kNone : GNError::kOther;
}

void GNStream::Close() {
  // A socket that came from a transfer is closed by the transfer's destruction. Closing it here as
  // well could hit a descriptor that has been given out again.
  if (!connection_ && socket_ >= 0) close(socket_);
  connection_.reset();
  socket_ = -1;
}

// Binds to the local address of the other connection, which its server can evidently reach, with
// port 0 so that the system picks a free one. GetAddress(false, &port) then tells which.
std::int32_t GNStream::Listen(const GNStream& other) {
  Close();
  sockaddr_storage address{};
  socklen_t length = sizeof address;
  if (getsockname(other.socket_, reinterpret_cast<sockaddr*>(&address), &length) != 0)
    return GNError::FromSystem(errno);
  if (address.ss_family == AF_INET6) {
    reinterpret_cast<sockaddr_in6&>(address).sin6_port = 0;
  } else {
    reinterpret_cast<sockaddr_in&>(address).sin_port = 0;
  }
  socket_ = socket(address.ss_family, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  if (socket_ < 0 || bind(socket_, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(socket_, 1) != 0)
    return GNError::FromSystem(errno);
  return GNError::kNone;
}

// Takes the listener's place with the first caller that has the same host as the other stream's
// peer. The port is left out, as it may differ. After a stranger it listens again, with a fresh
// time-out.
std::int32_t GNStream::Accept(const GNStream& other) {
  for (;;) {
    if (const std::int32_t error = Wait(POLLIN); error != GNError::kNone) return error;
    const int caller = accept4(socket_, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
    if (caller < 0) return GNError::FromSystem(errno);
    // The caller has to stand in socket_ for GetAddress to look at it; the listener is kept aside
    // until the caller is known.
    const int listener = std::exchange(socket_, caller);
    if (GetAddress(true) == other.GetAddress(true)) {
      close(listener);
      return GNError::kNone;
    }
    close(std::exchange(socket_, listener));  // a stranger
  }
}

std::string GNStream::GetAddress(bool isPeer, std::int32_t* port) const {
  sockaddr_storage address{};
  socklen_t length = sizeof address;
  const auto generic = reinterpret_cast<sockaddr*>(&address);
  if ((isPeer ? getpeername(socket_, generic, &length) : getsockname(socket_, generic, &length)) != 0) return "";
  char host[NI_MAXHOST], service[NI_MAXSERV];
  // Numeric, so that no name lookup can block here or change the form of the address.
  if (getnameinfo(generic, length, host, sizeof host, service, sizeof service, NI_NUMERICHOST | NI_NUMERICSERV) != 0)
    return "";
  if (port) *port = std::atoi(service);
  return host;
}

// Waits for the socket and the abort signal together. A system signal that interrupts poll starts
// the wait anew with the full time-out.
std::int32_t GNStream::Wait(short event) const {
  pollfd waits[] = {{socket_, event, 0}, {abort_.GetDescriptor(), POLLIN, 0}};
  int ready;
  do {
    ready = poll(waits, 2, static_cast<int>(timeout_.count()));
  } while (ready < 0 && errno == EINTR);
  // Asked first, since the abort descriptor alone may have ended the poll. An error on the socket
  // counts as ready; the next recv or send then reports it.
  if (abort_.IsRaised()) return GNError::kAborted;
  return ready > 0 ? GNError::kNone : ready == 0 ? GNError::kTimeout : GNError::FromSystem(errno);
}

std::int32_t GNStream::Read(char* data, std::size_t size, std::size_t& count) {
  count = 0;
  while (IsOpen()) {
    if (abort_.IsRaised()) return GNError::kAborted;
    const ssize_t got = recv(socket_, data, size, 0);
    // Zero bytes are a success, too: the other side has finished sending.
    if (got >= 0) {
      count = static_cast<std::size_t>(got);
      return GNError::kNone;
    }
    if (errno == EINTR) continue;
    if (errno != EAGAIN && errno != EWOULDBLOCK) return ExplainBreak(errno);
    if (const std::int32_t error = Wait(POLLIN); error != GNError::kNone) return error;
  }
  return GNError::kNotConnected;
}

std::int32_t GNStream::Write(const char* data, std::size_t size) {
  while (IsOpen()) {
    if (size == 0) return GNError::kNone;
    if (abort_.IsRaised()) return GNError::kAborted;
    // Without the flag, writing to a closed connection would raise SIGPIPE and by default end the
    // process.
    const ssize_t sent = send(socket_, data, size, MSG_NOSIGNAL);
    if (sent >= 0) {
      // send may take only a part: of 10 bytes with 4 sent, the next turn offers the other 6.
      data += sent;
      size -= static_cast<std::size_t>(sent);
      continue;
    }
    if (errno == EINTR) continue;
    if (errno != EAGAIN && errno != EWOULDBLOCK) return ExplainBreak(errno);
    if (const std::int32_t error = Wait(POLLOUT); error != GNError::kNone) return error;
  }
  return GNError::kNotConnected;
}
