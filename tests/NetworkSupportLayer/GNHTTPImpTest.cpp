/*
 * Checks the HTTP client against real servers: nginx for uploads, downloads, redirects, resuming
 * and TLS, and Python scripts for reading a form and for bad behaviour. StartServer puts the
 * certificate, web root and configuration into the test's folder before nginx starts. Aim points
 * the shared request_ at a path, and settings made on it last through the rest of the test. What
 * went over the wire is read back from nginx's logs and from the files left in the folder.
 */
#include "NetworkSupportLayer/http/GNHTTPImp.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "NetworkSupportLayer/module/GNException.h"
#include "NetworkSupportLayer/transport/GNError.h"
#include "tests/NetworkSupportLayer/shared/TestServer.h"
#include "tests/TestFolder.h"

namespace {

constexpr std::int32_t kRefusedByServer = 10111145, kHttpAborted = 10111016, kHttpTimedOut = 10111010,
                       kNoCertificate = 10111050, kWrongScheme = 10111107, kNoAttachedFile = 10111119;

class Http : public testing::Test {
 protected:
  // Stands first so that it is built before request_ and destroyed after it.
  StartedNetwork network_;

  // nginx over the folder "www": below /whole without ranges, and the same by TLS.
  void StartServer() {
    MakeTestCertificate(folder_.GetPath().GetNative());
    std::filesystem::create_directories((folder_ / "www/whole").GetNative());
    port_ = FindFreePort();
    const std::uint16_t tlsPort = FindFreePort();
    secure_ = "https://127.0.0.1:" + std::to_string(tlsPort) + "/";
    // nginx stays one process in the foreground, so the pid that TestServer forked is the one it
    // kills. The names are relative to the folder given by -p. Without client_max_body_size 0 the
    // default of 1m would turn away the 3 MiB upload. The rate limit makes the 8 MiB download take
    // about (8 - 1) / 20 = 0.35 seconds, which leaves time to abort it halfway.
    WriteTestFile(folder_ / "nginx.conf", R"(daemon off; master_process off; pid pid; error_log errors;
events {}
http {
  log_format plain '$request_method $request_uri $status'; access_log log plain;
  log_format types '$request_method $content_type'; access_log types types;
  client_body_temp_path t1; proxy_temp_path t2; fastcgi_temp_path t3; uwsgi_temp_path t4; scgi_temp_path t5;
  server {
    listen 127.0.0.1:)" + std::to_string(port_) +
                                              R"(;
    listen 127.0.0.1:)" + std::to_string(tlsPort) +
                                              R"( ssl;
    ssl_certificate server.pem; ssl_certificate_key server.pem;
    root www; client_max_body_size 0;
    location / { dav_methods PUT DELETE; limit_rate_after 1m; limit_rate 20m; }
    location /whole/ { max_ranges 0; }
    location /again/ { return 302 /again/; }
    location /moved/ { return 302 /; }
    location /away/ { return 302 file:///etc/passwd; }
  }
})");
    server_ = std::make_unique<TestServer>(
        GetServerFile("usr/sbin/nginx"),
        std::vector<std::string>{"-p", folder_.GetPath().GetNative(), "-e", "errors", "-c", "nginx.conf"}, port_);
  }
  void Aim(const std::string& path) {
    request_.SetURL(GString::FromUTF8("http://127.0.0.1:" + std::to_string(port_) + "/" + path));
  }
  std::string Get() {
    GBuffer response;
    request_.Get(response, nullptr);
    return response.ToStdString();
  }
  std::int32_t GetCode() {
    return GetThrownCode([&] { Get(); });
  }

  TestFolder folder_;
  std::unique_ptr<TestServer> server_;
  std::uint16_t port_ = 0;
  std::string secure_;
  GNHTTPImp request_{false};
};

// Aborts the request when half is there.
struct Impatience final : GProgressor {
  explicit Impatience(GNHTTPImp& aborted) : request(aborted) {}
  void OnValueChanged(std::int32_t value) override {
    // The value counts in parts of INT32_MAX, not in bytes: of 8 MiB, 6 MiB would be about
    // 1610612735, above the limit of 1073741823.
    if (value > INT32_MAX / 2) request.Abort();
  }
  GNHTTPImp& request;
};

}  // namespace

