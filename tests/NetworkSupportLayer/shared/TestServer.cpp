/*
 * Starts real servers as child processes for the network tests and supplies what they need:
 * unpacked programs, free ports and certificates. Both constructors of TestServer fork through
 * Start and then wait until the server can be reached: one reads the port from the server's first
 * line of output, the other tries to connect to a port that the caller has already put into the
 * arguments.
 */
#include "tests/NetworkSupportLayer/shared/TestServer.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "NetworkSupportLayer/module/GNNetwork.h"
#include "tests/SourceFolder.h"

namespace {

std::string GetServerFolder() { return GetSourcePath("build/servers/"); }

}  // namespace

void TestServer::Start(const std::string& program, std::vector<std::string> arguments, int output) {
  if (program[0] == '/') {
    arguments.insert(arguments.begin(), program);
  } else {
    arguments.insert(arguments.begin(), {"/usr/bin/python3", GetSourcePath("tests/" + program)});
  }
  std::vector<char*> words;
  for (std::string& argument : arguments) words.push_back(argument.data());
  words.push_back(nullptr);
  const std::string libraries = GetServerFolder() + "libraries";
  process_ = fork();
  if (process_ != 0) return;
  // Kills the server if the test process dies without calling Stop.
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  setenv("LD_LIBRARY_PATH", libraries.c_str(), 1);
  // The copy lacks O_CLOEXEC and outlives execv, unlike both ends of the pipe.
  if (output >= 0) dup2(output, STDOUT_FILENO);
  execv(words[0], words.data());
  _exit(127);
}

TestServer::TestServer(const std::string& program, std::vector<std::string> arguments) {
  int output[2];
  if (pipe2(output, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
  Start(program, std::move(arguments), output[1]);
  // With this end left open, fgets would wait forever for a server that died without a line.
  close(output[1]);
  FILE* lines = fdopen(output[0], "r");
  char line[256] = "";
  const bool hasStarted = std::fgets(line, sizeof line, lines);
  std::fclose(lines);
  if (!hasStarted) Fail(program + " did not start");
  port_ = static_cast<std::uint16_t>(std::atoi(line));
}

TestServer::TestServer(const std::string& program, std::vector<std::string> arguments, std::uint16_t port)
    : port_(port) {
  Start(program, std::move(arguments), -1);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  address.sin_port = htons(port);
  for (int tries = 0; tries < 1000; ++tries) {
    const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const bool answers = connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
    close(socket);
    if (answers) return;
    // 0 means still running. Otherwise the child has been reaped here, so Stop must not kill its
    // pid, which may belong to another process by now.
    if (waitpid(process_, nullptr, WNOHANG) != 0) throw std::runtime_error(program + " has ended instead of listening");
    usleep(20000);
  }
  Fail(program + " does not listen");
}

void TestServer::Stop() {
  kill(process_, SIGKILL);
  waitpid(process_, nullptr, 0);
}

// A constructor that throws gets no destructor call, so the child has to be ended here.
void TestServer::Fail(const std::string& reason) {
  Stop();
  throw std::runtime_error(reason);
}

StartedNetwork::StartedNetwork() { GNNetworkInitialize(); }
StartedNetwork::~StartedNetwork() { GNNetworkTerminate(); }

std::string GetServerFile(const std::string& path) {
  const std::string file = GetServerFolder() + path;
  if (!std::filesystem::exists(file))
    throw std::runtime_error(file + " is missing: tools/unpack-servers puts it there");
  return file;
}

// Port 0 lets the system choose. The socket is closed again, so the port is free but not reserved,
// and callers should use it at once.
std::uint16_t FindFreePort() {
  const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t length = sizeof address;
  bind(socket, reinterpret_cast<sockaddr*>(&address), length);
  getsockname(socket, reinterpret_cast<sockaddr*>(&address), &length);
  close(socket);
  return ntohs(address.sin_port);
}

void MakeTestCertificate(const std::string& folder) {
  const std::string command =
      "cd '" + folder +
      "' && exec >/dev/null 2>&1 && "
      "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -days 2 -subj '/CN=Test Authority' "
      "-keyout authority.key -out authority.pem && "
      "openssl req -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj '/CN=127.0.0.1' -keyout server.key "
      "-out server.csr && "
      "printf 'subjectAltName=IP:127.0.0.1' > names && "
      "openssl x509 -req -in server.csr -CA authority.pem -CAkey authority.key -CAcreateserial -days 2 -extfile names "
      "-out server.crt && cat server.crt server.key > server.pem";
  if (std::system(command.c_str()) != 0) throw std::runtime_error("no certificate");
}

// OpenSSL reads this variable for its trusted certificates; it holds for the whole process while
// the object lives.
TrustedAuthority::TrustedAuthority(const std::string& file) { setenv("SSL_CERT_FILE", file.c_str(), 1); }
TrustedAuthority::~TrustedAuthority() { unsetenv("SSL_CERT_FILE"); }
