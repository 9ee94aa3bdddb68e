/*
 * Binds to an LDAP server and turns what a subtree search finds into plain entries. Configure
 * comes first: it stores the settings and, without a base, asks the server for one. Search then
 * binds afresh as the configured user, runs Ask, copies each entry with ReadEntry and closes the
 * session. All of them share session_, which holds a bound session once Bind returns; Fail closes
 * it before throwing, so no failure leaves a connection standing.
 */
#include "NetworkSupportLayer/ldap/GNLdapConnectionImp.h"

#include <ldap.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <utility>

#include "NetworkSupportLayer/module/GNException.h"
#include "NetworkSupportLayer/transport/GNStream.h"

namespace {

constexpr std::int32_t kSearchError = 10111180, kServerError = 10111182, kPortError = 10111183, kUserError = 10111184,
                       kPasswordError = 10111185, kBindError = 10111186;

char ToLower(char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 'a' - 'A') : letter; }
bool EqualIgnoringCase(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return ToLower(x) == ToLower(y); });
}

std::string_view View(const berval& value) { return {value.bv_val, value.bv_len}; }

// What an Active Directory means by the numbers in its refusals.
std::string ExplainRefusal(const std::string& text) {
  constexpr std::pair<std::string_view, const char*> kReasons[] = {
      {"525", "User not found"},
      {"52e", "Invalid user credentials"},
      {"530", "Not permitted to logon at this time"},
      {"531", "Not permitted to logon at this workstation"},
      {"532", "Password expired"},
      {"533", "Account disabled"},
      {"701", "Account expired"},
      {"773", "User must reset password"},
      {"775", "User account locked"},
  };
  for (const auto& [number, reason] : kReasons) {
    // The number may stand anywhere in the text: one with "data 52e" gives "Invalid user
    // credentials". A text with none of them is returned as it came.
    if (text.find(number) != text.npos) return reason;
  }
  return text;
}

// Visits only attributes with at least one value, so visit may read values[0]. Name and values are
// freed right after the call, so it has to copy what it keeps.
template <class Visit>
void ForEachAttribute(ldap* session, LDAPMessage* entry, Visit visit) {
  BerElement* position = nullptr;
  for (char* name = ldap_first_attribute(session, entry, &position); name;
       name = ldap_next_attribute(session, entry, position)) {
    if (berval** values = ldap_get_values_len(session, entry, name)) {
      if (values[0]) visit(std::string_view(name), values);
      ldap_value_free_len(values);
    }
    ldap_memfree(name);
  }
  // With 0 only the BerElement itself is freed, as its buffer belongs to the message.
  if (position) ber_free(position, 0);
}

GNLdapEntry::Kind FindKind(berval** classes) {
  // The values end with a null pointer. The first class that matches decides, whatever follows.
  for (; *classes; ++classes) {
    const std::string_view name = View(**classes);
    if (EqualIgnoringCase(name, "user") || EqualIgnoringCase(name, "person")) return GNLdapEntry::kUser;
    if (EqualIgnoringCase(name, "group")) return GNLdapEntry::kGroup;
  }
  return GNLdapEntry::kOther;
}

GNLdapEntry ReadEntry(ldap* session, LDAPMessage* message) {
  GNLdapEntry entry;
  if (char* dn = ldap_get_dn(session, message)) {
    entry.dn = GBuffer(dn);
    ldap_memfree(dn);
  }
  // The DN has to be read before this, since both the name and the account are derived from it.
  entry.name = GBuffer(GNLdapCommonName(entry.dn.View()));
  ForEachAttribute(session, message, [&](std::string_view name, berval** values) {
    if (EqualIgnoringCase(name, "objectClass")) entry.kind = FindKind(values);
    if (EqualIgnoringCase(name, "sAMAccountName"))
      entry.account = GBuffer(GNLdapDomainAccount(entry.dn.View(), View(*values[0])));
    if (EqualIgnoringCase(name, "mail")) entry.mail = GBuffer(View(*values[0]));
  });
  return entry;
}

}  // namespace

