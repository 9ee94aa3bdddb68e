#pragma once

#include <sys/types.h>

#include <cstdint>
#include <string>
#include <vector>

// A server that a test starts on a free port of 127.0.0.1; it ends with this object, and with the test whatever
// happens. The program tells the port, or anything else that the test waits for, in its first line of output.
class TestServer {
 public:
  // `program` is a script of this folder, which Debian's Python runs, or the path of a program.
  TestServer(const std::string& program, std::vector<std::string> arguments = {});
  // One that tells nothing: it has started when it listens on the port that it was given.
  TestServer(const std::string& program, std::vector<std::string> arguments, std::uint16_t port);
  TestServer(const TestServer&) = delete;
  TestServer& operator=(const TestServer&) = delete;
  ~TestServer() { Stop(); }

  std::uint16_t GetPort() const { return port_; }
  std::string GetAddress() const { return "127.0.0.1:" + std::to_string(port_); }

 private:
  void Start(const std::string& program, std::vector<std::string> arguments, int output);
  void Stop();
  [[noreturn]] void Fail(const std::string& reason);

  pid_t process_ = -1;
  std::uint16_t port_ = 0;
};

// Starts the library's network, and ends it however the test ends.
class StartedNetwork {
 public:
  StartedNetwork();
  StartedNetwork(const StartedNetwork&) = delete;
  StartedNetwork& operator=(const StartedNetwork&) = delete;
  ~StartedNetwork();
};

// The path of a program that tools/unpack-servers unpacked, and of its other files. Throws when it isn't there.
std::string GetServerFile(const std::string& path);

// A port on which nobody listens.
std::uint16_t FindFreePort();

// A certificate for 127.0.0.1 in the folder, with its authority: "server.pem" and "authority.pem".
void MakeTestCertificate(const std::string& folder);

// Whose servers the library trusts meanwhile, beside none of the system's.
class TrustedAuthority {
 public:
  explicit TrustedAuthority(const std::string& file);
  TrustedAuthority(const TrustedAuthority&) = delete;
  TrustedAuthority& operator=(const TrustedAuthority&) = delete;
  ~TrustedAuthority();
};
