/*
 * Speaks FTP over one control connection and opens a second connection for each transfer. Exchange
 * pairs a command with its reply, whose last line stays in `reply_` for the callers to read. When
 * that pairing may be broken, LoseTrack closes the line, and the next Run logs on again and
 * returns to the remembered folder. Transfer does not log on by itself: List, Download and Upload
 * call SetType first, which brings a closed session back.
 */
#include "NetworkSupportLayer/ftp/GNFtpClient.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "NetworkSupportLayer/transport/GNError.h"

namespace {

constexpr std::size_t kBlockSize = 1 << 20;
// These limits bound what a server can make the client hold in memory: 1 MiB for a reply, 256 MiB
// for a list.
constexpr std::size_t kLongestReply = 1 << 20;
constexpr std::int64_t kLongestList = 256 << 20;

// A path as the server quotes it: "" stands for one quote.
std::string ReadQuotedPath(const std::string& reply) {
  std::string path;
  // For 257 "/a""b" the first round takes /a, sees a second quote right behind the closing one,
  // adds a quote and goes on with b, which gives /a"b. Without any quote the path is empty;
  // without a closing one it runs to the end of the reply.
  for (std::size_t at = reply.find('"'); at != reply.npos && ++at < reply.size();) {
    const std::size_t end = std::min(reply.find('"', at), reply.size());
    path.append(reply, at, end - at);
    if (end + 1 >= reply.size() || reply[end + 1] != '"') break;
    path += '"';
    at = end + 1;
  }
  return path;
}

}  // namespace

std::int32_t GNFtpClient::LogOn() {
  // A new session knows nothing of the old one's folder, type or unread bytes. Run has to copy the
  // folder before it calls this.
  folder_.clear();
  type_ = 0;
  received_.clear();
  control_ = std::make_unique<GNStream>(abort_, timeout);
  std::int32_t error = control_->Connect(host, port, proxy);
  if (error == GNError::kNone) error = ReadReply();
  if (error == GNError::kNone) error = Exchange("USER", user);
  // Only a 3xx reply asks for the password; after a 2xx the user is already logged on.
  if (error == GNError::kNone && reply_[0] == '3') error = Exchange("PASS", password);
  // A null `control_` means that there is no session at all, which Run refuses, while a closed one
  // makes it log on anew.
  if (error != GNError::kNone) control_.reset();
  return error;
}

void GNFtpClient::LogOff() {
  if (control_) {
    // The farewell may take a second at most, however long the time-out is, and its result does
    // not matter.
    control_->SetTimeout(std::min(timeout, std::chrono::milliseconds(1000)));
    Exchange("QUIT", {});
  }
  control_.reset();
}

// What comes now may be the answer to something earlier.
std::int32_t GNFtpClient::LoseTrack(std::int32_t error) {
  // A refusal is a complete answer, so the dialogue is still in step and the line stays open.
  // Otherwise the stream is closed but kept, which tells Run to log on again.
  if (error != GNError::kNone && error != GNError::kFtpReply && control_) control_->Close();
  return error;
}

std::int32_t GNFtpClient::Send(std::string_view command, std::string_view argument) {
  std::string line(command);
  if (!argument.empty()) line.append(" ").append(argument);
  // The length is given because the zero byte would otherwise end the set. The test stands before
  // the log and the write, so a refused line leaves the session as it was.
  if (line.find_first_of(std::string_view("\r\n\0", 3)) != line.npos) return GNError::kInvalidArgument;
  if (onLine) onLine(command == "PASS" ? "PASS ********" : std::string_view(line));
  line += "\r\n";
  return control_->Write(line.data(), line.size());
}

std::int32_t GNFtpClient::ReadLine(std::string& line) {
  for (;;) {
    const std::size_t end = received_.find('\n');
    if (end != received_.npos) {
      // One read may bring more than a line: of "220 Hi\r\n331" this answers "220 Hi" and keeps
      // "331" for the next call.
      line.assign(received_, 0, end > 0 && received_[end - 1] == '\r' ? end - 1 : end);
      received_.erase(0, end + 1);
      return GNError::kNone;
    }
    if (received_.size() > kLongestReply) return GNError::kDropped;
    char block[4096];
    std::size_t count;
    if (const std::int32_t error = control_->Read(block, sizeof block, count); error != GNError::kNone) return error;
    // The server has closed the connection before the line was complete.
    if (count == 0) return GNError::kDropped;
    received_.append(block, count);
  }
}