TEST_F(Http, SendsAndFetches) {
  StartServer();
  GBuffer response;
  Aim("größer file.txt");
  request_.SetFormFields({{GBuffer("a"), GBuffer("1")}, {GBuffer("b"), GBuffer("2")}});
  request_.Put(response, nullptr);
  EXPECT_EQ(ReadTestFile(folder_ / "www/größer file.txt"), "a=1&b=2");
  request_.SetQueryFields({{GBuffer("q"), GBuffer("x")}});
  EXPECT_EQ(Get(), "a=1&b=2");
  GString version, reason;
  std::int32_t code = 0;
  EXPECT_TRUE(request_.GetStatusLine(version, code, reason));
  EXPECT_EQ(version.ToUTF8() + " " + std::to_string(code) + " " + reason.ToUTF8(), "1.100000 200 OK");
  EXPECT_GT(request_.GetHeaderCount(), 3);

  // The file becomes the whole body, with nothing of the form fields still set: 3 << 20 is 3145728
  // bytes, exactly the size found on the server.
  WriteTestFile(folder_ / "body", std::string(3 << 20, 'x'));
  request_.SetFileFields({{GBuffer(), folder_ / "body"}});
  request_.Put(response, nullptr);
  EXPECT_EQ(ReadTestFile(folder_ / "www/größer file.txt").size(), 3u << 20);
  request_.Delete(response, nullptr);
  EXPECT_FALSE(std::filesystem::exists((folder_ / "www/größer file.txt").GetNative()));
  EXPECT_NE(ReadTestFile(folder_ / "log").find("GET /gr%C3%B6%C3%9Fer%20file.txt?q=x 200\n"), std::string::npos);
  EXPECT_TRUE(ReadTestFile(folder_ / "types").starts_with("PUT application/x-www-form-urlencoded\nGET -\nPUT -\n"));

  // A plain post tells its failure by the status alone.
  request_.Post(response, nullptr);
  // The file was deleted above, hence the 404. Post returns normally, while GetToFile throws
  // kRefusedByServer for that status.
  EXPECT_TRUE(request_.GetStatusLine(version, code, reason));
  EXPECT_EQ(code, 404);
}

TEST_F(Http, NeverHarmsAFileByFailing) {
  StartServer();
  WriteTestFile(folder_ / "mine", "old");
  Aim("missing");
  EXPECT_EQ(GetThrownCode([&] { request_.GetToFile(folder_ / "mine", nullptr); }), kRefusedByServer);
  EXPECT_EQ(ReadTestFile(folder_ / "mine"), "old");
  EXPECT_NE(GetThrownCode([&] { request_.SetLocalFile(folder_ / "mine"), Get(); }), 0);
  // An empty path takes the setting back, so that the Get calls below fill their buffer again.
  request_.SetLocalFile(GPathName());

  WriteTestFile(folder_ / "www/index.html", "home");
  Aim("moved/");
  EXPECT_EQ(GetThrownCode([&] { request_.GetToFile(folder_ / "mine", nullptr); }), kRefusedByServer);
  EXPECT_EQ(ReadTestFile(folder_ / "mine"), "old");
  request_.SetFollowRedirects(true);
  EXPECT_EQ(Get(), "home");
  Aim("again/");
  EXPECT_EQ(GetCode(), kRefusedByServer);
  Aim("away/");
  EXPECT_EQ(GetCode(), kWrongScheme);
  request_.SetURL(GString("file:///etc/passwd"));
  EXPECT_EQ(GetCode(), kWrongScheme);
  // Unchecked, the line break would put a second request line on the wire.
  Aim("x\r\nDELETE /index.html");
  EXPECT_EQ(GetCode(), GNCode::kInvalidArgument);

  request_.SetURL(GString::FromUTF8(secure_));
  EXPECT_EQ(GetCode(), kNoCertificate);
  const TrustedAuthority trusted((folder_ / "authority.pem").GetNative());
  // The request that just failed now passes, so the trust file has to be looked up anew and not
  // kept from the first try.
  EXPECT_EQ(Get(), "home");
}