std::string GNLdapCommonName(std::string_view dn) {
  if (!EqualIgnoringCase(dn.substr(0, 3), "cn=") || dn.find(',') == dn.npos) return "";
  std::string name;
  for (std::size_t i = 3; i < dn.size() && dn[i] != ','; ++i) {
    if (dn[i] == '\\' && ++i == dn.size()) break;
    // "\2C" and "\," are both a comma.
    std::uint8_t byte = 0;
    const char* const digits = dn.data() + i;
    // For "\2C", i stands on the 2 by now: both hex digits give 0x2C, a comma, and i then skips
    // the C. For "\," the digits fail to parse and the character itself is taken. The length test
    // keeps from_chars inside the text.
    const bool isCoded =
        dn[i - 1] == '\\' && i + 2 <= dn.size() && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
    name += isCoded ? static_cast<char>(byte) : dn[i];
    i += isCoded;
  }
  return name;
}

std::string GNLdapDomainAccount(std::string_view dn, std::string_view account) {
  constexpr std::string_view kKey = "dc=";
  const auto found =
      std::search(dn.begin(), dn.end(), kKey.begin(), kKey.end(), [](char a, char b) { return ToLower(a) == b; });
  if (found == dn.end()) return "";
  const std::string_view rest = dn.substr(static_cast<std::size_t>(found - dn.begin()) + kKey.size());
  const std::string domain(rest.substr(0, rest.find(',')));
  return domain.empty() ? "" : domain + "\\" + std::string(account);
}

// The entries that a search found.
struct GNLdapConnectionImp::Answer {
  explicit Answer(LDAPMessage* found) : list(found) {}
  Answer(Answer&& other) noexcept : list(std::exchange(other.list, nullptr)) {}
  Answer& operator=(Answer&&) = delete;
  ~Answer() {
    if (list) ldap_msgfree(list);
  }
  LDAPMessage* list;
};

void GNLdapConnectionImp::CloseSession::operator()(ldap* session) const {
  ldap_unbind_ext_s(session, nullptr, nullptr);
}

// The diagnosis is read first because it lives in the session, which is closed here. Without one,
// the library's own text for the code is used. Only refused credentials go through ExplainRefusal,
// whose numbers concern logons.
void GNLdapConnectionImp::Fail(std::int32_t message, int result) {
  std::string text;
  char* diagnosis = nullptr;
  if (session_ && ldap_get_option(session_.get(), LDAP_OPT_DIAGNOSTIC_MESSAGE, &diagnosis) == LDAP_OPT_SUCCESS &&
      diagnosis) {
    text = diagnosis;
    ldap_memfree(diagnosis);
  }
  if (text.empty()) text = ldap_err2string(result);
  if (result == LDAP_INVALID_CREDENTIALS) text = ExplainRefusal(text);
  session_.reset();
  throw GNException(message, GString::GStringFromLong(result), GString::FromUTF8(text));
}

void GNLdapConnectionImp::Configure(const GBuffer& server, std::int32_t port, std::int32_t protocolVersion,
                                    const GBuffer& user, const GBuffer& password, const GBuffer& baseDN) {
  server_ = server.ToStdString();
  port_ = port;
  protocolVersion_ = protocolVersion;
  user_ = user.ToStdString();
  password_ = password.ToStdString();
  baseDN_ = baseDN.ToStdString();
  session_.reset();
  // With a base given nothing is sent, so a wrong server or password shows only at the next Bind.
  if (!baseDN_.empty()) return;
  Bind(GBuffer(), GBuffer());
  // An empty base with base scope reads the server's root entry, which describes the server
  // itself. Where it names no defaultNamingContext, baseDN_ stays empty.
  const Answer root = Ask("", LDAP_SCOPE_BASE, "(objectClass=*)");
  if (LDAPMessage* entry = ldap_first_entry(session_.get(), root.list)) {
    ForEachAttribute(session_.get(), entry, [&](std::string_view name, berval** values) {
      if (EqualIgnoringCase(name, "defaultNamingContext")) baseDN_ = View(*values[0]);
    });
  }
  session_.reset();
}

