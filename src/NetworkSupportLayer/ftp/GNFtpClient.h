#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "NetworkSupportLayer/transport/GNAbortSignal.h"
#include "NetworkSupportLayer/transport/GNStream.h"

// Speaks FTP: one kept session, its commands and the transfers beside it. All operations answer a GNError; when that is
// kFtpReply, the last reply tells more. A session that lost its line, or was left in the middle of something, is
// logged on anew by the next command.
class GNFtpClient {
 public:
  enum Type : char { kText = 'A', kBinary = 'I' };
  using Sink = std::function<void(std::string_view)>;
  using Source = std::function<std::size_t(char*, std::size_t)>;  // 0 at the end

  GNFtpClient() = default;

  std::string host, user, password;
  std::int32_t port = 21;
  std::chrono::milliseconds timeout = GNTransfer::kDefaultTimeout;
  bool isPassive = true;
  GNProxy proxy;
  // Each line of the dialogue, passwords masked.
  Sink onLine;

  std::int32_t LogOn();
  void LogOff();
  GNAbortSignal& GetAbortSignal() { return abort_; }
  const GNAbortSignal& GetSignal() const { return abort_; }

  // A command and its one argument. Line ends and zero bytes are refused: they would make others of it.
  std::int32_t Run(std::string_view command, std::string_view argument = {});
  std::int32_t SetType(Type type);
  std::int32_t GetCurrentFolder(std::string& folder);
  // -1 when the server does not tell.
  std::int64_t GetSize(std::string_view file);
  // LIST or NLST of the current folder, line by line.
  std::int32_t List(const char* command, const Sink& line);
  std::int32_t Download(std::string_view file, const Sink& sink);
  // What the source gives stands from byte `start` on.
  std::int32_t Upload(std::string_view file, std::int64_t start, const Source& source);

  const std::string& GetLastReply() const { return reply_; }

 private:
  std::int32_t Send(std::string_view command, std::string_view argument);
  std::int32_t ReadLine(std::string& line);
  std::int32_t ReadReply();
  std::int32_t Exchange(std::string_view command, std::string_view argument);
  std::int32_t OpenData(GNStream& data);
  // The command with its transfer; `move` runs once the data connection stands.
  std::int32_t Transfer(std::string_view command, std::string_view argument, std::int64_t start,
                        const std::function<std::int32_t(GNStream&)>& move);
  std::int32_t Receive(std::string_view command, std::string_view argument, const Sink& sink);
  std::int32_t LoseTrack(std::int32_t error);

  GNAbortSignal abort_;
  std::unique_ptr<GNStream> control_;
  std::string received_, reply_;
  std::string folder_;  // to go back to after a new log-on
  char type_ = 0;
};

// One entry of what LIST tells, in the forms of Unix and of DOS.
struct GNFtpListLine {
  std::string_view name;
  bool isDirectory = false;
  std::int64_t size = 0;
};
// False for a line in no known form.
bool GNFtpParseListLine(std::string_view line, GNFtpListLine& entry);