TEST_F(Http, GoesOnWhereADownloadBrokeOff) {
  StartServer();
  std::string content(8 << 20, '\0');
  // Every seventh byte depends on its place, so a part put at the wrong offset shows: byte 259 is
  // 259 >> 8 = 1, while byte 7 is 0.
  for (std::size_t i = 0; i < content.size(); i += 7) content[i] = static_cast<char>(i >> 8);
  WriteTestFile(folder_ / "www/big", content);
  WriteTestFile(folder_ / "www/whole/big", content);
  std::filesystem::create_directory((folder_ / "parts").GetNative());
  request_.SetResumeEnabled(true);
  request_.SetResumeFolder(folder_ / "parts");
  // Leaves a broken-off download behind: the target keeps its old text, so the received half has
  // to lie in the resume folder.
  const auto breakOff = [&](const std::string& path) {
    Aim(path);
    WriteTestFile(folder_ / "mine", "old");
    Impatience progress(request_);
    EXPECT_EQ(GetThrownCode([&] { request_.GetToFile(folder_ / "mine", &progress); }), kHttpAborted);
    EXPECT_EQ(ReadTestFile(folder_ / "mine"), "old");
  };

  breakOff("big");
  request_.GetToFile(folder_ / "mine", nullptr);
  EXPECT_TRUE(ReadTestFile(folder_ / "mine") == content);
  // HEAD first asks what the server has now, and 206 means that a range was sent, not the whole
  // file.
  EXPECT_TRUE(ReadTestFile(folder_ / "log").ends_with("HEAD /big 200\nGET /big 206\n"));

  breakOff("whole/big");  // the server sends all again
  // The answer is a full 200 here; adding it to the kept half would give about 12 MiB instead of
  // 8.
  request_.GetToFile(folder_ / "mine", nullptr);
  EXPECT_TRUE(ReadTestFile(folder_ / "mine") == content);

  breakOff("big");  // another file of the same length has come
  // The length stays the same, so the size can't tell the files apart.
  std::replace(content.begin(), content.end(), '\1', '\2');
  WriteTestFile(folder_ / "www/big", content);
  // HTTP dates count whole seconds; an hour's step makes Last-Modified differ even if both files
  // were written in the same second.
  std::filesystem::last_write_time((folder_ / "www/big").GetNative(),
                                   std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
  request_.GetToFile(folder_ / "mine", nullptr);
  EXPECT_TRUE(ReadTestFile(folder_ / "mine") == content);
  EXPECT_TRUE(std::filesystem::is_empty((folder_ / "parts").GetNative()));
}

TEST_F(Http, SendsAFormThatOthersRead) {
  const TestServer server("NetworkSupportLayer/post_server.py", {"http", folder_.GetPath().GetNative()});
  WriteTestFile(folder_ / "ä b.txt", "content of a file");
  GNHTTPImp form(true);
  form.SetURL(GString::FromUTF8("http://" + server.GetAddress() + "/"));
  form.SetFileFields({{GBuffer("first"), folder_ / "ä b.txt"}});
  // The & and = in the value would break up a urlencoded form; here they must arrive as data.
  form.SetFormFields({{GBuffer("größe"), GBuffer("a&b=c")}, {GBuffer("empty"), GBuffer()}});
  GBuffer response;
  form.Post(response, nullptr);
  EXPECT_EQ(response, "thanks");
  EXPECT_EQ(ReadTestFile(folder_ / "got"), "first ä b.txt: content of a file\ngröße None: a&b=c\nempty None: \n");
  form.SetFileFields({{GBuffer("first"), folder_ / "missing"}});
  EXPECT_EQ(GetThrownCode([&] { form.Post(response, nullptr); }), kNoAttachedFile);
}

TEST_F(Http, GivesUpInTime) {
  const TestServer silent("NetworkSupportLayer/false_server.py", {"silent"});
  request_.SetURL(GString::FromUTF8("http://" + silent.GetAddress() + "/"));
  request_.SetTimeout(1);
  EXPECT_EQ(GetCode(), kHttpTimedOut);
  const TestServer dropping("NetworkSupportLayer/false_server.py", {"lying"});
  WriteTestFile(folder_ / "mine", "old");
  request_.SetURL(GString::FromUTF8("http://" + dropping.GetAddress() + "/"));
  EXPECT_NE(GetThrownCode([&] { request_.GetToFile(folder_ / "mine", nullptr); }), 0);
  EXPECT_EQ(ReadTestFile(folder_ / "mine"), "old");

  PNMacHTTPConnectionTestImp test;
  // A dropped connection still proves that something listened, so IsConnected holds; a refused one
  // does not.
  EXPECT_EQ(test.Test(GBuffer("http://" + dropping.GetAddress() + "/")), GNError::kDropped);
  EXPECT_TRUE(test.IsConnected());
  EXPECT_EQ(test.Test(GBuffer("http://127.0.0.1:" + std::to_string(FindFreePort()))), GNError::kRefused);
  EXPECT_FALSE(test.IsConnected());
}
