/*
 * Tests the UDP classes on the loopback network: a broadcast messenger between two processes, a
 * request server with its client, ping, and the text form and table of messages. In the first test
 * a forked child answers the parent's question, and a pipe makes sure that it listens before the
 * question goes out.
 */
#include "NetworkSupportLayer/udp/GNUDPEndpoints.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "NetworkSupportLayer/module/GNNetwork.h"
#include "tests/NetworkSupportLayer/shared/TestServer.h"

namespace {

constexpr std::int32_t kQuestion = 7, kAnswer = 8;
constexpr const char* kThisMachine = "127.255.255.255";

std::optional<GNetworkMessage> WaitFor(PNMacMessageSendBroadCastImp& messenger, std::int32_t type) {
  for (int tries = 0; tries < 500; ++tries) {
    if (auto message = messenger.Receive(type, 0)) return message;
    usleep(10000);
  }
  return std::nullopt;
}

}  // namespace

TEST(Udp, LetsTwoProcessesTalk) {
  const std::uint16_t port = FindFreePort();
  int isReady[2];
  ASSERT_EQ(pipe(isReady), 0);
  // The fork comes before GNNetworkInitialize, so the child starts without the parent's messenger.
  const pid_t other = fork();
  if (other == 0) {
    PNMacMessageSendBroadCastImp messenger(port, kThisMachine);
    messenger.SetReceiveOwn(true);
    messenger.Subscribe(kQuestion);
    messenger.SetActive(true);
    // A datagram sent before this point could be lost, as UDP keeps nothing for a late listener.
    static_cast<void>(!write(isReady[1], "!", 1));
    const auto question = WaitFor(messenger, kQuestion);
    if (question) messenger.Send({kAnswer, 0, GBuffer(question->data.ToStdString() + "!"), {}});
    messenger.SetActive(false);
    // _exit keeps the child from running on into the other tests and the report; its status tells
    // whether the question came.
    _exit(question ? 0 : 1);
  }
  char byte;
  ASSERT_EQ(read(isReady[0], &byte, 1), 1);
  GNNetworkInitialize(port, kThisMachine);
  PNMacMessageSendBroadCastImp& messenger = *GNGetMessenger();
  messenger.SetReceiveOwn(true);
  messenger.Subscribe(GNetworkMessage::kAnyType);
  messenger.Send({kQuestion, 0, GBuffer("who"), {}});
  const auto answer = WaitFor(messenger, kAnswer);
  ASSERT_TRUE(answer);
  EXPECT_EQ(answer->data, "who!");
  EXPECT_EQ(answer->source, "127.0.0.1");
  GNNetworkTerminate();
  EXPECT_EQ(GNGetMessenger(), nullptr);
  int status;
  waitpid(other, &status, 0);
  EXPECT_EQ(status, 0);
  close(isReady[0]), close(isReady[1]);
}

TEST(Udp, AnswersRequests) {
  struct Echo final : GNUDPRequestHandler, GNUDPMessageListener {
    bool OnRequest(const GNetworkMessage& request, GNetworkMessage& reply) override {
      reply = request;
      ++reply.id;
      return true;
    }
    bool OnMessage(const GNetworkMessage& message) override {
      got = message.id;
      return true;
    }
    std::int32_t got = 0;
  } echo;
  GNUDPServerImp server(echo);
  ASSERT_TRUE(server.Start(0));
  GNUDPClientImp client(0, "127.0.0.1", server.GetPort(), echo);
  ASSERT_TRUE(client.Open());
  client.Send({1, 41, GBuffer("?"), {}});
  // The server must have its turn first, or there is no reply for the client to pick up.
  server.DoEvents(std::chrono::seconds(5));
  client.DoEvents(std::chrono::seconds(5));
  EXPECT_EQ(echo.got, 42);
}

TEST(Udp, PingsThisMachine) {
  EXPECT_TRUE(GNPingImp::PingHost("127.0.0.1", 2, 56));
  EXPECT_FALSE(GNPingImp::PingHost("", 1, 56));
}

TEST(NetworkMessage, HasOneForm) {
  const GBuffer text = GNFormatNetworkMessage({7, -2, GBuffer("a,c"), {}});
  // The data comes last, so the comma in it needs no escaping.
  EXPECT_EQ(text, "RRRRiiiiinnnggg,7,-2,a,c");
  const auto parsed = GNParseNetworkMessage(text.View(), "127.0.0.1");
  ASSERT_TRUE(parsed);
  EXPECT_EQ(std::to_string(parsed->type) + std::to_string(parsed->id) + parsed->data.ToStdString(), "7-2a,c");
  for (const char* bad : {"", "RRRRiiiiinnnggg", "RRRRiiiiinnnggg,3,4", "RRRRiiiiinnnggh,3,4,"})
    EXPECT_FALSE(GNParseNetworkMessage(bad, "")) << bad;

  GNMessageTable table;
  // Room for 100 messages: 0 to 99 go in and 100 is refused. Take gives the oldest and frees its
  // place.
  for (std::int32_t i = 0; i < 101; ++i) EXPECT_EQ(table.Add({1, 1, GBuffer::FromLong(i), {}}), i < 100);
  EXPECT_EQ(table.Take(1, 1)->data, "0");
  EXPECT_TRUE(table.Add({1, 1, {}, {}}));
  EXPECT_FALSE(table.Take(1, 2));
}
