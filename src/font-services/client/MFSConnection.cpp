/*
 * Speaks the service's HTTP and XML protocol for one session and mirrors the state of its job. The
 * constructor trades the token for an authorization key; if that fails, Ask returns the failure
 * and sends nothing. Send turns a Request into a transfer and reduces transport, HTTP and service
 * errors to one status, and the XML helpers pick values from the answer. A job starts with the
 * first font and lasts until CloseJob buys its fonts or CancelJob, which the destructor also
 * calls, gives them back.
 */
#include "font-services/client/MFSConnection.h"

#include <libxml/tree.h>

#include <charconv>
#include <chrono>
#include <memory>

#include "BasicFrameworkCoreLayer/text/GBase64.h"
#include "NetworkSupportLayer/transport/GNTransfer.h"
#include "font-services/client/SkyFontsStatus.h"

namespace {

using namespace MonotypeMFS;

constexpr std::size_t kLargestAnswer = 512u << 20;
constexpr long kLowestSpeed = 100;  // bytes in a second
constexpr std::int32_t kHttpUnauthorized = 401;
// Indexed by FontFormat, and the next table by MatchingRule, so their order must follow the
// enumerations. An empty name makes Send leave the parameter out.
constexpr const char* kFormatNames[] = {"TTF", "Type 1", "Type 1 Names", "Type 1 CID", ""};
constexpr const char* kRuleNames[] = {"Exact", "Normalized", "Fuzzy", ""};

std::string EncodeURL(std::string_view text) {
  std::string encoded;
  for (const char byte : text) {
    const bool isPlain = (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z') || (byte >= '0' && byte <= '9') ||
                         std::string_view("-_.~").find(byte) != std::string_view::npos;
    constexpr char kDigits[] = "0123456789ABCDEF";
    // A plain char may be negative, and the shift would then give a wrong index. Byte 0xE9 gives
    // 14 and 9, and so %E9.
    const auto value = static_cast<std::uint8_t>(byte);
    if (isPlain) {
      encoded += byte;
    } else {
      encoded.append({'%', kDigits[value >> 4], kDigits[value & 15]});
    }
  }
  return encoded;
}

// Where to connect for an address: always by TLS, on the port that its own scheme would use. Empty for what is none.
std::string GetSecureURL(const std::string& url) {
  const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
  char* text = nullptr;
  if (!parts || curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) return "";
  // Read while the URL still has its own scheme: http without a port gives 80, and the result is
  // https on port 80. After the change of scheme it would be 443.
  if (curl_url_get(parts.get(), CURLUPART_PORT, &text, CURLU_DEFAULT_PORT) != CURLUE_OK) return "";
  const std::unique_ptr<char, decltype(&curl_free)> port(text, curl_free);
  if (curl_url_set(parts.get(), CURLUPART_SCHEME, "https", 0) != CURLUE_OK ||
      curl_url_set(parts.get(), CURLUPART_PORT, port.get(), 0) != CURLUE_OK ||
      curl_url_get(parts.get(), CURLUPART_URL, &text, 0) != CURLUE_OK)
    return "";
  const std::unique_ptr<char, decltype(&curl_free)> whole(text, curl_free);
  return whole.get();
}

const xmlNode* FindChild(const xmlNode* parent, std::string_view name) {
  for (const xmlNode* child = parent->children; child; child = child->next) {
    if (GxfGetElementName(child) == name) return child;
  }
  return nullptr;
}

const xmlNode* FindElement(const GxfDocument& document, std::initializer_list<std::string_view> path) {
  // In libxml2, documents and nodes begin with the same fields, so FindChild can read a document's
  // children too. A null document, or a step that finds nothing, leaves the node null to the end.
  const xmlNode* node = reinterpret_cast<const xmlNode*>(document.get());
  for (const std::string_view name : path) {
    if (node) node = FindChild(node, name);
  }
  return node;
}

// The nodes below `top`, in document order; null at the end.
const xmlNode* GetNextBelow(const xmlNode* node, const xmlNode* top) {
  // Goes down first, then to the next sibling, else up until an ancestor has one. Where a holds b
  // and d, and b holds c, the order is a, b, c, d, then null.
  if (node->type == XML_ELEMENT_NODE && node->children) return node->children;
  while (node != top && !node->next) node = node->parent;
  return node == top ? nullptr : node->next;
}

std::string GetWholeText(const xmlNode* element) {
  std::string text;
  for (const xmlNode* node = element; node; node = GetNextBelow(node, element)) {
    // A value may be split into several text nodes and CDATA sections.
    if (node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE) {
      text += reinterpret_cast<const char*>(node->content);
    }
  }
  return text;
}

std::int32_t GetServiceError(const GxfDocument& document) {
  const xmlNode* error = FindElement(document, {"ServiceError"});
  if (!error) return kSuccess;
  const xmlNode* message = FindChild(error, "Message");
  return message ? MapServiceError(GetWholeText(message)) : kUnspecified;
}

std::string GetReasonText(std::int32_t reason) { return reason == 0 ? "" : std::to_string(reason); }

}  // namespace

// Authenticate runs within the initializer list. It reads applicationKey_ and url_ and writes
// authorizationKey_, so these must be declared before status_.
Connection::Connection(const std::string& applicationKey, const std::string& token, const std::string& url)
    : applicationKey_(applicationKey), url_(url), status_(Authenticate(token)) {}

Connection::~Connection() {
  try {
    // Without an open job this sends nothing. No exception may leave a destructor.
    CancelJob(kUnusedFont, "");
  } catch (...) {
  }
}

std::int32_t Connection::Authenticate(const std::string& token) {
  if (applicationKey_.empty() || token.empty()) return kNotAuthorized;
  GxfDocument answer;
  // Uses Send, not Ask, since status_ is still being computed, and the token in place of the key.
  // An unspecified error here is taken as a refusal.
  if (const std::int32_t status = Send({.operation = "Authenticate"}, token, answer); status != kSuccess) {
    return status == kUnspecified ? +kNotAuthorized : status;
  }
  const xmlNode* key = FindElement(answer, {"Account", "AuthorizationKey"});
  if (key) authorizationKey_ = GetWholeText(key);
  return authorizationKey_.empty() ? +kBadAnswer : +kSuccess;
}

std::int32_t Connection::Ask(const Request& request, GxfDocument& answer) {
  return status_ == kSuccess ? Send(request, authorizationKey_, answer) : status_;
}

std::int32_t Connection::Send(const Request& request, const std::string& key, GxfDocument& answer) {
  std::string url = url_ + "/" + request.operation + "/", separator = "?";
  for (const Parameter& parameter : request.parameters) {
    // The separator stays a question mark until a parameter is really written.
    if (parameter.value.empty()) continue;
    url += separator + EncodeURL(parameter.name) + "=" + EncodeURL(parameter.value);
    separator = "&";
  }
  const std::string address = url_.empty() ? "" : GetSecureURL(url);
  // Cleared before any return, so that a request which fails here does not look sent.
  wasSent_ = false;
  if (address.empty()) return kNoConnection;

  GNTransfer transfer(address, "https");
  // The connection goes to the TLS address, while the request line names the URL as configured,
  // scheme included. That absolute form belongs to HTTP/1.1, which the next line fixes.
  transfer.Set(CURLOPT_REQUEST_TARGET, url);
  transfer.Set(CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
  transfer.AddHeader("AppKey: " + EncodeURL(applicationKey_));
  transfer.AddHeader("AuthorizationKey: " + EncodeURL(key));
  if (request.method == kPost) {
    transfer.AddHeader("Content-Type: application/x-www-form-urlencoded");
    // An empty value keeps libcurl from sending Expect: 100-continue and waiting for the interim
    // answer.
    transfer.AddHeader("Expect:");
    transfer.Set(CURLOPT_POST, 1L);
    transfer.Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
    transfer.Set(CURLOPT_POSTFIELDS, request.body);
  }
  std::string body;
  bool isTooLarge = false;
  transfer.onBody = [&](std::string_view data) {
    // The subtraction cannot wrap, as the body never grows beyond the limit of 536870912 bytes.
    // The exception ends the transfer and is caught as a Status below.
    isTooLarge = isTooLarge || data.size() > kLargestAnswer - body.size();
    if (isTooLarge) throw kBadAnswer;
    body += data;
  };
  transfer.onTrail = [&](bool isSent, std::string_view) { wasSent_ = wasSent_ || isSent; };
  // A service that sends a byte now and then is never silent, and would hold the run for days.
  const std::chrono::seconds own(SkyFontsTimeout()), timeout = own.count() > 0 ? own : GNTransfer::kDefaultTimeout;
  transfer.Set(CURLOPT_LOW_SPEED_LIMIT, kLowestSpeed);
  transfer.Set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(timeout.count()));
  try {
    if (transfer.Run(timeout) != 0) return kNoConnection;
  } catch (Status status) {
    return status;
  }

  const std::int32_t code = transfer.GetStatus();
  if (code == kHttpUnauthorized) return kNotAuthorized;
  const bool isGood = code >= 200 && code < 300;
  if (isGood && request.mayBeEmpty && body.empty()) return kSuccess;
  answer = GxfParseXmlAnswer(body);
  if (!answer) return kBadAnswer;
  const std::int32_t error = GetServiceError(answer);
  // A ServiceError wins over the HTTP code: 500 with one gives its mapped status, 500 with other
  // XML gives kBadAnswer, and 200 without one gives kSuccess.
  return error != kSuccess || isGood ? error : +kBadAnswer;
}

std::int32_t Connection::AskStatus(const Request& request) {
  GxfDocument answer;
  return Ask(request, answer);
}

std::int32_t Connection::AskValue(const Request& request, Path path, std::string& value) {
  GxfDocument answer;
  if (const std::int32_t status = Ask(request, answer); status != kSuccess) return status;
  const xmlNode* element = FindElement(answer, path);
  // A missing element is a bad answer, but an empty one counts as success with an empty value, so
  // StartJob checks its id itself.
  if (!element) return kBadAnswer;
  value = GetWholeText(element);
  return kSuccess;
}

std::int32_t Connection::FindFontByName(const std::string& name, std::int32_t count, std::vector<std::string>& found,
                                        FontFormat format, MatchingRule rule) {
  GxfDocument answer;
  const std::int32_t status = Ask({.operation = "FindFontByName",
                                   .parameters = {{"mfsFontName", name},
                                                  {"mfsMaxList", std::to_string(count)},
                                                  {"mfsFontFormat", kFormatNames[format]},
                                                  {"mfsMatchingRule", kRuleNames[rule]}}},
                                  answer);
  if (status != kSuccess) return status;
  // An empty list is success with nothing found. Identifiers are appended, and found is not
  // cleared first.
  const xmlNode* list = FindElement(answer, {"MFSFonts", "FontList"});
  if (!list) return kBadAnswer;
  bool isComplete = true;
  for (const xmlNode* node = list; node; node = GetNextBelow(node, list)) {
    if (GxfGetElementName(node) != "MFSFont") continue;
    const xmlNode* identifier = FindChild(node, "fontContentID");
    if (identifier) found.push_back(GetWholeText(identifier));
    isComplete = isComplete && identifier;
  }
  return isComplete ? kSuccess : kBadAnswer;
}

std::int32_t Connection::GetJobPrice(std::uint32_t& price) {
  if (job_.id.empty()) {
    price = 0;
    return kSuccess;
  }
  std::string text;
  const std::int32_t status =
      AskValue({.operation = "GetJobDetails", .parameters = {{"mfsJobId", job_.id}}}, {"Job", "Price"}, text);
  if (status != kSuccess) return status;
  // from_chars does not skip blanks. For text of blanks alone, min turns npos into the end, and
  // the empty range then gives kBadAnswer.
  const std::size_t start = std::min(text.find_first_not_of(" \t\r\n"), text.size());
  const auto [end, error] = std::from_chars(text.data() + start, text.data() + text.size(), price);
  return error == std::errc() ? kSuccess : kBadAnswer;
}

std::int32_t Connection::StartJob() {
  // May be called before each use, as an open job is kept. A new one takes the reason and data
  // stored by UpdateJobPrivateData.
  if (!job_.id.empty()) return kSuccess;
  std::string id;
  const std::int32_t status = AskValue({.operation = "StartJob",
                                        .method = kPost,
                                        .parameters = {{"mfsReasonCode", std::to_string(job_.reason)}},
                                        .body = job_.privateData},
                                       {"string"}, id);
  if (status != kSuccess) return status;
  if (id.empty()) return kBadAnswer;  // closing such a job would buy nothing and look well
  job_.id = id;
  return kSuccess;
}

std::int32_t Connection::UpdateJobPrivateData(std::int32_t reason, const std::string& privateData) {
  // Checked before anything is sent. The stored values change only after the service has accepted
  // them; without a job they wait for StartJob.
  if (!privateData.empty() && !GxfParseXmlAnswer(privateData)) return kBadPrivateData;
  if (!job_.id.empty()) {
    const std::int32_t status =
        AskStatus({.operation = "UpdateJobPrivateData",
                   .method = kPost,
                   .parameters = {{"mfsJobId", job_.id}, {"mfsReasonCode", std::to_string(reason)}},
                   .body = privateData});
    if (status != kSuccess) return status;
  }
  job_.reason = reason;
  job_.privateData = privateData;
  return kSuccess;
}

std::int32_t Connection::AddFontToJob(const std::string& font) {
  if (job_.fonts.count(font)) return kSuccess;
  if (const std::int32_t status = StartJob(); status != kSuccess) return status;
  // The same operation as in DownloadFont, but only its status is used, and the answer may be
  // empty. The font is listed on success alone.
  const std::int32_t status =
      AskStatus({.operation = "DownloadFontByID",
                 .method = kPost,
                 .parameters = {{"mfsFontContentId", font}, {"mfsJobId", job_.id}, {"mfsUpdateCache", "false"}},
                 .mayBeEmpty = true});
  if (status == kSuccess) job_.fonts.insert(font);
  return status;
}

std::int32_t Connection::DownloadFont(const std::string& font, std::string& program) {
  if (const std::int32_t status = StartJob(); status != kSuccess) return status;
  std::string text;
  std::int32_t status =
      AskValue({.operation = "DownloadFontByID",
                .method = kPost,
                .parameters = {{"mfsFontContentId", font}, {"mfsJobId", job_.id}, {"mfsUpdateCache", "true"}}},
               {"base64Binary"}, text);
  if (!wasSent_) return status;
  job_.fonts.insert(font);  // the service counts it from the request on
  if (status == kSuccess && !GDecodeBase64(text, program)) status = kBadAnswer;
  // The caller gets the status of the download, not of the removal. If the removal fails too, the
  // font stays listed and can be removed later.
  if (status != kSuccess) RemoveFontFromJob(font, kUnusableFont, "");
  return status;
}

std::int32_t Connection::RemoveFontFromJob(const std::string& font, std::int32_t reason,
                                           const std::string& privateData) {
  if (!job_.fonts.count(font)) return kNoSuchFont;
  if (!job_.id.empty()) {
    const std::int32_t status = AskStatus(
        {.operation = "DeleteFontByID",
         .method = kPost,
         .parameters = {{"mfsFontContentId", font}, {"mfsJobId", job_.id}, {"mfsReasonCode", GetReasonText(reason)}},
         .body = privateData});
    // The font stays listed until the service has agreed, so one that it still counts is not
    // forgotten.
    if (status != kSuccess) return status;
  }
  job_.fonts.erase(font);
  return kSuccess;
}

std::int32_t Connection::CloseJob() {
  if (!job_.id.empty()) {
    if (job_.fonts.empty()) return CancelJob(kUnusedFont, "");
    const std::int32_t status =
        AskStatus({.operation = "CloseJob", .method = kPost, .parameters = {{"mfsJobId", job_.id}}});
    // On failure the id and the fonts are kept, so closing can be tried again.
    if (status != kSuccess) return status;
  }
  // This also clears the reason and the private data, which have to be set anew for the next job.
  job_ = {};
  return kSuccess;
}

std::int32_t Connection::CancelJob(std::int32_t reason, const std::string& privateData) {
  if (!job_.id.empty()) {
    // The same operation as buying; mfsCancel makes the difference.
    const std::int32_t status = AskStatus(
        {.operation = "CloseJob",
         .method = kPost,
         .parameters = {{"mfsJobId", job_.id}, {"mfsCancel", "true"}, {"mfsReasonCode", GetReasonText(reason)}},
         .body = privateData});
    if (status != kSuccess) return status;
  }
  job_ = {};
  return kSuccess;
}
