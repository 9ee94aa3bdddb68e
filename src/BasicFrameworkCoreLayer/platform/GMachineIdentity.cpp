#include "BasicFrameworkCoreLayer/platform/GMachineIdentity.h"

#include <pwd.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <memory>
#include <string>
#include <system_error>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"

namespace {

std::unique_ptr<GMachineIdentity> current;

}  // namespace

GString GetUserName() {
  std::vector<char> storage(16384);
  passwd entry;
  passwd* found = nullptr;
  if (getpwuid_r(getuid(), &entry, storage.data(), storage.size(), &found) != 0 || !found || !found->pw_gecos)
    return {};
  // The full name stands before office and telephone; an "&" in it means the login with a capital.
  std::string name(found->pw_gecos);
  name.resize(std::min(name.find(','), name.size()));
  std::string login(found->pw_name);
  if (!login.empty() && login[0] >= 'a' && login[0] <= 'z') login[0] -= 0x20;
  if (const std::size_t at = name.find('&'); at != std::string::npos) name.replace(at, 1, login);
  return GString::FromUTF8(name);
}

GString GetComputerName() {
  char name[256] = {};
  return gethostname(name, sizeof(name) - 1) == 0 ? GString::FromUTF8(name) : GString();
}

const GMachineIdentity& GetMachineIdentity() {
  if (!current) {
    current = std::make_unique<GMachineIdentity>();
    current->userName = GetUserName();
    current->computerName = GetComputerName();
    if (GTable<GBuffer> addresses; GetEthernetAddresses(addresses)) {
      const GBuffer& a = addresses[0];
      char text[18];
      std::snprintf(text, sizeof text, "%02x:%02x:%02x:%02x:%02x:%02x", a[0], a[1], a[2], a[3], a[4], a[5]);
      current->networkAddress = GString::FromUTF8(text);
    }
  }
  return *current;
}

void ResetMachineIdentity() { current.reset(); }

bool GetEthernetAddresses(GTable<GBuffer>& addresses, std::string_view cardsFolder) {
  addresses.Clear();
  std::error_code error;
  std::vector<std::filesystem::path> cards;
  for (std::filesystem::directory_iterator card(cardsFolder, error), end; !error && card != end;
       card.increment(error)) {
    if (std::filesystem::exists(card->path() / "device", error)) cards.push_back(card->path());
    error.clear();
  }
  std::sort(cards.begin(), cards.end());
  for (const std::filesystem::path& card : cards) {
    std::string text;
    std::ifstream(card / "address") >> text;
    std::uint8_t a[6];
    if (text.size() == 17 &&
        std::sscanf(text.c_str(), "%hhx:%hhx:%hhx:%hhx:%hhx:%hhx", a, a + 1, a + 2, a + 3, a + 4, a + 5) == 6) {
      addresses.Append(GBuffer::FromData(a, sizeof a));
    }
  }
  return !addresses.IsEmpty();
}
