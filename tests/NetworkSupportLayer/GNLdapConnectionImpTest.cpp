/*
 * Runs the LDAP client against a real slapd that holds one person and one group, then checks the
 * two helpers that turn a distinguished name into a common name and a domain account. slapadd has
 * to fill the database before slapd starts. After the searches, a single directory object is
 * reconfigured for one failure after another, and the code thrown tells what went wrong.
 */
#include "NetworkSupportLayer/ldap/GNLdapConnectionImp.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "NetworkSupportLayer/module/GNException.h"
#include "tests/NetworkSupportLayer/shared/TestServer.h"
#include "tests/TestFolder.h"

namespace {

constexpr std::int32_t kSearchFailed = 10111180, kNoServer = 10111182, kNoPort = 10111183, kNoPassword = 10111185,
                       kNotBound = 10111186;

}  // namespace

TEST(Ldap, FindsUsersAndGroups) {
  const StartedNetwork network;
  const TestFolder folder;
  const std::string schemas = GetServerFile("etc/ldap/schema/");
  std::filesystem::create_directory((folder / "data").GetNative());
  // The order matters, as inetorgperson builds on the two schemas before it. user is AUXILIARY so
  // that it can join inetOrgPerson in one entry, while group is STRUCTURAL because the Staff entry
  // has no other class.
  WriteTestFile(folder / "slapd.conf", "include " + schemas + "core.schema\ninclude " + schemas +
                                           "cosine.schema\ninclude " + schemas + "inetorgperson.schema\n" +
                                           R"(
attributetype ( 1.2.840.113556.1.4.221 NAME 'sAMAccountName' EQUALITY caseIgnoreMatch SYNTAX 1.3.6.1.4.1.1466.115.121.1.15 )
objectclass ( 1.2.840.113556.1.5.9 NAME 'user' SUP top AUXILIARY MAY sAMAccountName )
objectclass ( 1.2.840.113556.1.5.8 NAME 'group' SUP top STRUCTURAL MUST cn MAY ( sAMAccountName $ mail ) )
database ldif
suffix "dc=Corp,dc=example"
rootdn "cn=admin,dc=Corp,dc=example"
rootpw secret
directory )" + (folder / "data").GetNative() +
                                           "\n");
  WriteTestFile(folder / "entries", R"(dn: dc=Corp,dc=example
objectClass: domain
dc: Corp

dn: cn=Smith\, Jörg,dc=Corp,dc=example
objectClass: inetOrgPerson
objectClass: user
cn: Smith, Jörg
sn: Smith
sAMAccountName: jsmith
mail: j@example

dn: cn=Staff,dc=Corp,dc=example
objectClass: group
cn: Staff
sAMAccountName: staff
)");
  const std::string configuration = (folder / "slapd.conf").GetNative();
  ASSERT_EQ(std::system(("LD_LIBRARY_PATH=" + GetServerFile("libraries") + " " + GetServerFile("usr/sbin/slapadd") +
                         " -f " + configuration + " -l " + (folder / "entries").GetNative())
                            .c_str()),
            0);
  const std::uint16_t port = FindFreePort();
  // -d keeps slapd in the foreground, even with 0, so the forked pid remains the server's.
  const TestServer server(GetServerFile("usr/sbin/slapd"),
                          {"-f", configuration, "-h", "ldap://127.0.0.1:" + std::to_string(port), "-d", "0"}, port);

  GNLdapConnectionImp directory;
  directory.SetTimeout(5);
  const GBuffer host("127.0.0.1"), user("cn=admin,dc=Corp,dc=example"), password("secret"), base("dc=Corp,dc=example");
  directory.Configure(host, port, 3, user, password, base);
  std::string found;
  // No Bind comes first: Search itself connects and binds with the configured user. The dc=Corp
  // entry has no cn, so the filter leaves it out.
  for (const GNLdapEntry& entry : directory.Search(GBuffer("(cn=*)"))) {
    found += std::to_string(entry.kind) + " " + entry.name.ToStdString() + " " + entry.account.ToStdString() + " " +
             entry.mail.ToStdString() + "\n";
  }
  EXPECT_EQ(found, "0 Smith, Jörg Corp\\jsmith j@example\n1 Staff Corp\\staff \n");
  EXPECT_TRUE(directory.Search(GBuffer("(cn=nobody)")).IsEmpty());
  EXPECT_EQ(GetThrownCode([&] { directory.Search(GBuffer("(((")); }), kSearchFailed);

  directory.Bind(GBuffer(), GBuffer());
  EXPECT_TRUE(directory.IsConnected());
  try {
    directory.Bind(user, GBuffer("wrong"));
    FAIL();
  } catch (const GNException& exception) {
    EXPECT_EQ(exception.GetCode(), kNotBound);
    EXPECT_EQ(exception.GetMessageText(), GString("Active Directory bind error 49: Invalid credentials"));
  }
  // The failed bind also ends the anonymous connection made before it.
  EXPECT_FALSE(directory.IsConnected());
  // Servers may take a bind with a name and an empty password for an anonymous one, so the client
  // has to refuse it by itself.
  directory.Configure(host, port, 3, user, GBuffer(), base);
  EXPECT_EQ(GetThrownCode([&] { directory.Search(GBuffer("(cn=*)")); }), kNoPassword);
  // 65536 is one above the highest port; cut to 16 bits it would become 0.
  directory.Configure(host, 1 << 16, 3, user, password, base);
  EXPECT_EQ(GetThrownCode([&] { directory.Bind(GBuffer(), GBuffer()); }), kNoPort);
  directory.Configure(GBuffer("a b"), port, 3, user, password, base);
  EXPECT_EQ(GetThrownCode([&] { directory.Bind(GBuffer(), GBuffer()); }), kNoServer);
  const TestServer silent("NetworkSupportLayer/false_server.py", {"silent"});
  directory.SetTimeout(1);
  directory.Configure(host, silent.GetPort(), 3, user, password, base);
  EXPECT_EQ(GetThrownCode([&] { directory.Bind(GBuffer(), GBuffer()); }), kNotBound);
}

TEST(LdapNames, ComeFromDistinguishedNames) {
  // The columns are the distinguished name, its common name and the account for jsmith. An escaped
  // comma belongs to the name. The first dc gives the domain, and when it is empty, as for Kim,
  // the next one isn't taken instead.
  const char* rows[][3] = {
      {"CN=Smith\\, John,OU=Staff,DC=Corp,DC=example", "Smith, John", "Corp\\jsmith"},
      {"cn=a\\,b,dc=x", "a,b", "x\\jsmith"},
      {"cn=Solo", "", ""},
      {"cn=Solo\\,X", "Solo,X", ""},
      {"OU=Staff,DC=Corp", "", "Corp\\jsmith"},
      {"CN=Kim,DC=,DC=example", "Kim", ""},
  };
  for (const auto& row : rows) {
    EXPECT_EQ(GNLdapCommonName(row[0]), row[1]);
    EXPECT_EQ(GNLdapDomainAccount(row[0], "jsmith"), row[2]);
  }
}
