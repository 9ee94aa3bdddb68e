#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "NetworkSupportLayer/transport/GNAbortSignal.h"

class GNIPWorksHTTPResumer;
class GNTransfer;
class GProgressor;

using GNField = GPair<GBuffer, GBuffer>;        // name and value
using GNFileField = GPair<GBuffer, GPathName>;  // name and file

// Requests by HTTP and HTTPS: set what the next one needs, then send it. All settings stay for further ones. The answer
// goes to the buffer of the call, or to the local file, whose old content stays whole unless all went well. Failures
// are GNExceptions. One thread uses it; only Abort may come from another.
class GNHTTPImp {
 public:
  // How the server is told who asks. The ready ones take the whole authorization value.
  enum Authentication : std::int32_t {
    kBasic = 0,
    kDigest = 1,
    kReadyValue = 2,
    kNobody = 3,
    kNTLM = 4,
    kNegotiate = 5,
    kReadyToken = 6,
  };

  // With upload, a post sends files and fields as parts of a form.
  explicit GNHTTPImp(bool withUpload) : withUpload_(withUpload) {}

  void SetURL(const GString& url) { url_ = url.ToUTF8(); }
  // In seconds without any movement; 0 for the usual one.
  void SetTimeout(std::int32_t seconds) { timeout_ = seconds; }
  std::int32_t GetTimeout() const { return timeout_; }
  void SetAuthentication(std::int32_t scheme, const GBuffer& value);
  void SetUser(const GString& user) { user_ = user.ToUTF8(); }
  void SetPassword(const GString& password) { password_ = password.ToUTF8(); }
  // The first file, of these and then of those, is the body of a put and of a plain post.
  void SetFileFields(const GTable<GNFileField>& fields) { files_ = fields; }
  void SetFilePathFields(const GTable<GNField>& fields) { filePaths_ = fields; }
  void SetFormFields(const GTable<GNField>& fields) { form_ = fields; }
  // Behind the address of a get.
  void SetQueryFields(const GTable<GNField>& fields) { query_ = fields; }
  // But for those of the query.
  void ClearFields();
  void SetLocalFile(const GPathName& file) { localFile_ = file; }
  void SetExtraHeaders(const GBuffer& lines) { extraHeaders_ = lines; }
  const GBuffer& GetExtraHeaders() const { return extraHeaders_; }
  // A get into a local file then keeps what came in this folder until it is complete, and goes on from there.
  void SetResumeEnabled(bool enabled) { isResuming_ = enabled; }
  void SetResumeFolder(const GPathName& folder) { resumeFolder_ = folder; }
  // At most ten times a request; at first never.
  void SetFollowRedirects(bool follow) { follows_ = follow; }
  // Escapes what can't stand in an address; at first it does.
  void SetEncodeURL(bool encode) { encodesURL_ = encode; }

  // A plain post whose answer is a failure returns all the same: ask for the status.
  void Post(GBuffer& response, GProgressor* progress);
  void Put(GBuffer& response, GProgressor* progress);
  void Get(GBuffer& response, GProgressor* progress);
  void GetToFile(const GPathName& file, GProgressor* progress);
  void Delete(GBuffer& response, GProgressor* progress);
  // What runs now ends with 10111016.
  void Abort();

  // Of the last request; nothing after Abort. False, and no change, for a line that is none of HTTP.
  bool GetStatusLine(GString& version, std::int32_t& code, GString& reason) const;
  std::int32_t GetHeaderCount() const { return state_ == kAborted ? 0 : static_cast<std::int32_t>(headers_.size()); }
  bool GetHeaderName(std::int32_t index, GBuffer& name) const;
  bool GetHeaderValue(std::int32_t index, GBuffer& value) const;
  const GString& GetLastErrorText() const { return errorText_; }

 private:
  enum State { kIdle, kPosting, kPutting, kGetting, kDeleting, kAborted };
  class Progress;

  std::string GetURL() const;
  void Prepare(GNTransfer& transfer);
  void PrepareBody(GNTransfer& transfer);
  void PrepareForm(GNTransfer& transfer);
  // Runs with the body going where it belongs; answers a GNError.
  std::int32_t Run(GNTransfer& transfer, GBuffer& response, GProgressor* progress, std::int32_t startPercent = 0,
                   GNIPWorksHTTPResumer* resumer = nullptr);
  void Send(State state, const char* method, GBuffer& response, GProgressor* progress);
  void GetResumed(GBuffer& response, GProgressor* progress);
  void CheckResult(std::int32_t error) const;

  const bool withUpload_;
  std::string url_, user_, password_, authorization_;
  std::int32_t authentication_ = kBasic, timeout_ = 60;
  GTable<GNFileField> files_;
  GTable<GNField> filePaths_, form_, query_;
  GBuffer extraHeaders_;
  GPathName localFile_, resumeFolder_;
  bool isResuming_ = false, follows_ = false, encodesURL_ = true;

  std::atomic<State> state_ = kIdle;
  GNAbortSignal abort_;
  std::string statusLine_;
  std::vector<std::pair<std::string, std::string>> headers_;
  GString errorText_;
};

// "a=1&b=2", nothing escaped.
std::string GNBuildFieldString(const GTable<GNField>& fields);

// Whether a server can be reached at all.
class PNMacHTTPConnectionTestImp {
 public:
  // The GNError of a get.
  std::int32_t Test(const GBuffer& url);
  // Whether the last test got as far as the server.
  bool IsConnected() const { return isConnected_; }

 private:
  bool isConnected_ = false;
};
