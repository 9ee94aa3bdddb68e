#pragma once

#include <cstdint>
#include <deque>
#include <string>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

class GPathName;
class GProgressor;

// One mail: who gets what from whom.
struct GNEmail {
  GString recipient, recipientName;
  GString sender, senderName;
  GString subject;
  GString body;  // HTML
  GTable<GPathName> attachments;
};

// Sends mail through an SMTP server, and tells in two texts why it could not.
class GNSendEmailImp {
 public:
  // For all mails from now on. Without a user nobody logs on.
  void SetAuthentication(const GString& user, const GString& password);
  // In seconds without any movement.
  void SetTimeout(std::int32_t seconds) { timeout_ = seconds; }

  bool SendEmail(const GString& server, std::uint16_t port, const GNEmail& mail, GProgressor* progress);

  // About the last mail: a sentence for the user, and what the server or the dialogue with it says. Empty when it was
  // sent.
  const GString& GetErrorText() const { return errorText_; }
  const GString& GetErrorDetails() const { return errorDetails_; }

 private:
  enum Step : std::int32_t {
    kServer = 99600,
    kPort = 99601,
    kConnecting = 99602,
    kSending = 99603,
    kPreparing = 99604
  };

  void AddToTrail(bool isSent, std::string_view line);
  bool Fail(std::int32_t error, Step step, const std::string& reply = "");

  std::string user_, password_;
  std::int32_t timeout_ = 60;
  GString errorText_, errorDetails_;
  std::deque<std::string> trail_;
  bool isLoggingOn_ = false;
};

// The text in the form in which headers carry any letters: "=?UTF-8?B?...?=". Empty for an empty one.
std::string GNEncodeMailWord(const GString& text);
