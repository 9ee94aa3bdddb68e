#pragma once

#include <curl/curl.h>

#include <chrono>
#include <cstdint>
#include <exception>
#include <functional>
#include <string>
#include <string_view>

class GNAbortSignal;

struct GNProxy {
  enum Type { kNone, kHTTP, kSocks4, kSocks5 };

  Type type = kNone;
  std::string host, user, password;
  std::int32_t port = 0;
};

// One request over libcurl, for all protocols: it blocks its caller, ends when nothing moves for the time-out, and is
// woken at once by the abort signal. It uses no signals, and no proxy but the one given. Servers must have a
// certificate that an authority of the system vouches for, or one of the file that SSL_CERT_FILE names. What a callback
// throws comes out of Run.
class GNTransfer {
 public:
  static constexpr std::chrono::seconds kDefaultTimeout{60};

  // "http,https": the only schemes that this address and all that it redirects to may have.
  GNTransfer(const std::string& url, const char* schemes, const GNAbortSignal* abort = nullptr);
  GNTransfer(const GNTransfer&) = delete;
  GNTransfer& operator=(const GNTransfer&) = delete;
  ~GNTransfer();

  // False when libcurl can't work in this process.
  static bool Start();

  // Options that are the protocol's own. Texts are copied, lists are not.
  template <class Value>
  void Set(CURLoption option, Value value) {
    if (handle_ && curl_easy_setopt(handle_, option, value) != CURLE_OK) refusedOption_ = true;
  }
  void Set(CURLoption option, const std::string& text) { Set(option, text.c_str()); }
  void SetProxy(const GNProxy& proxy);
  void AddHeader(const std::string& line);
  // An empty form, to be filled and then set; the transfer owns it.
  curl_mime* MakeForm();

  std::function<void(std::string_view)> onBody;
  std::function<void(std::string_view)> onHeader;  // a line without its end
  // Fills up to that many bytes of what is sent; 0 at the end.
  std::function<std::size_t(char*, std::size_t)> onSource;
  // Begins the source anew, for a server that first wants to know who sends.
  std::function<void()> onRewind;
  // The dialogue, a line a call and in the clear: whoever keeps it masks what is secret.
  std::function<void(bool isSent, std::string_view)> onTrail;
  // Bytes moved and, where it is known, how many there will be.
  std::function<void(std::int64_t done, std::int64_t total)> onProgress;

  // A GNError. A zero time-out stands for the default.
  std::int32_t Run(std::chrono::milliseconds idleTimeout = kDefaultTimeout);

  // After Run.
  std::int32_t GetStatus() const;  // the server's last reply code
  const char* GetErrorText() const { return errorText_; }
  bool HasConnected() const;
  // The connection of a transfer that only connects, open as long as this object.
  curl_socket_t GetSocket() const;

 private:
  static std::size_t Write(char* data, std::size_t size, std::size_t count, void* self);
  static std::size_t Header(char* data, std::size_t size, std::size_t count, void* self);
  static std::size_t Read(char* data, std::size_t size, std::size_t count, void* self);
  static int Seek(void* self, curl_off_t offset, int origin);
  static int Progress(void* self, curl_off_t total, curl_off_t done, curl_off_t sendTotal, curl_off_t sent);
  static int Trail(CURL*, curl_infotype type, char* data, std::size_t length, void* self);
  // Keeps what the action throws; false when it threw.
  template <class Action>
  bool Guard(Action action);

  CURL* handle_;
  CURLM* group_;
  curl_slist* headers_ = nullptr;
  curl_mime* form_ = nullptr;
  const GNAbortSignal* abort_;
  char errorText_[CURL_ERROR_SIZE] = "";
  bool refusedOption_ = false;
  std::chrono::steady_clock::time_point lastMove_;
  std::int64_t moved_ = 0;
  std::exception_ptr thrown_;
};