std::int32_t GNFtpClient::ReadReply() {
  std::string code;
  std::size_t length = 0;
  for (bool isLast = false; !isLast;) {
    std::string line;
    if (const std::int32_t error = ReadLine(line); error != GNError::kNone) return error;
    if (onLine) onLine(line);
    length += line.size() + 1;
    const bool hasCode = line.size() >= 3 && std::all_of(line.begin(), line.begin() + 3,
                                                         [](char digit) { return digit >= '0' && digit <= '9'; });
    if (code.empty()) {
      if (!hasCode || length > kLongestReply) return GNError::kDropped;
      code = line.substr(0, 3);
    }
    // A reply of several lines ends with its first code followed by no hyphen. In "220-Welcome",
    // "221 files", "220 Ready" only the third line ends it.
    isLast = hasCode && line.starts_with(code) && (line.size() == 3 || line[3] != '-');
    if (length > kLongestReply) return GNError::kDropped;
    reply_ = line;
  }
  // Replies from 100 to 399 count as success, so callers that care about 1xx or 3xx look at the
  // first digit themselves.
  return reply_[0] >= '4' ? +GNError::kFtpReply : +GNError::kNone;
}

std::int32_t GNFtpClient::Exchange(std::string_view command, std::string_view argument) {
  const std::int32_t error = Send(command, argument);
  if (error == GNError::kInvalidArgument) return error;  // nothing was sent
  return LoseTrack(error != GNError::kNone ? error : ReadReply());
}

std::int32_t GNFtpClient::Run(std::string_view command, std::string_view argument) {
  if (!control_) return GNError::kNotConnected;
  if (!control_->IsOpen()) {
    // LogOn clears `folder_`, so the copy has to be made first.
    const std::string folder = folder_;
    if (const std::int32_t error = LogOn(); error != GNError::kNone) {
      // Still a session, for the next try.
      control_ = std::make_unique<GNStream>(abort_, timeout);
      return error;
    }
    // Goes through Run rather than Exchange, so that success puts the path back into `folder_`.
    if (!folder.empty()) Run("CWD", folder);
  }
  const std::int32_t error = Exchange(command, argument);
  if (command == "CWD" && error == GNError::kNone) folder_ = argument;
  return error;
}

std::int32_t GNFtpClient::SetType(Type type) {
  // The remembered type only counts while the line is open, since a new session starts with the
  // server's default.
  if (type_ == type && control_ && control_->IsOpen()) return GNError::kNone;
  const std::int32_t error = Run("TYPE", std::string_view(reinterpret_cast<const char*>(&type), 1));
  // Set after Run, because a log-on within it resets the type to 0.
  if (error == GNError::kNone) type_ = type;
  return error;
}

std::int32_t GNFtpClient::GetCurrentFolder(std::string& folder) {
  const std::int32_t error = Run("PWD");
  if (error == GNError::kNone) folder = ReadQuotedPath(reply_);
  return error;
}

std::int64_t GNFtpClient::GetSize(std::string_view file) {
  // The size that a server tells depends on the transfer type, so binary is set first. Of "213
  // 1024" the number starts behind the four characters tested.
  if (SetType(kBinary) != GNError::kNone || Run("SIZE", file) != GNError::kNone || !reply_.starts_with("213 "))
    return -1;
  return std::strtoll(reply_.c_str() + 4, nullptr, 10);
}

std::int32_t GNFtpClient::OpenData(GNStream& data) {
  if (!isPassive) {
    std::int32_t localPort = 0;
    // Listening comes before the command, as the server needs to be told the port.
    if (const std::int32_t error = data.Listen(*control_); error != GNError::kNone) return error;
    std::string address = data.GetAddress(false, &localPort);
    if (address.find(':') != address.npos)
      return Exchange("EPRT", "|2|" + address + "|" + std::to_string(localPort) + "|");
    std::replace(address.begin(), address.end(), '.', ',');
    // The port goes out as two bytes: 50000 becomes 195,80, as 195 * 256 + 80 is 50000.
    return Exchange("PORT", address + "," + std::to_string(localPort >> 8) + "," + std::to_string(localPort & 255));
  }
  // The address that a server names is not trusted: data come from where the session leads.
  const std::string target = proxy.type == GNProxy::kNone ? control_->GetAddress(true) : host;
  unsigned dataPort = 0;
  std::int32_t error = Exchange("EPSV", {});
  if (error == GNError::kNone) {
    const std::size_t bracket = reply_.find('(');
    // Skips three delimiters, whatever character they are: "(|||6446|)" gives 6446.
    if (bracket == reply_.npos || std::sscanf(reply_.c_str() + bracket, "(%*c%*c%*c%u", &dataPort) != 1)
      return GNError::kFtpReply;
  } else if (error == GNError::kFtpReply) {
    // A refused EPSV leaves the session in step, so the older command can be tried on the same
    // line.
    error = Exchange("PASV", {});
    unsigned numbers[6] = {};
    // Starts at 4 to pass over the reply code, whose digits would be taken for the address.
    const std::size_t first = reply_.find_first_of("0123456789", 4);
    if (error != GNError::kNone) return error;
    if (first == reply_.npos || std::sscanf(reply_.c_str() + first, "%u,%u,%u,%u,%u,%u", numbers, numbers + 1,
                                            numbers + 2, numbers + 3, numbers + 4, numbers + 5) != 6)
      return GNError::kFtpReply;
    // Only the last two numbers are used: 195,80 gives port 50000.
    dataPort = (numbers[4] & 255) << 8 | (numbers[5] & 255);
  } else {
    return error;
  }
  return data.Connect(target, static_cast<std::int32_t>(dataPort), proxy);
}

