#pragma once

#include <cstdint>

class PNMacMessageSendBroadCastImp;

// Starts the network for all its users together; the last stop ends it. With a port other than 0, the first start also
// opens the messenger by which programs talk.
bool GNNetworkInitialize(std::uint16_t messagingPort = 0);
void GNNetworkTerminate();
// Null without such a port.
PNMacMessageSendBroadCastImp* GNGetMessenger();
