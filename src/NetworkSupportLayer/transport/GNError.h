#pragma once

#include <curl/curl.h>

#include <cstdint>

// What the protocol clients answer: 0, or one of these. They are older than this library, and callers have maps from
// them to messages; those for sockets follow one another as on the system that they come from.
namespace GNError {
enum Number : std::int32_t {
  kNone = 0,
  kServerName = 102,
  kProxy = 118,
  kFtpReply = 141,
  kLocalFileExists = 148,
  kHttpStatus = 151,
  kScheme = 153,
  kRange = 155,
  kSmtpReply = 161,
  kTimeout = 201,
  kCertificate = 270,
  kAborted = 301,
  kLocalFile = 302,
  kNotConnected = 1117,
  kDropped = 1120,
  kInvalidArgument = 10022,
  kFirstSocket = 10035,
  kRefused = 10061,
  kLastSocket = 10071,
  kUnknownHost = 11001,
  kOther = 1,
};

std::int32_t FromSystem(int systemError);
// `systemError` is that of the connection, where one was tried.
std::int32_t FromCurl(CURLcode result, long systemError);
// The network message for what all protocols fail with in the same way; 0 for any other number.
std::int32_t GetCommonMessage(std::int32_t error);
}  // namespace GNError