void GNLdapConnectionImp::Bind(const GBuffer& user, const GBuffer& password) {
  if (IsConnected() && user.IsEmpty() && password.IsEmpty()) return;
  session_.reset();
  const std::string name = user.IsEmpty() ? user_ : user.ToStdString();
  std::string secret = password.IsEmpty() ? password_ : password.ToStdString();
  // The name goes to the library as a C string, where a zero byte would cut it short and name
  // another user. The password travels with its length and may hold one.
  if (name.find('\0') != name.npos) Fail(kUserError, LDAP_INVALID_DN_SYNTAX);
  // A server would take a user without a password for nobody in particular, and be content.
  if (!name.empty() && secret.empty()) Fail(kPasswordError, LDAP_INAPPROPRIATE_AUTH);

  if (port_ < 1 || port_ > 0xFFFF) Fail(kPortError, LDAP_PARAM_ERROR);
  const std::string url = GNMakeURL("ldap", server_, port_);
  ldap* session = nullptr;
  // This only sets up the handle. The bind makes the connection, so an unreachable server is
  // reported as kBindError.
  if (url.empty() || ldap_initialize(&session, url.c_str()) != LDAP_SUCCESS) Fail(kServerError, LDAP_PARAM_ERROR);
  session_.reset(session);
  const timeval limit = {timeout_, 0};
  ldap_set_option(session, LDAP_OPT_PROTOCOL_VERSION, &protocolVersion_);
  // Keeps the library from going on to other servers that an answer refers to.
  ldap_set_option(session, LDAP_OPT_REFERRALS, LDAP_OPT_OFF);
  ldap_set_option(session, LDAP_OPT_NETWORK_TIMEOUT, &limit);
  ldap_set_option(session, LDAP_OPT_TIMEOUT, &limit);
  berval credentials = {secret.size(), secret.data()};
  const int result = ldap_sasl_bind_s(session, name.c_str(), LDAP_SASL_SIMPLE, &credentials, nullptr, nullptr, nullptr);
  if (result != LDAP_SUCCESS) Fail(kBindError, result);
}

GNLdapConnectionImp::Answer GNLdapConnectionImp::Ask(const std::string& base, int scope, const char* filter) {
  timeval limit = {timeout_, 0};
  LDAPMessage* found = nullptr;
  const int result = ldap_search_ext_s(session_.get(), base.c_str(), scope, filter, nullptr, 0, nullptr, nullptr,
                                       &limit, LDAP_NO_LIMIT, &found);
  // Takes hold of the list before the check, because a failed search can deliver one too. Any code
  // but success throws, even where a server's size limit cut the list short, so callers never get
  // part of a result.
  Answer answer(found);
  if (result != LDAP_SUCCESS) Fail(kSearchError, result);
  return answer;
}

GTable<GNLdapEntry> GNLdapConnectionImp::Search(const GBuffer& filter) {
  if (filter.View().find('\0') != std::string_view::npos) Fail(kSearchError, LDAP_FILTER_ERROR);
  session_.reset();  // whoever may be logged on there
  Bind(GBuffer(), GBuffer());
  GTable<GNLdapEntry> entries;
  {
    const Answer answer = Ask(baseDN_, LDAP_SCOPE_SUBTREE, filter.CStr());
    for (LDAPMessage* entry = ldap_first_entry(session_.get(), answer.list); entry;
         entry = ldap_next_entry(session_.get(), entry))
      entries.Append(ReadEntry(session_.get(), entry));
  }
  // The entries are copies and outlast the session. A logon from an earlier Bind is gone too, so
  // IsConnected is false after a search.
  session_.reset();
  return entries;
}
