/*
 * Sends mail through the SMTP client to a Python server that writes down what it got, and to
 * servers that misbehave. The tests compare the envelope, headers and parts as received, and for
 * failures the text that the sender keeps. SendEmail returns false for these failures, so the
 * reason has to be read from sender_ before the next send.
 */
#include "NetworkSupportLayer/mail/GNSendEmailImp.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "tests/NetworkSupportLayer/shared/TestServer.h"
#include "tests/TestFolder.h"

namespace {

class Mail : public testing::Test {
 protected:
  StartedNetwork network_;

  // The recipient comes first, then the sender. The recipient's name holds quotes and angle
  // brackets, which would break the To header if it weren't quoted.
  GNEmail MakeMail() const {
    return {GString("ann@example"),
            GString::FromUTF8("Änne \"A\" <x>"),
            GString("bob@example"),
            GString("Bob"),
            GString::FromUTF8("Größe"),
            GString::FromUTF8("<p>Grüße</p>"),
            {}};
  }
  bool Send(std::uint16_t port, const GNEmail& mail, GProgressor* progress = nullptr) {
    return sender_.SendEmail(GString("127.0.0.1"), port, mail, progress);
  }

  TestFolder folder_;
  GNSendEmailImp sender_;
};

}  // namespace

TEST_F(Mail, ArrivesAsItWasWritten) {
  const TestServer server("NetworkSupportLayer/post_server.py", {"smtp", folder_.GetPath().GetNative()});
  WriteTestFile(folder_ / "page.pdf", std::string(200000, 'x'));
  GNEmail mail = MakeMail();
  mail.attachments.Append(folder_ / "page.pdf");
  sender_.SetAuthentication(GString("user"), GString::FromUTF8("pass wörd"));
  struct Progressor final : GProgressor {
  } progress;
  progress.SetValue(0);
  progress.SetState(100);
  ASSERT_TRUE(Send(server.GetPort(), mail, &progress)) << sender_.GetErrorText().ToUTF8();
  EXPECT_EQ(progress.GetValue(), 100);
  // The first line is the envelope, sender before recipient; then come the headers and one line
  // for each part.
  EXPECT_EQ(ReadTestFile(folder_ / "got"),
            "bob@example > ann@example\n"
            "From: Bob <bob@example>\nTo: \"Änne \\\"A\\\" <x>\" <ann@example>\nSubject: Größe\n"
            "text/html None: <p>Grüße</p>\n"
            "application/pdf page.pdf: 200000 bytes 1371472498\n");
  EXPECT_TRUE(sender_.GetErrorText().IsEmpty() && sender_.GetErrorDetails().IsEmpty());

  mail.recipient = GString("refused@example");
  EXPECT_FALSE(Send(server.GetPort(), mail));
  EXPECT_EQ(sender_.GetErrorText().ToUTF8(),
            "Error while sending the e-mail: SMTP protocol error (error code: 161)\n"
            "Detailed description: \"554 No such user here\"");
}

TEST_F(Mail, TellsWhyItWasNotSent) {
  const TestServer server("NetworkSupportLayer/post_server.py", {"smtp", folder_.GetPath().GetNative()});
  GNEmail mail = MakeMail();
  sender_.SetAuthentication(GString("user"), GString("secret"));
  EXPECT_FALSE(Send(server.GetPort(), mail));
  EXPECT_NE(sender_.GetErrorText().ToUTF8().find("535 5.7.8"), std::string::npos);
  // The details keep the dialogue with the client's login masked; none of the forms of the
  // password listed below may appear in it.
  EXPECT_NE(sender_.GetErrorDetails().ToUTF8().find("Client: ********\n"), std::string::npos);
  for (const char* form : {"secret", "c2VjcmV0", "AHMyIYPRs7KhncL7"})
    EXPECT_EQ(sender_.GetErrorDetails().ToUTF8().find(form), std::string::npos) << form;

  EXPECT_FALSE(Send(FindFreePort(), mail));
  EXPECT_EQ(sender_.GetErrorText().ToUTF8(),
            "Error while connecting with the SMTP server: Connection refused (error code: 10061)");
  // The login data is still wrong, yet the error names the file, so attachments are opened before
  // the dialogue gets to the login.
  mail.attachments.Append(folder_ / "missing");
  EXPECT_FALSE(Send(server.GetPort(), mail));
  EXPECT_EQ(sender_.GetErrorText().ToUTF8(),
            "Error while initializing e-mail send operation: Can't open attached file (error code: 302)");
  mail = MakeMail();
  // Put between the angle brackets of RCPT TO, this would end the command after a@b and add c@d as
  // a second recipient.
  mail.recipient = GString("a@b>\r\nRCPT TO:<c@d");
  EXPECT_FALSE(Send(server.GetPort(), mail));

  // An answer that didn't end the dialogue is no reason.
  const TestServer breaking("NetworkSupportLayer/false_server.py", {"breaking"});
  EXPECT_FALSE(Send(breaking.GetPort(), MakeMail()));
  EXPECT_EQ(sender_.GetErrorText().ToUTF8().find("502"), std::string::npos) << sender_.GetErrorText().ToUTF8();

  const TestServer silent("NetworkSupportLayer/false_server.py", {"silent"});
  // Holds from here on; the sends above ran with the default timeout.
  sender_.SetTimeout(1);
  EXPECT_FALSE(Send(silent.GetPort(), MakeMail()));
  EXPECT_NE(sender_.GetErrorText().ToUTF8().find("timed out"), std::string::npos);
}