std::int32_t GNFtpClient::Transfer(std::string_view command, std::string_view argument, std::int64_t start,
                                   const std::function<std::int32_t(GNStream&)>& move) {
  if (!control_ || !control_->IsOpen()) return GNError::kNotConnected;
  GNStream data(abort_, timeout);
  std::int32_t error = OpenData(data);
  // REST applies to the command right after it, so nothing may be sent between the two.
  if (error == GNError::kNone && start > 0) error = Exchange("REST", std::to_string(start));
  if (error == GNError::kNone) error = Exchange(command, argument);
  // In active mode the server is the one that connects, which it does once it has taken the
  // command.
  if (error == GNError::kNone && !isPassive) error = data.Accept(*control_);
  if (error != GNError::kNone) return LoseTrack(error);
  try {
    error = move(data);
  } catch (...) {
    // The sink or source has thrown in the middle of a transfer, and the server's closing reply
    // may still come. Closing the line keeps it from being read as the answer to a later command.
    control_->Close();
    throw;
  }
  // For an upload this marks the end of the file; waiting for the closing reply before it could
  // wait forever.
  data.Close();
  if (error != GNError::kNone) return LoseTrack(error);
  // Some servers say at once that all is done.
  return reply_[0] == '1' ? LoseTrack(ReadReply()) : +GNError::kNone;
}

std::int32_t GNFtpClient::Receive(std::string_view command, std::string_view argument, const Sink& sink) {
  return Transfer(command, argument, 0, [&](GNStream& data) {
    std::vector<char> block(kBlockSize);
    // The 1 only lets the loop start; a read of 0 bytes is the end of the data.
    for (std::size_t count = 1; count > 0;) {
      if (const std::int32_t error = data.Read(block.data(), block.size(), count); error != GNError::kNone)
        return error;
      // The block is used again for the next read, so a sink has to copy what it wants to keep.
      if (count > 0) sink({block.data(), count});
    }
    return +GNError::kNone;
  });
}

std::int32_t GNFtpClient::List(const char* command, const Sink& line) {
  if (const std::int32_t error = SetType(kText); error != GNError::kNone) return error;
  // Thrown out of the sink to stop the transfer, which closes the control line on its way; the
  // next command logs on again.
  struct TooLong {};
  std::string text;
  std::int32_t error;
  try {
    error = Receive(command, {}, [&](std::string_view data) {
      if (static_cast<std::int64_t>(text.size() + data.size()) > kLongestList) throw TooLong();
      text += data;
    });
  } catch (TooLong) {
    return GNError::kDropped;
  }
  // An empty folder is an error to some servers.
  if (error == GNError::kFtpReply && reply_.starts_with("450") && text.empty()) return GNError::kNone;
  if (error != GNError::kNone) return error;
  // The lines are handed out only after the transfer is over, so the callback finds the session
  // idle. A last line without a line end counts too, and empty ones are dropped.
  for (std::string_view rest(text); !rest.empty();) {
    const std::size_t end = std::min(rest.find('\n'), rest.size());
    std::string_view one = rest.substr(0, end);
    if (one.ends_with('\r')) one.remove_suffix(1);
    if (!one.empty()) line(one);
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  return GNError::kNone;
}

std::int32_t GNFtpClient::Download(std::string_view file, const Sink& sink) {
  const std::int64_t size = GetSize(file);
  if (const std::int32_t error = SetType(kBinary); error != GNError::kNone) return error;
  std::int64_t done = 0;
  const std::int32_t error = Receive("RETR", file, [&](std::string_view data) {
    done += static_cast<std::int64_t>(data.size());
    sink(data);
  });
  // A data connection that breaks off can look like a normal end, so the bytes are counted: 900 of
  // 1000 is kDropped. An unknown size is -1, which no count falls below.
  return error == GNError::kNone && done < size ? +GNError::kDropped : error;
}

std::int32_t GNFtpClient::Upload(std::string_view file, std::int64_t start, const Source& source) {
  if (const std::int32_t error = SetType(kBinary); error != GNError::kNone) return error;
  return Transfer("STOR", file, start, [&](GNStream& data) {
    std::vector<char> block(kBlockSize);
    // The source has to begin with the byte at `start`, as nothing is skipped here.
    while (const std::size_t count = source(block.data(), block.size())) {
      if (const std::int32_t error = data.Write(block.data(), count); error != GNError::kNone) return error;
    }
    // The plus makes the constant a plain integer, so that both returns of the lambda have one
    // type.
    return +GNError::kNone;
  });
}
