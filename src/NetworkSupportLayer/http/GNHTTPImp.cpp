#include "NetworkSupportLayer/http/GNHTTPImp.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"
#include "NetworkSupportLayer/http/GNIPWorksHTTPResumer.h"
#include "NetworkSupportLayer/module/GNException.h"
#include "NetworkSupportLayer/transport/GNError.h"
#include "NetworkSupportLayer/transport/GNTransfer.h"

namespace {

constexpr const char* kSchemes = "http,https";
constexpr long kMostRedirects = 10;
constexpr std::size_t kShownErrorBytes = 512;
constexpr std::int32_t kPartialContent = 206;

// A redirection that is not followed brings nothing of what was asked for.
bool IsSuccess(std::int32_t status) { return status >= 200 && status < 300; }

// Line ends would make headers of their own, and a zero would hide the rest.
void RefuseControls(std::string_view text) {
  if (text.find_first_of(std::string_view("\r\n\0", 3)) != text.npos) throw GNException(GNCode::kInvalidArgument);
}

std::string EscapeURL(std::string_view url) {
  std::string escaped;
  for (const char character : url) {
    const auto byte = static_cast<std::uint8_t>(character);
    if (byte > 0x20 && byte < 0x7F && !std::strchr("\"<>\\^`{|}", character)) {
      escaped += character;
    } else {
      char digits[4];
      std::snprintf(digits, sizeof digits, "%%%02X", byte);
      escaped += digits;
    }
  }
  return escaped;
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return (x | 32) == (y | 32); });
}

using Headers = std::vector<std::pair<std::string, std::string>>;
const std::string* FindHeader(const Headers& headers, std::string_view name) {
  const auto at = std::find_if(headers.rbegin(), headers.rend(),
                               [&](const auto& header) { return EqualIgnoringCase(header.first, name); });
  return at == headers.rend() ? nullptr : &at->second;
}

std::int64_t GetContentLength(const Headers& headers) {
  const std::string* text = FindHeader(headers, "Content-Length");
  return text ? std::strtoll(text->c_str(), nullptr, 10) : -1;
}

// "bytes 400-999/1000"
std::int64_t GetRangeStart(const Headers& headers) {
  const std::string* text = FindHeader(headers, "Content-Range");
  long long start = -1;
  return text && std::sscanf(text->c_str(), "bytes %lld-", &start) == 1 ? start : -1;
}

}  // namespace

// A share of the progressor's scale, from where it stands.
class GNHTTPImp::Progress {
 public:
  Progress(GProgressor* target, std::int32_t startPercent) : target_(target), startPercent_(startPercent) {
    if (!target) return;
    if (target->GetValue() == -1) target->SetValue(0);
    if (target->GetState() == -1) target->SetState(INT32_MAX);
    start_ = target->GetValue();
  }
  void Show(std::int64_t done, std::int64_t total) const {
    if (!target_ || total <= 0) return;
    const double share =
        startPercent_ / 100.0 + (1 - startPercent_ / 100.0) * static_cast<double>(done) / static_cast<double>(total);
    target_->SetValue(static_cast<std::int32_t>(start_ + share * (target_->GetState() - start_)));
  }

 private:
  GProgressor* target_;
  std::int32_t startPercent_, start_ = 0;
};

std::string GNBuildFieldString(const GTable<GNField>& fields) {
  std::string text;
  for (const GNField& field : fields) {
    if (!text.empty()) text += '&';
    text += field.first.ToStdString() + "=" + field.second.ToStdString();
  }
  return text;
}

void GNHTTPImp::SetAuthentication(std::int32_t scheme, const GBuffer& value) {
  authentication_ = scheme;
  authorization_ = value.ToStdString();
}

void GNHTTPImp::ClearFields() {
  form_.RemoveAll();
  files_.RemoveAll();
  filePaths_.RemoveAll();
}

