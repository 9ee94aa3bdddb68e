#include "BasicFrameworkCoreLayer/text/GResourceFork.h"

#include <gtest/gtest.h>

#include <string>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

namespace {

std::string Number(std::uint32_t value, int bytes) {
  std::string text;
  while (bytes-- > 0) text += static_cast<char>(value >> 8 * bytes);
  return text;
}

// One type "ABCD" with resource 5 "Name" of 3 bytes and resource -1 without a name, of 2 bytes.
std::string MakeFork() {
  const std::string data = Number(3, 4) + "one" + Number(2, 4) + "II";
  const std::string types = Number(0, 2) + "ABCD" + Number(1, 2) + Number(10, 2);
  const std::string references = Number(5, 2) + Number(0, 2) + Number(0, 4) + Number(0, 4) +  //
                                 Number(0xFFFF, 2) + Number(0xFFFF, 2) + Number(7, 4) + Number(0, 4);
  const std::string lists = types + references;
  const std::string map = std::string(24, '\0') + Number(28, 2) + Number(28 + lists.size(), 2) + lists + "\4Name";
  return Number(256, 4) + Number(256 + data.size(), 4) + Number(data.size(), 4) + Number(map.size(), 4) +
         std::string(240, '\0') + data + map;
}

TEST(GResourceFork, ListsResources) {
  const std::string bytes = MakeFork();
  GResourceFork fork(GMemoryInStream(bytes.data(), static_cast<std::int32_t>(bytes.size())));
  ASSERT_EQ(1, fork.GetMap().typeCount);
  const GResourceType type = fork.GetType(0);
  EXPECT_EQ("ABCD", std::string(reinterpret_cast<const char*>(type.type), 4));
  ASSERT_EQ(2u, type.resourceCount);
  const GResourceEntry named = fork.GetResource(type, 0), plain = fork.GetResource(type, 1);
  EXPECT_EQ(5, named.id);
  EXPECT_EQ("Name", named.name.ToStdString());
  EXPECT_EQ("one", bytes.substr(named.dataPosition, named.dataLength));
  EXPECT_EQ(-1, plain.id);
  EXPECT_TRUE(plain.name.IsEmpty());
  EXPECT_EQ("II", bytes.substr(plain.dataPosition, plain.dataLength));
  EXPECT_THROW(fork.GetType(1), GSimpleException);
}

TEST(GResourceFork, EveryCutIsAnUnexpectedEnd) {
  const std::string whole = MakeFork();
  for (std::size_t length = 0; length < whole.size(); ++length) {
    GResourceFork fork(GMemoryInStream(whole.data(), static_cast<std::int32_t>(length)));
    for (int attempt = 0; attempt < 2; ++attempt) {
      try {
        fork.GetResource(fork.GetType(0), 0);
        ADD_FAILURE() << length;
      } catch (const GSimpleException& exception) {
        EXPECT_EQ(GErrorCode::kUnexpectedEnd, exception.GetCode());
      }
    }
  }
}

}  // namespace
