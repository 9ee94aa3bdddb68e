/*
 * Starts and stops the network as a row of steps, the last of which may open the messenger. The
 * order counts: StartMessenger uses the factory that the step before it installs. Port and address
 * wait in a shared Messaging, since the steps take no arguments.
 */
#include "NetworkSupportLayer/module/GNNetwork.h"

#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/text/GBaseLibrary.h"
#include "NetworkSupportLayer/module/GNTexts.h"
#include "NetworkSupportLayer/udp/GNUDPEndpoints.h"

namespace {

struct Messaging {
  std::uint16_t port = 0;
  std::string address;
};
Messaging& GetMessaging() {
  static auto& messaging = *new Messaging;
  return messaging;
}

std::unique_ptr<PNMacMessageSendBroadCastImp>& Messenger() {
  static auto& messenger = *new std::unique_ptr<PNMacMessageSendBroadCastImp>;
  return messenger;
}

void StartMessenger() {
  const Messaging& messaging = GetMessaging();
  // Leaves Messenger() null, which GNGetMessenger then returns.
  if (messaging.port == 0) return;
  Messenger() = GNGetFactory()->CreateBroadcastMessenger(messaging.port, messaging.address);
  Messenger()->SetActive(true);
}

// Each step stands with what undoes it, or null where nothing has to be undone.
constexpr GModuleStart::Step kSteps[] = {
    {[] { GBaseLibraryInitialize(); }, GBaseLibraryTerminate},
    {GNRegisterTexts, nullptr},
    {[] { GNSetFactory(std::make_unique<GNIPWorksFactory>()); }, [] { GNSetFactory(nullptr); }},
    {StartMessenger, [] { Messenger().reset(); }},
};

GModuleStart& Module() {
  static GModuleStart module(kSteps);
  return module;
}

}  // namespace

bool GNNetworkInitialize(std::uint16_t messagingPort, const std::string& address) {
  // While the module runs, a later caller's port and address are ignored.
  if (!Module().IsRunning()) GetMessaging() = {messagingPort, address};
  Module().Start();
  return true;
}
void GNNetworkTerminate() { Module().Stop(); }
PNMacMessageSendBroadCastImp* GNGetMessenger() { return Messenger().get(); }
