#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "BasicFrameworkCoreLayer/presets/GxfXmlTree.h"

namespace MonotypeMFS {

enum FontFormat : std::int32_t { kTrueType, kType1, kType1Names, kCIDType1, kAnyFormat };
enum MatchingRule : std::int32_t { kExact, kNormalized, kFuzzy, kAnyMatch };
// Why the service is told what it is told.
enum Reason : std::int32_t { kUnusableFont = -3, kUnusedFont = 0, kPurchase = 1 };

// What is to be paid for together.
struct Job {
  std::string id;  // empty while none is open
  std::int32_t reason = 0;
  std::string privateData;      // of the next job, or the open one
  std::set<std::string> fonts;  // by the service's identifiers
};

// A session with the font service. It logs on when it is made; GetStatus tells whether that went well, and every
// request of a session that did not answers the same again, unsent. Each request answers a Status. The open job ends
// unpaid with the session.
class Connection {
 public:
  // The service's address, with its path; all texts in UTF-8.
  Connection(const std::string& applicationKey, const std::string& token, const std::string& url);
  Connection(const Connection&) = delete;
  Connection& operator=(const Connection&) = delete;
  ~Connection();

  std::int32_t GetStatus() const { return status_; }
  const Job& GetJob() const { return job_; }

  // Appends identifiers, the best first. None is no failure.
  std::int32_t FindFontByName(const std::string& name, std::int32_t count, std::vector<std::string>& found,
                              FontFormat format, MatchingRule rule);
  std::int32_t GetJobPrice(std::uint32_t& price);
  // Does nothing while one is open.
  std::int32_t StartJob();
  // An empty text, or an XML document.
  std::int32_t UpdateJobPrivateData(std::int32_t reason, const std::string& privateData);
  // Both open a job when they need one.
  std::int32_t AddFontToJob(const std::string& font);
  std::int32_t DownloadFont(const std::string& font, std::string& program);
  std::int32_t RemoveFontFromJob(const std::string& font, std::int32_t reason, const std::string& privateData);
  // Pays for its fonts; without any it is cancelled.
  std::int32_t CloseJob();
  std::int32_t CancelJob(std::int32_t reason, const std::string& privateData);

 private:
  struct Parameter {
    const char* name;
    std::string value;  // an empty one is left out
  };
  enum Method { kGet, kPost };
  struct Request {
    const char* operation;
    Method method = kGet;
    std::vector<Parameter> parameters = {};
    std::string body = {};
    bool mayBeEmpty = false;
  };
  using Path = std::initializer_list<std::string_view>;

  std::int32_t Authenticate(const std::string& token);
  // The answer's document, once it is no refusal; none where an empty answer is allowed.
  std::int32_t Ask(const Request& request, GxfDocument& answer);
  std::int32_t Send(const Request& request, const std::string& key, GxfDocument& answer);
  std::int32_t AskStatus(const Request& request);
  std::int32_t AskValue(const Request& request, Path path, std::string& value);

  std::string applicationKey_, url_;
  std::string authorizationKey_;
  bool wasSent_ = false;  // whether anything of the last request left this machine
  std::int32_t status_;
  Job job_;
};

}  // namespace MonotypeMFS
