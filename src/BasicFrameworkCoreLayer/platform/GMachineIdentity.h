#pragma once

#include <string_view>

#include "BasicFrameworkCoreLayer/core/GString.h"

template <class T>
class GTable;

// Who works where: written into the records that are kept of a user's work. What the machine does not tell is empty.
struct GMachineIdentity {
  GString userName;  // the full name, not the login
  GString computerName;
  GString networkAddress;  // of the first built-in network card: "00:1b:63:0a:ff:01"
};

// The same from its first use on, also when the user or the network changes, until it is reset.
const GMachineIdentity& GetMachineIdentity();
void ResetMachineIdentity();

// What the record is made of, as it is now.
GString GetUserName();
GString GetComputerName();
// Six bytes for each network card, in the order of their names; virtual ones do not count. False when there is none.
bool GetEthernetAddresses(GTable<GBuffer>& addresses, std::string_view cardsFolder = "/sys/class/net");