std::string GNHTTPImp::GetURL() const {
  std::string url = url_;
  if (const std::string query = GNBuildFieldString(query_); state_ == kGetting && !query.empty())
    url += (url.find('?') == url.npos ? "?" : url.ends_with('&') ? "" : "&") + query;
  RefuseControls(url);
  return encodesURL_ ? EscapeURL(url) : url;
}

void GNHTTPImp::Prepare(GNTransfer& transfer) {
  transfer.Set(CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
  transfer.Set(CURLOPT_FOLLOWLOCATION, follows_ ? 1L : 0L);
  transfer.Set(CURLOPT_MAXREDIRS, kMostRedirects);
  transfer.AddHeader("Expect:");
  for (std::string_view rest = extraHeaders_.View(); !rest.empty();) {
    const std::size_t end = std::min(rest.find_first_of("\r\n"), rest.size());
    const std::string line(rest.substr(0, end));
    RefuseControls(line);
    if (!line.empty()) transfer.AddHeader(line);
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  for (const std::string& text : {user_, password_, authorization_}) RefuseControls(text);
  constexpr std::pair<std::int32_t, unsigned long> kSchemesOfUsers[] = {
      {kBasic, CURLAUTH_BASIC}, {kDigest, CURLAUTH_DIGEST}, {kNTLM, CURLAUTH_NTLM}, {kNegotiate, CURLAUTH_NEGOTIATE}};
  for (const auto& [scheme, flag] : kSchemesOfUsers) {
    if (scheme != authentication_ || user_.empty()) continue;
    transfer.Set(CURLOPT_HTTPAUTH, flag);
    transfer.Set(CURLOPT_USERNAME, user_);
    transfer.Set(CURLOPT_PASSWORD, password_);
  }
  if (authentication_ == kReadyValue || authentication_ == kReadyToken)
    transfer.AddHeader("Authorization: " + authorization_);
}

void GNHTTPImp::PrepareBody(GNTransfer& transfer) {
  const GPathName file = !files_.IsEmpty()       ? files_[0].second
                         : !filePaths_.IsEmpty() ? GPathName(filePaths_[0].second.View())
                                                 : GPathName();
  const std::string body = file.IsEmpty() ? GNBuildFieldString(form_) : "";
  transfer.Set(CURLOPT_POST, 1L);
  if (body.empty()) transfer.AddHeader("Content-Type:");  // without this line it is that of form fields
  if (file.IsEmpty()) {
    transfer.Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
    transfer.Set(CURLOPT_COPYPOSTFIELDS, body.data());
    return;
  }
  const auto stream = std::make_shared<GFileInStream>(file);
  transfer.Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(stream->GetLength()));
  transfer.onSource = [stream](char* data, std::size_t size) {
    return static_cast<std::size_t>(
        std::max(stream->ReadInto(reinterpret_cast<std::uint8_t*>(data), static_cast<std::int32_t>(size)), 0));
  };
  transfer.onRewind = [stream] { stream->Rewind(); };
}

void GNHTTPImp::PrepareForm(GNTransfer& transfer) {
  curl_mime* form = transfer.MakeForm();
  const auto add = [&](const GBuffer& name) {
    RefuseControls(name.View());
    curl_mimepart* part = curl_mime_addpart(form);
    curl_mime_name(part, name.CStr());
    return part;
  };
  const auto addFile = [&](const GBuffer& name, const GPathName& file) {
    RefuseControls(file.GetNative());
    if (curl_mime_filedata(add(name), file.c_str()) != CURLE_OK) CheckResult(GNError::kLocalFile);
  };
  for (const GNFileField& field : files_) addFile(field.first, field.second);
  for (const GNField& field : filePaths_) addFile(field.first, GPathName(field.second.View()));
  for (const GNField& field : form_) {
    curl_mime_data(add(field.first), field.second.CStr(), static_cast<std::size_t>(field.second.GetLength()));
  }
  transfer.Set(CURLOPT_MIMEPOST, form);
}

std::int32_t GNHTTPImp::Run(GNTransfer& transfer, GBuffer& response, GProgressor* progress, std::int32_t startPercent,
                            GNIPWorksHTTPResumer* resumer) {
  response.Clear();
  std::optional<GSafeReplace> file;
  if (!localFile_.IsEmpty() && !resumer) file.emplace(localFile_);
  std::int32_t status = 0;
  bool isStored = false, isBegun = false;
  transfer.onHeader = [&](std::string_view line) {
    if (line.starts_with("HTTP/")) {
      statusLine_ = line;
      headers_.clear();
      status = 0;
      if (const std::size_t blank = line.find(' '); blank != line.npos) status = std::atoi(line.data() + blank);
      isBegun = false;
    } else if (const std::size_t colon = line.find(':'); colon != line.npos) {
      const std::size_t value = std::min(line.find_first_not_of(" \t", colon + 1), line.size());
      headers_.emplace_back(line.substr(0, colon), line.substr(value));
    }
  };
  transfer.onBody = [&](std::string_view data) {
    if (resumer && !isBegun) {
      isBegun = true;
      isStored = status == kPartialContent ? resumer->Begin(GetRangeStart(headers_), -1)
                                           : IsSuccess(status) && resumer->Begin(0, GetContentLength(headers_));
    }
    if (!IsSuccess(status) && !localFile_.IsEmpty()) {
      if (state_ == kGetting)
        response.AppendView(
            data.substr(0, kShownErrorBytes - std::min<std::size_t>(response.GetLength(), kShownErrorBytes)));
    } else if (resumer) {
      if (!isStored) throw GNException(10111117);
      resumer->Write(data);
    } else if (file) {
      file->GetStream().WriteView(data);
    } else {
      response.AppendView(data);
    }
  };
  const Progress shown(progress, startPercent);
  transfer.onProgress = [&](std::int64_t done, std::int64_t total) { shown.Show(done, total); };

  std::int32_t error = transfer.Run(std::chrono::seconds(std::max(timeout_, 0)));
  if (error == GNError::kNone && !IsSuccess(status)) error = GNError::kHttpStatus;
  errorText_ = GString::FromUTF8(error == GNError::kHttpStatus ? statusLine_ : transfer.GetErrorText());
  if (error == GNError::kNone && file) file->Commit();
  if (error == GNError::kNone && resumer && !isBegun) {  // an empty file
    resumer->Begin(0, 0);
  }
  return error;
}

void GNHTTPImp::Send(State state, const char* method, GBuffer& response, GProgressor* progress) {
  state_ = state;
  abort_.Clear();
  statusLine_.clear();
  headers_.clear();
  GNTransfer transfer(GetURL(), kSchemes, &abort_);
  Prepare(transfer);
  if (state == kPosting && withUpload_) {
    PrepareForm(transfer);
  } else if (state == kPosting || state == kPutting) {
    PrepareBody(transfer);
  }
  if (method) transfer.Set(CURLOPT_CUSTOMREQUEST, method);
  const std::int32_t error = Run(transfer, response, progress);
  if (error != GNError::kHttpStatus || state != kPosting || withUpload_) CheckResult(error);
}

void GNHTTPImp::Post(GBuffer& response, GProgressor* progress) { Send(kPosting, nullptr, response, progress); }
void GNHTTPImp::Put(GBuffer& response, GProgressor* progress) { Send(kPutting, "PUT", response, progress); }
void GNHTTPImp::Delete(GBuffer& response, GProgressor* progress) { Send(kDeleting, "DELETE", response, progress); }

void GNHTTPImp::Get(GBuffer& response, GProgressor* progress) {
  if (isResuming_ && !localFile_.IsEmpty() && !resumeFolder_.IsEmpty()) return GetResumed(response, progress);
  Send(kGetting, nullptr, response, progress);
}

void GNHTTPImp::GetToFile(const GPathName& file, GProgressor* progress) {
  const GPathName kept = std::exchange(localFile_, file);
  GBuffer response;
  try {
    Get(response, progress);
  } catch (...) {
    localFile_ = kept;
    throw;
  }
  localFile_ = kept;
}

void GNHTTPImp::GetResumed(GBuffer& response, GProgressor* progress) {
  state_ = kGetting;
  abort_.Clear();
  const std::string url = GetURL();
  GNIPWorksHTTPResumer resumer(resumeFolder_, url);
  if (resumer.IsResuming()) {
    GNTransfer head(url, kSchemes, &abort_);
    Prepare(head);
    head.Set(CURLOPT_NOBODY, 1L);
    GNIPWorksHTTPResumer* none = nullptr;
    const GPathName kept = std::exchange(localFile_, GPathName());
    std::int32_t error;
    try {
      error = Run(head, response, nullptr, 0, none);
    } catch (...) {
      localFile_ = kept;
      throw;
    }
    localFile_ = kept;
    CheckResult(error);
    const std::string* modified = FindHeader(headers_, "Last-Modified");
    if (!resumer.PrepareRange(GetContentLength(headers_), modified ? curl_getdate(modified->c_str(), nullptr) : 0))
      return resumer.Finish(localFile_);
  }
  GNTransfer transfer(url, kSchemes, &abort_);
  Prepare(transfer);
  if (resumer.IsResuming()) transfer.Set(CURLOPT_RANGE, resumer.GetRange());
  CheckResult(Run(transfer, response, progress, resumer.GetStartPercent(), &resumer));
  resumer.Finish(localFile_);
}

void GNHTTPImp::Abort() {
  state_ = kAborted;
  abort_.Raise();
}

void GNHTTPImp::CheckResult(std::int32_t error) const {
  constexpr std::pair<std::int32_t, std::int32_t> kOwnRows[] = {{GNError::kHttpStatus, 10111145},
                                                                {152, 10111021},
                                                                {GNError::kScheme, 10111107},
                                                                {GNError::kRange, 10111117},
                                                                {156, 10111143},
                                                                {GNError::kLocalFile, 10111119},
                                                                {10091, 10111144}};
  if (error == GNError::kNone) return;
  if (error == GNError::kAborted) throw GNException(state_ == kAborted ? 10111016 : 10111010);
  for (const auto& [number, message] : kOwnRows) {
    if (number == error) throw GNException(message);
  }
  const std::int32_t common = GNError::GetCommonMessage(error);
  throw GNException(common ? common : GNCode::kInternal);
}

bool GNHTTPImp::GetStatusLine(GString& version, std::int32_t& code, GString& reason) const {
  constexpr std::string_view kProtocol = "HTTP/";
  if (state_ == kAborted || !statusLine_.starts_with(kProtocol)) return false;
  double number = 0;
  int status;
  char text[255], digits[16];
  const char* const end = statusLine_.c_str() + statusLine_.size();
  const char* const rest = std::from_chars(statusLine_.c_str() + kProtocol.size(), end, number).ptr;
  if (std::sscanf(rest, "%d %254[^*]", &status, text) != 2 || number < 1 || status < 100 || status > 599) return false;
  const auto written = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, 6);
  if (written.ec != std::errc()) return false;
  version = GString::FromUTF8(std::string_view(digits, written.ptr));
  code = status;
  reason = GString::FromUTF8(text);
  return true;
}

bool GNHTTPImp::GetHeaderName(std::int32_t index, GBuffer& name) const {
  if (index < 0 || index >= GetHeaderCount()) return false;
  name = GBuffer(headers_[static_cast<std::size_t>(index)].first);
  return true;
}

bool GNHTTPImp::GetHeaderValue(std::int32_t index, GBuffer& value) const {
  if (index < 0 || index >= GetHeaderCount()) return false;
  value = GBuffer(headers_[static_cast<std::size_t>(index)].second);
  return true;
}

std::int32_t PNMacHTTPConnectionTestImp::Test(const GBuffer& url) {
  GNTransfer transfer(url.ToStdString(), kSchemes);
  transfer.Set(CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
  const std::int32_t error = transfer.Run();
  isConnected_ = transfer.HasConnected();
  return error == GNError::kNone && !IsSuccess(transfer.GetStatus()) ? +GNError::kHttpStatus : error;
}
