#include "NetworkSupportLayer/module/GNNetwork.h"

#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/text/GBaseLibrary.h"
#include "NetworkSupportLayer/module/GNFactory.h"
#include "NetworkSupportLayer/module/GNTexts.h"
#include "NetworkSupportLayer/udp/GNUDPEndpoints.h"

namespace {

std::uint16_t port = 0;

std::unique_ptr<PNMacMessageSendBroadCastImp>& Messenger() {
  static auto& messenger = *new std::unique_ptr<PNMacMessageSendBroadCastImp>;
  return messenger;
}

void StartMessenger() {
  if (port == 0) return;
  Messenger() = GNGetFactory()->CreateBroadcastMessenger(port);
  Messenger()->SetActive(true);
}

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

bool GNNetworkInitialize(std::uint16_t messagingPort) {
  if (!Module().IsRunning()) port = messagingPort;
  Module().Start();
  return true;
}
void GNNetworkTerminate() { Module().Stop(); }
PNMacMessageSendBroadCastImp* GNGetMessenger() { return Messenger().get(); }
