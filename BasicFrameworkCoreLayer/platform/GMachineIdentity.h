#pragma once

#include <string_view>

#include "BasicFrameworkCoreLayer/core/GString.h"

// Who works where: written into the records that are kept of a user's work. What the machine does not tell is empty.
struct GMachineIdentity {
  GString userName;  // the full name, not the login
  GString computerName;
  GString networkAddress;  // of the first built-in network card: "00:1b:63:0a:ff:01"
};

// The same from its first use on, also when the user or the network changes, until it is reset.
const GMachineIdentity& GetMachineIdentity();
void ResetMachineIdentity();

// Address of the first card, by name, in a folder laid out like /sys/class/net; virtual cards do not count.
GString GetNetworkAddress(std::string_view cardsFolder);
