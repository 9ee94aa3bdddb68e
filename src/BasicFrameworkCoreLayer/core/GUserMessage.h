#pragma once

#include <functional>

class GString;

// Where the library would tell the user something. Inside a host it opens no windows: the default shows nothing.
class GUserMessage {
 public:
  GUserMessage(const GUserMessage&) = delete;
  GUserMessage& operator=(const GUserMessage&) = delete;
  virtual ~GUserMessage();
  static GUserMessage& GetInstance();
  virtual void ShowMessage(const GString& title, const GString& text);

 protected:
  GUserMessage() = default;
};

// Runs messages when the host is next idle (kIdleSignal), outside the code that produced them.
class GUserMessageHandler {
 public:
  static void Create();
  // Drops what is still waiting.
  static void Destroy();
  // From any thread. Does nothing while the base library is stopped.
  static void Post(std::function<void()> message);
};
