/*
 * Sends one HTML mail by a single libcurl transfer and turns a failure into a sentence for the
 * user and details from the dialogue. SendEmail checks port, server and addresses, builds headers
 * and a MIME form, and then runs the transfer. While that runs, AddToTrail keeps the last lines of
 * the dialogue, and the last refusal of the server is remembered. Failures go through Fail, which
 * reads the trail, so the trail has to be reset before the next mail; user, password and time-out
 * stay.
 */
#include "NetworkSupportLayer/mail/GNSendEmailImp.h"

#include <algorithm>
#include <ctime>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/text/GBase64.h"
#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "NetworkSupportLayer/transport/GNError.h"
#include "NetworkSupportLayer/transport/GNStream.h"
#include "NetworkSupportLayer/transport/GNTransfer.h"

namespace {

constexpr std::size_t kTrailLength = 5;
constexpr std::int32_t kSendingText = 99502, kDescriptionText = 99509, kCodeText = 99605, kOrText = 99606;
constexpr std::int32_t kInternalError = 10111001;

// A run of error numbers whose messages run in parallel. With `other` set, the text names two
// possible causes.
struct Reason {
  std::int32_t first, last;  // errors
  std::int32_t message, other;
};

// Error 281 has offset 1 in the row from 280, so its text joins messages 10111155 and 10111199 by
// the "or" text.
constexpr Reason kReasons[] = {
    {3, 6, 10111150, 0},
    {GNError::kSmtpReply, 166, 10111136, 0},
    {169, 170, 10111148, 0},
    {GNError::kCertificate, 276, 10111191, 0},
    {280, 284, 10111154, 10111198},
    {285, 287, 10111159, 0},
    {289, 290, 10111162, 0},
    {GNError::kAborted, GNError::kAborted, 10111135, 0},
    {GNError::kLocalFile, GNError::kLocalFile, 10111119, 0},
};

// The rows for mail are searched before the common ones, so kCertificate gets 10111191 here and
// not the 10111050 that GetCommonMessage has for it.
GString GetReason(std::int32_t error) {
  for (const Reason& reason : kReasons) {
    if (error < reason.first || error > reason.last) continue;
    const std::int32_t offset = error - reason.first;
    const GString text = LookupMessage(static_cast<std::uint32_t>(reason.message + offset));
    if (!reason.other) return text;
    return text + LookupMessage(kOrText) + LookupMessage(static_cast<std::uint32_t>(reason.other + offset));
  }
  const std::int32_t common = GNError::GetCommonMessage(error);
  return LookupMessage(static_cast<std::uint32_t>(common ? common : kInternalError));
}

// The length 3 is needed: without it the view would end before the null character, and that one
// would pass.
bool HasControls(std::string_view text) { return text.find_first_of(std::string_view("\r\n\0", 3)) != text.npos; }

std::string GetDate() {
  // Not by the locale: these names are part of the format.
  constexpr const char *kDays[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"},
                       *kMonths[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                     "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
  const std::time_t now = std::time(nullptr);
  std::tm clock{};
  // In UTC, since the text below ends in a fixed "+0000".
  gmtime_r(&now, &clock);
  char text[64];
  std::snprintf(text, sizeof text, "%s, %d %s %d %02d:%02d:%02d +0000", kDays[clock.tm_wday], clock.tm_mday,
                kMonths[clock.tm_mon], clock.tm_year + 1900, clock.tm_hour, clock.tm_min, clock.tm_sec);
  return text;
}

std::string MakeIdentifier() {
  GBuffer text;
  GUUIDGenerator().GenerateText(text);
  return text.ToStdString();
}

}  // namespace

std::string GNEncodeMailWord(const GString& text) {
  const std::string bytes = text.ToUTF8();
  return bytes.empty() ? "" : "=?UTF-8?B?" + GEncodeBase64(bytes) + "?=";
}

void GNSendEmailImp::SetAuthentication(const GString& user, const GString& password) {
  user_ = user.ToUTF8();
  password_ = password.ToUTF8();
}

// Answers to the server's questions about the user are shown as stars: they hold the password.
void GNSendEmailImp::AddToTrail(bool isSent, std::string_view line) {
  std::string shown = (isSent ? "Client: " : "Server: ") + std::string(line);
  if (isSent) {
    // An AUTH line may carry the password itself, so it is hidden as well. The flag then covers
    // the client's next lines until the server answers with something other than 334.
    isLoggingOn_ = isLoggingOn_ || line.starts_with("AUTH");
    if (isLoggingOn_) shown = "Client: ********";
  } else {
    isLoggingOn_ = isLoggingOn_ && line.starts_with("334");
  }
  // Making room first keeps the trail at no more than five lines.
  if (trail_.size() == kTrailLength) trail_.pop_front();
  trail_.push_back(shown);
}

// Returns false in each case, so that SendEmail can return its result directly. The value of a
// step is also the number of the message that names it.
bool GNSendEmailImp::Fail(std::int32_t error, Step step, const std::string& reply) {
  errorText_ = LookupMessage(step) + GetReason(error) +
               GLngMessage(kCodeText).AddArgString(GString::GStringFromLong(error)).ToString();
  // The server's own words are added only where the error says that somebody replied.
  if (step != kPreparing && !reply.empty() && (error == GNError::kProxy || error == GNError::kSmtpReply))
    errorText_ += GString("\n") + GLngMessage(kDescriptionText).AddArgString(GString::FromUTF8(reply)).ToString();
  std::string details;
  for (const std::string& line : trail_) details += (details.empty() ? "" : "\n") + line;
  errorDetails_ = GString::FromUTF8(details);
  return false;
}

bool GNSendEmailImp::SendEmail(const GString& server, std::uint16_t port, const GNEmail& mail, GProgressor* progress) {
  errorText_.Clear();
  errorDetails_.Clear();
  trail_.clear();
  isLoggingOn_ = false;
  // Tested before the URL is made: GNMakeURL is empty for port 0, too, and the server name would
  // get the blame.
  if (port == 0) return Fail(116, kPort);
  const std::string url = GNMakeURL("smtp", server.ToUTF8(), port);
  if (url.empty()) return Fail(GNError::kServerName, kServer);
  const std::string recipient = mail.recipient.ToUTF8(), sender = mail.sender.ToUTF8();
  // Both lie in the row that starts at kSmtpReply (161), so 164 leads to message 10111139 and 165
  // to 10111140.
  constexpr std::int32_t kNoSender = 164, kNoRecipient = 165;
  if (recipient.empty()) return Fail(kNoRecipient, kPreparing);
  if (sender.empty()) return Fail(kNoSender, kPreparing);
  // These go into lines of the dialogue, and the addresses into headers as well. A line break
  // inside one would start a line of its own there.
  for (const std::string& text : {recipient, sender, user_, password_}) {
    if (HasControls(text)) return Fail(GNError::kInvalidArgument, kPreparing);
  }

  GNTransfer transfer(url, "smtp");
  transfer.Set(CURLOPT_FORBID_REUSE, 1L);  // so that the farewell ends in time, too
  transfer.Set(CURLOPT_MAIL_FROM, "<" + sender + ">");
  // libcurl keeps only the pointer to this list, so it has to live until Run has returned.
  const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> recipients(
      curl_slist_append(nullptr, ("<" + recipient + ">").c_str()), curl_slist_free_all);
  transfer.Set(CURLOPT_MAIL_RCPT, recipients.get());
  if (!user_.empty()) {
    transfer.Set(CURLOPT_USERNAME, user_);
    transfer.Set(CURLOPT_PASSWORD, password_);
  }
  const std::string domain = sender.substr(std::min(sender.find('@'), sender.size()));
  transfer.AddHeader("From: " + (mail.senderName.IsEmpty() ? "" : GNEncodeMailWord(mail.senderName) + " ") + "<" +
                     sender + ">");
  transfer.AddHeader("To: " + (mail.recipientName.IsEmpty() ? "" : GNEncodeMailWord(mail.recipientName) + " ") + "<" +
                     recipient + ">");
  if (!mail.subject.IsEmpty()) transfer.AddHeader("Subject: " + GNEncodeMailWord(mail.subject));
  transfer.AddHeader("Date: " + GetDate());
  transfer.AddHeader("Message-ID: <" + MakeIdentifier() + domain + ">");

  curl_mime* form = transfer.MakeForm();
  const std::string body = mail.body.ToUTF8();
  curl_mimepart* part = curl_mime_addpart(form);
  curl_mime_data(part, body.data(), body.size());
  curl_mime_type(part, "text/html; charset=UTF-8");
  // Base64 keeps the body in short ASCII lines, whatever letters or line lengths the HTML has.
  curl_mime_encoder(part, "base64");
  for (const GPathName& path : mail.attachments) {
    part = curl_mime_addpart(form);
    // The file's name goes into a header of its part, hence the test for control characters. The
    // content is read only while the transfer runs.
    if (HasControls(path.GetNative()) || curl_mime_filedata(part, path.c_str()) != CURLE_OK)
      return Fail(GNError::kLocalFile, kPreparing);
    curl_mime_encoder(part, "base64");
  }
  transfer.Set(CURLOPT_MIMEPOST, form);

  std::string refusal;  // of the last command before the farewell
  bool isLeaving = false;
  // Say the server answers "550" to the recipient: the refusal is kept, the client sends QUIT, and
  // the "221" that follows must not wipe it out. Before the farewell, a good answer does clear an
  // older refusal.
  transfer.onTrail = [&](bool isSent, std::string_view line) {
    AddToTrail(isSent, line);
    if (isSent) {
      isLeaving = line.starts_with("QUIT");
    } else if (!isLeaving) {
      // Reading the first character is allowed, since GNTransfer::Trail passes on no empty lines.
      refusal = line[0] == '4' || line[0] == '5' ? line : "";
    }
  };
  const std::int32_t start = progress ? std::max(progress->GetValue(), 0) : 0;
  if (progress) progress->SetText(LookupMessage(kSendingText));
  // Fills the bar from its present value up to GetState(): from 20 to 80, half of the mail gives
  // 20 + 0.5 * 60 = 50. An unknown total moves nothing.
  transfer.onProgress = [&](std::int64_t done, std::int64_t total) {
    if (!progress || total <= 0) return;
    const double share = std::min(static_cast<double>(done) / static_cast<double>(total), 1.0);
    progress->SetValue(start + static_cast<std::int32_t>(share * (progress->GetState() - start)));
  };

  // A negative time-out becomes 0, for which Run takes its default.
  const std::int32_t error = transfer.Run(std::chrono::seconds(std::max(timeout_, 0)));
  if (!transfer.HasConnected()) return Fail(error, kConnecting);
  if (progress) progress->SetValue(progress->GetState());
  // A refusal by the server says more than libcurl's result, so it replaces the error by
  // kSmtpReply and goes along as the reply.
  return error == GNError::kNone || Fail(refusal.empty() ? error : +GNError::kSmtpReply, kSending, refusal);
}
