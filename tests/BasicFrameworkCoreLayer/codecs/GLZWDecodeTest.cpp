/*
 * Feeds the LZW decoder with codes packed by hand and with the output of the test coder, and
 * compares what comes out. Data cut short still give what was decoded, but a code without a table
 * entry is an error.
 */
#include "BasicFrameworkCoreLayer/codecs/GLZWDecode.h"

#include "tests/BasicFrameworkCoreLayer/codecs/LZWCoder.h"
#include "tests/BasicFrameworkCoreLayer/streams/TestStreams.h"

namespace {

std::string PackNine(std::initializer_list<int> list) {
  LZWCodes codes;
  for (const int code : list) codes.Put(code, 9);
  return codes.GetData();
}

TEST(GLZWDecode, DecodesShortData) {
  // In the first case 258 arrives before its entry is complete: it is the previous string "-" plus
  // its own first byte, so "--". In the last, 3 bytes hold only two whole codes.
  const struct {
    std::string coded, bytes;
  } cases[] = {{PackNine({256, 45, 258, 258, 65, 259, 66, 257}), "-----A---B"},
               {PackNine({65, 66, 258, 256, 256, 67, 258, 257, 68}), "ABABCCC"},
               {PackNine({256, 257}), ""},
               {PackNine({256, 65, 66}), "AB"},  // no end of data
               {PackNine({256, 65, 66}).substr(0, 3), "A"}};
  for (const auto& c : cases) {
    ExpectDelivers(Makes<GLZWDecode>(true), c.coded, c.bytes);
    ExpectDelivers(Makes<GLZWDecode>(false), c.coded, c.bytes);
  }
}

TEST(GLZWDecode, FollowsTheWidths) {
  const std::string noise = Noise(40000, 5, 3) + Noise(9000);
  const std::string one(300000, 'x');  // the longest strings that a table can hold
  for (const std::string* data : {&noise, &one}) {
    for (const bool earlyChange : {true, false}) {
      // At 5000 the table fills up and is never cleared.
      for (const int clearAt : {4094, 600, 5000}) {
        SCOPED_TRACE(clearAt);
        const std::string coded = CompressLZW(*data, earlyChange, clearAt);
        ExpectDelivers(Makes<GLZWDecode>(earlyChange), coded, *data);
      }
    }
  }
}

TEST(GLZWDecode, RefusesWhatHasNoMeaning) {
  // After 65 and 66 the next entry is 259, so 260 is refused.
  for (const std::string& data : {std::string(), std::string("\x80"), PackNine({256, 258}), PackNine({256, 65, 259}),
                                  PackNine({256, 65, 66, 260, 257})}) {
    EXPECT_EQ(CodeOf([&] {
                GLZWDecode decode(MemoryStream(data));
                ReadRest(decode);
              }),
              GErrorCode::kInvalidData);
  }
}

}  // namespace
