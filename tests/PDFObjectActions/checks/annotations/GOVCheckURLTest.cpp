/*
 * Runs the link check, visitor 4762, against servers that the tests open on this machine.
 * Documents are made of link annotations, and the findings are compared with the number of
 * requests that a server counted. Any answer, even a 404, means that the address was reached,
 * while a refused connection or a silent server gives a finding. The last test sends the requests
 * through a proxy and follows its password through the settings and the report.
 */
#include "PDFObjectActions/checks/annotations/GOVCheckURL.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <thread>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "pdf-core/settings/GSettingsStore.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

// On a free port of this machine. It has none of the pages that it is asked for.
class LocalServer {
 public:
  // Port 0 in the zeroed address lets the system choose a free port, which getsockname() then
  // tells. The socket listens before the thread starts, so a client can connect as soon as the
  // constructor is done.
  LocalServer() : socket_(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    EXPECT_EQ(bind(socket_, reinterpret_cast<sockaddr*>(&address), length), 0);
    EXPECT_EQ(getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &length), 0);
    port_ = ntohs(address.sin_port);
    EXPECT_EQ(listen(socket_, 8), 0);
    thread_ = std::thread([this] { Serve(); });
  }
  // shutdown() makes the waiting accept() fail, which ends Serve(). The socket is closed only
  // after the join, since its number could otherwise be given to something else while the thread
  // still uses it.
  ~LocalServer() {
    shutdown(socket_, SHUT_RDWR);
    thread_.join();
    close(socket_);
  }
  std::string GetAddress() const { return "127.0.0.1:" + std::to_string(port_); }
  int GetPort() const { return port_; }
  int GetRequests() const { return requests_; }

 private:
  // Takes one client at a time. The close() in the loop's step is reached by continue as well, and
  // a connection that sends nothing does not count as a request.
  void Serve() {
    for (int client; (client = accept(socket_, nullptr, nullptr)) >= 0; close(client)) {
      char request[4096];
      if (read(client, request, sizeof request) <= 0) continue;
      ++requests_;
      constexpr std::string_view kAnswer = "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
      EXPECT_EQ(write(client, kAnswer.data(), kAnswer.size()), std::ssize(kAnswer));
    }
  }

  int socket_, port_ = 0;
  // Atomic because the server's thread counts while the test's thread reads.
  std::atomic<int> requests_ = 0;
  std::thread thread_;
};

std::string Link(const std::string& url) { return "annot /Subtype/Link/A<</S/URI/URI(" + url + ")>>"; }

}  // namespace

class GOVCheckURLTest : public testing::Test, public VisitorBench {};

TEST_F(GOVCheckURLTest, AsksEachServerOnce) {
  // The temporary server is destroyed at the end of its statement, so nobody listens on that port
  // any more and connections are refused.
  std::string closed;
  { closed = LocalServer().GetAddress(); }
  const LocalServer server;
  const std::string answered = "http://" + server.GetAddress() + "/gone";
  const auto document = Open(Link(answered) + " & " + Link(answered) + " & " + Link("http://" + closed) + " & " +
                             Link(closed) + " & " + Link("mailto:a@" + closed) + " & " + Link("file:///none"));
  const auto complaint = [](const std::string& url) {
    return "A link annotation uses URL " + url + " that cannot be reached (1x on page 1)";
  };
  // The two equal links to the server that answers lead to one request and no finding. The closed
  // address is reported twice, each time as it was written, and the mailto and file links are
  // passed over.
  EXPECT_EQ(RunVisitors(*document, MakeVisitors("4762:")).GetText(),
            complaint("http://" + closed) + " & " + complaint(closed));
  EXPECT_EQ(server.GetRequests(), 1);
}

TEST_F(GOVCheckURLTest, ReadsAddressesAsBrowsersDo) {
  const LocalServer server;
  const std::string address = "http://" + server.GetAddress();
  // The doubled backslashes reach the PDF string as escapes, so the addresses hold real line
  // breaks, one at the front and one within the path. All three links must still arrive as
  // requests.
  const auto document = Open(Link(address + "/price list.pdf") + " & " + Link("\\n" + address + " ") + " & " +
                             Link(address + "/a\\r\\nb"));
  EXPECT_EQ(RunVisitors(*document, MakeVisitors("4762:")).GetText(), "");
  EXPECT_EQ(server.GetRequests(), 3);
}

// Nobody calls accept() on this socket, but the system completes connections up to the backlog of
// 64, which is enough for the 40 links. Clients get connected and then wait for an answer that
// never comes.
TEST_F(GOVCheckURLTest, WaitsForManySilentServersAsForOne) {
  const int silent = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t length = sizeof address;
  ASSERT_EQ(bind(silent, reinterpret_cast<sockaddr*>(&address), length), 0);
  ASSERT_EQ(getsockname(silent, reinterpret_cast<sockaddr*>(&address), &length), 0);
  ASSERT_EQ(listen(silent, 64), 0);
  std::string links;
  for (int i = 0; i < 40; ++i) {
    links += (i > 0 ? " & " : "") +
             Link("http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/" + std::to_string(i));
  }
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(RunVisitors(*Open(links), MakeVisitors("4762:")).findings.size(), 40u);
  // One after another, 40 waits would have to take about 0.6 seconds each to stay below 25. Longer
  // ones fit only if they overlap.
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(25));
  close(silent);
}

TEST_F(GOVCheckURLTest, GoesThroughTheProxyAndGuardsItsPassword) {
  // Points the user's preferences folder to the test's own until ClearSpecialFolders() at the end.
  GFileSystem::SetSpecialFolder(kUserPrefsFolder, folder_.GetPath());
  const LocalServer proxy;
  GOVCheckURL original;
  original.UseProxy(GString("127.0.0.1"), proxy.GetPort(), GString("me"), GString("hidden words"));
  original.EnableLogging(true);
  const GADict stored = WriteVisitor(original);
  // The stored settings must not show the password in plain text, yet ReadWithIdentity() has to
  // bring it back whole.
  EXPECT_EQ(DescribeObject(stored).find("hidden"), std::string::npos);

  GOVTable table;
  auto& check = table.Add<GOVCheckURL>();
  check.ReadWithIdentity(GSettingsStore(stored));
  check.StoreParameters();
  EXPECT_EQ(*check.GetParameter("ProxyPassword")->Get<GString>(), GString("hidden words"));
  // The proxy's 404 counts as an answer, so there is no finding. Its one request shows that the
  // link was not asked for directly.
  EXPECT_EQ(RunVisitors(*Open(Link("http://127.0.0.2/")), table).GetText(), "");
  EXPECT_EQ(proxy.GetRequests(), 1);

  check.UseProxy(GString("127.0.0.1"), 1, GString("me"), GString("hidden words"));  // nobody answers there
  GrReportDatabase database;
  const GrReportDatabaseScope scope(database);
  GOVActor::GetCurrent()->Act(*Open(Link("http://127.0.0.2/")), table);
  database.SaveCopy(folder_ / "findings");
  const std::string findings = ReadTestFile(folder_ / "findings");
  // The finding has to be in the saved file, or the absence of the password from it would prove
  // nothing.
  EXPECT_NE(findings.find("BadURL"), std::string::npos);
  EXPECT_EQ(findings.find("hidden"), std::string::npos);
  GFileSystem::ClearSpecialFolders();
}
