// Downloads of a large file beside those of curl, from the same servers on this machine. Start tools/unpack-servers
// first. The library also waits until its file is on the disk; "synced" makes curl's do the same.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <cstdlib>
#include <filesystem>

#include "NetworkSupportLayer/ftp/GNFtpConnection.h"
#include "NetworkSupportLayer/http/GNHTTPImp.h"
#include "NetworkSupportLayer/module/GNNetwork.h"
#include "tests/NetworkSupportLayer/shared/TestServer.h"
#include "tests/TestFolder.h"

namespace {

// The shift is done in int before it is widened: 1 << 30 is 1,073,741,824 and still fits, while a
// shift by 31 would not.
constexpr std::int64_t kSize = 1 << 30;

// Members are initialised in the order below, so folder and port are ready before the
// constructor's body uses them. They are destroyed in reverse, so both server objects go before
// the folder they were started on.
struct Servers {
  Servers() {
    GNNetworkInitialize();
    WriteTestFile(folder / "big", "");
    // Resizing gives the file its length without writing a gigabyte; the bytes read back as zeros.
    std::filesystem::resize_file((folder / "big").GetNative(), kSize);
    WriteTestFile(folder / "nginx.conf",
                  "daemon off; master_process off; pid pid; error_log errors; events {}\n"
                  "http { client_body_temp_path t1; proxy_temp_path t2; fastcgi_temp_path t3; uwsgi_temp_path t4; "
                  "scgi_temp_path t5; access_log off; sendfile on; server { root .; listen 127.0.0.1:" +
                      std::to_string(httpPort) + "; } }\n");
    const std::string path = folder.GetPath().GetNative();
    // With -p the folder is nginx's prefix, so the relative names in the configuration resolve
    // inside it.
    http = std::make_unique<TestServer>(GetServerFile("usr/sbin/nginx"),
                                        std::vector<std::string>{"-p", path, "-e", "errors", "-c", "nginx.conf"},
                                        httpPort);
    ftp = std::make_unique<TestServer>("NetworkSupportLayer/ftp_server.py", std::vector<std::string>{path});
  }
  TestFolder folder;
  std::uint16_t httpPort = FindFreePort();
  std::unique_ptr<TestServer> http, ftp;
};

Servers& GetServers() {
  static Servers servers;
  return servers;
}

void ReportMemory(benchmark::State& state) {
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  // On Linux ru_maxrss counts kilobytes and is the peak of the whole process so far, so a later
  // benchmark reports at least the peak of those before it.
  state.counters["MB"] = static_cast<double>(usage.ru_maxrss) / 1024;
  state.SetBytesProcessed(state.iterations() * kSize);
}

void OwnHTTP(benchmark::State& state) {
  Servers& servers = GetServers();
  GNHTTPImp request(false);
  request.SetURL(GString::FromUTF8("http://" + servers.http->GetAddress() + "/big"));
  for (auto _ : state) request.GetToFile(servers.folder / "got", nullptr);
  ReportMemory(state);
}

void OwnFTP(benchmark::State& state) {
  Servers& servers = GetServers();
  GNFtpConnection session;
  // The login happens once, before the loop, and is not timed; curl logs in anew in each
  // iteration.
  session.Connect(GBuffer("127.0.0.1"), GBuffer("user"), GBuffer("pass wörd"), 60, servers.ftp->GetPort());
  for (auto _ : state) session->Download(GBuffer("big"), servers.folder / "got", true);
  ReportMemory(state);
}

void Curl(benchmark::State& state, bool isFTP, const char* then) {
  Servers& servers = GetServers();
  // The single quotes keep the password, which has a space, in one shell argument.
  const std::string address =
      isFTP ? "-u 'user:pass wörd' ftp://" + servers.ftp->GetAddress() : "http://" + servers.http->GetAddress();
  // The steps are joined by &&, so a failure of any of them gives the non-zero status that is
  // tested below, and a sync counts towards the time.
  const std::string command =
      "cd " + servers.folder.GetPath().GetNative() + " && curl -s -o got " + address + "/big" + then;
  for (auto _ : state) {
    if (std::system(command.c_str()) != 0) state.SkipWithError("curl failed");
  }
  state.SetBytesProcessed(state.iterations() * kSize);
}

}  // namespace

// Real time is needed for the comparison: curl works in a child process, whose processor time this
// process would not count.
BENCHMARK(OwnHTTP)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Curl, HTTP, false, "")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Curl, HTTP synced, false, " && sync got")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(OwnFTP)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Curl, FTP, true, "")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Curl, FTP synced, true, " && sync got")->Unit(benchmark::kMillisecond)->UseRealTime();
