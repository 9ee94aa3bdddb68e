#pragma once

#include <cstdint>
#include <string>

#include "NetworkSupportLayer/module/GNFactory.h"

class PNMacMessageSendBroadCastImp;

// Starts the network for all its users together; the last stop ends it. With a port other than 0, the first start also
// opens the messenger by which programs talk, at that address.
bool GNNetworkInitialize(std::uint16_t messagingPort = 0, const std::string& address = GNFactory::kLocalNetwork);
void GNNetworkTerminate();
// Null without such a port.
PNMacMessageSendBroadCastImp* GNGetMessenger();
