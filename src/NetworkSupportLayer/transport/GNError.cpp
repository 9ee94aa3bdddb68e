/*
 * Translates errno values and libcurl results into GNError numbers, and those into numbers of
 * messages. FromCurl hands a failed connection on to FromSystem when libcurl knows the errno. What
 * has no row or case ends as kOther, or as 0 for a message, so that callers can fall back on a
 * text of their own.
 */
#include "NetworkSupportLayer/transport/GNError.h"

#include <cerrno>
#include <iterator>

namespace {

struct SystemRow {
  int system;
  std::int32_t number;
};

// The numbers are those of Winsock. Some rows share one, such as EACCES and EPERM with 10013, so
// there is no way back from number to errno.
constexpr SystemRow kSystemRows[] = {
    {EINTR, 10004},           {EBADF, 10009},           {EACCES, 10013},        {EPERM, 10013},
    {EFAULT, 10014},          {EINVAL, 10022},          {EMFILE, 10024},        {ENFILE, 10024},
    {EWOULDBLOCK, 10035},     {EINPROGRESS, 10036},     {EALREADY, 10037},      {ENOTSOCK, 10038},
    {EDESTADDRREQ, 10039},    {EMSGSIZE, 10040},        {EPROTOTYPE, 10041},    {ENOPROTOOPT, 10042},
    {EPROTONOSUPPORT, 10043}, {ESOCKTNOSUPPORT, 10044}, {EOPNOTSUPP, 10045},    {EPFNOSUPPORT, 10046},
    {EAFNOSUPPORT, 10047},    {EADDRINUSE, 10048},      {EADDRNOTAVAIL, 10049}, {ENETDOWN, 10050},
    {ENETUNREACH, 10051},     {ENETRESET, 10052},       {ECONNABORTED, 10053},  {ECONNRESET, 10054},
    {EPIPE, 10054},           {ENOBUFS, 10055},         {EISCONN, 10056},       {ENOTCONN, 10057},
    {ESHUTDOWN, 10058},       {ETOOMANYREFS, 10059},    {ETIMEDOUT, 10060},     {ECONNREFUSED, 10061},
    {ELOOP, 10062},           {ENAMETOOLONG, 10063},    {EHOSTDOWN, 10064},     {EHOSTUNREACH, 10065},
    {ENOTEMPTY, 10066},       {EUSERS, 10068},          {EDQUOT, 10069},        {ESTALE, 10070},
    {EREMOTE, 10071},
};

struct MessageRow {
  std::int32_t number, message;
};

// Numbers from kFirstSocket to kLastSocket need no row: GetCommonMessage works them out before it
// looks here.
constexpr MessageRow kMessageRows[] = {
    {100, 10111118},
    {101, 10111109},
    {GNError::kServerName, 10111003},
    {104, 10111120},
    {106, 10111121},
    {107, 10111122},
    {109, 10111123},
    {112, 10111124},
    {116, 10111125},
    {117, 10111126},
    {GNError::kProxy, 10111105},
    {135, 10111062},
    {143, 10111106},
    {GNError::kTimeout, 10111010},
    {211, 10111127},
    {212, 10111128},
    {213, 10111129},
    {GNError::kCertificate, 10111050},
    {303, 10111188},
    {443, 10111189},
    {1105, 10111130},
    {GNError::kNotConnected, 10111131},
    {1119, 10111122},
    {GNError::kDropped, 10111132},
    {10004, 10111116},
    {10009, 10111133},
    {10013, 10111052},
    {10014, 10111005},
    {GNError::kInvalidArgument, 10111030},
    {10024, 10111061},
    {10092, 10111099},
    {10093, 10111100},
    {GNError::kUnknownHost, 10111101},
    {11002, 10111102},
    {11003, 10111103},
    {11004, 10111104},
};

}  // namespace

std::int32_t GNError::FromSystem(int systemError) {
  for (const SystemRow& row : kSystemRows) {
    if (row.system == systemError) return row.number;
  }
  return kOther;
}

std::int32_t GNError::FromCurl(CURLcode result, long systemError) {
  switch (result) {
    case CURLE_OK:
      return kNone;
    case CURLE_UNSUPPORTED_PROTOCOL:
    case CURLE_URL_MALFORMAT:
      return kScheme;
    case CURLE_COULDNT_RESOLVE_HOST:
      return kUnknownHost;
    case CURLE_COULDNT_RESOLVE_PROXY:
    case CURLE_PROXY:
      return kProxy;
    case CURLE_COULDNT_CONNECT:
      // With an errno the cause is told apart, such as ETIMEDOUT as 10060; without one, the
      // connection counts as refused.
      return systemError ? FromSystem(static_cast<int>(systemError)) : +kRefused;
    case CURLE_OPERATION_TIMEDOUT:
      return kTimeout;
    case CURLE_ABORTED_BY_CALLBACK:
      return kAborted;
    case CURLE_READ_ERROR:
    case CURLE_WRITE_ERROR:
    // Trouble on our own side: libcurl reports a callback that fails to take or give data in this
    // way, too.
    case CURLE_FILE_COULDNT_READ_FILE:
      return kLocalFile;
    case CURLE_RANGE_ERROR:
      return kRange;
    case CURLE_HTTP_RETURNED_ERROR:
    case CURLE_TOO_MANY_REDIRECTS:
      return kHttpStatus;
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CACERT_BADFILE:
    case CURLE_SSL_ISSUER_ERROR:
    case CURLE_SSL_INVALIDCERTSTATUS:
      return kCertificate;
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
    case CURLE_SEND_ERROR:
    case CURLE_RECV_ERROR:
    case CURLE_SSL_CONNECT_ERROR:
      // A failed TLS handshake counts as a broken connection; only the certificate cases above are
      // told apart.
      return kDropped;
    default:
      return kOther;
  }
}

std::int32_t GNError::GetCommonMessage(std::int32_t error) {
  // Messages follow the socket numbers one by one: 10061 gives 10111062 + 26 = 10111088. The last,
  // 10071, gives 10111098, just before the message of 10092 in the table.
  if (error >= kFirstSocket && error <= kLastSocket) return 10111062 + error - kFirstSocket;
  for (const MessageRow& row : kMessageRows) {
    if (row.number == error) return row.message;
  }
  // GetReason in the mail client, for one, turns this into its internal error.
  return 0;
}
