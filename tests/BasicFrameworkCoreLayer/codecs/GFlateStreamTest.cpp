/*
 * Checks the zlib decoder and encoder against zlib itself. Made-up text is compressed by one side
 * and unpacked by the other, through a source in memory and through one that trickles a few bytes
 * at a time, and with blocks smaller and larger than the data. Other tests cut or alter the
 * compressed bytes and pin down when the decoder ends quietly, throws, reports damage to a
 * GDamageWatch or says through HasBrokenOff that data are missing. Clones must go on independently
 * from where they were taken.
 */
#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"

#include <string>
#include <tuple>
#include <vector>

#include <zlib.h>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "tests/BasicFrameworkCoreLayer/codecs/CodecTest.h"

namespace {

// Text that compresses to about a third.
std::string MakeText(std::size_t length) {
  std::string text;
  // The fixed seed makes the same text on every run, so sizes and positions of damage in the tests
  // stay the same.
  std::uint32_t seed = 1;
  while (text.size() < length) {
    seed = seed * 1664525 + 1013904223;
    // The top four bits give an index from 0 to 15, which stays inside the literal.
    text += "0.123 45 re f Q ET "[seed >> 28];
    // In about 40 of 256 rounds up to 63 characters from the middle of the text are repeated. The
    // distance to the repeated part grows with the text, so matches of many distances occur.
    if (seed >> 24 < 40) text += text.substr(text.size() / 2, seed >> 20 & 63);
  }
  // The last repetition may overshoot the wanted length.
  text.resize(length);
  return text;
}

std::string Deflate(const std::string& text) {
  // compress takes the room available in length and leaves the size used there. compressBound
  // gives the greatest size possible, so the call cannot run out of room.
  uLongf length = compressBound(text.size());
  std::string zip(length, 0);
  compress(reinterpret_cast<Bytef*>(zip.data()), &length, reinterpret_cast<const Bytef*>(text.data()), text.size());
  zip.resize(length);
  return zip;
}

// Gives 7 bytes at a time and lends none.
class Trickle final : public GInStream {
 public:
  explicit Trickle(std::string data) : data_(std::move(data)) {}
  std::unique_ptr<GInStream> Clone() const override {
    auto copy = std::make_unique<Trickle>(data_);
    // The copy starts at the same position, as the clone of a stream has to.
    copy->at_ = at_;
    return copy;
  }
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override {
    // copy gives fewer bytes near the end and 0 at it. The position moves only by what was copied,
    // so it never passes the size, beyond which copy would throw.
    const std::size_t read = data_.copy(reinterpret_cast<char*>(out), std::min(count, 7), at_);
    at_ += read;
    return read ? static_cast<std::int32_t>(read) : -1;
  }
  void Rewind() override { at_ = 0; }

 private:
  std::string data_;
  std::size_t at_ = 0;
};

// Only a checksum can tell of data that were changed; without one there is nothing to tell.
TEST(GFlateDecode, TellsWhoeverWatchesOfDamage) {
  const std::string text = MakeText(5000), zip = Deflate(text);
  std::string changed = zip;
  // The last four bytes are the checksum, so this leaves the compressed data whole and makes only
  // the sum wrong.
  changed.back() = static_cast<char>(~changed.back());
  // Line ends behind the data and a checksum that is partly or wholly absent are no damage. Data
  // cut in the middle and a checksum that does not match are.
  const std::pair<std::string, bool> cases[] = {
      {zip, false},
      {zip + "\r\n", false},
      {zip.substr(0, zip.size() - 1), false},
      {zip.substr(0, zip.size() - 4), false},
      {zip.substr(0, zip.size() / 2), true},
      {changed, true},
  };
  for (const auto& [data, isDamaged] : cases) {
    const GDamageWatch watch;
    GFlateDecode decode(Over(data));
    ReadRest(decode, 10000);
    EXPECT_EQ(watch.HasSeenDamage(), isDamaged) << &data - &cases[0].first;
  }
}

TEST(GFlateDecode, DeliversWhatWasCompressed) {
  const std::string text = MakeText(700000);
  // What follows the end of the zlib data must not show up in the output, nor disturb the second
  // pass after Rewind.
  const std::string zip = Deflate(text) + "behind the data";
  // The blocks are far smaller than the text, somewhat smaller, and larger than all of it.
  for (const std::int32_t block : {1000, 102400, 1 << 20}) {
    GFlateDecode decode(Over(zip));
    EXPECT_TRUE(ReadRest(decode, block) == text) << block;
    decode.Rewind();
    EXPECT_TRUE(ReadRest(decode, block) == text) << block;
    GFlateDecode slow(std::make_unique<Trickle>(zip));
    EXPECT_TRUE(ReadRest(slow, block) == text) << block;
  }
}

TEST(GFlateDecode, CloneGoesOnWhereItsOriginalStands) {
  const std::string text = MakeText(400000);
  const std::string zip = Deflate(text);
  std::unique_ptr<GInStream> sources[] = {std::make_unique<GMemoryInStream>(GBuffer(zip)),
                                          std::make_unique<Trickle>(zip)};
  for (auto& source : sources) {
    auto decode = std::make_unique<GFlateDecode>(std::move(source));
    std::unique_ptr<GInStream> fresh = decode->Clone();
    // Compressed data refer back to as much as 32 KB of earlier output, so a clone taken here
    // needs that history as well as the position.
    EXPECT_EQ(decode->Skip(250000), 250000);
    std::unique_ptr<GInStream> clone = decode->Clone();
    EXPECT_TRUE(ReadRest(*decode, 4096) == text.substr(250000));
    std::unique_ptr<GInStream> atEnd = decode->Clone();
    // From here on the clones stand alone; they must not depend on the decoder they came from.
    decode.reset();
    EXPECT_TRUE(ReadRest(*clone, 5000) == text.substr(250000));
    clone->Rewind();
    EXPECT_TRUE(ReadRest(*clone, 5000) == text);
    EXPECT_TRUE(ReadRest(*fresh, 5000) == text);
    std::uint8_t byte;
    EXPECT_EQ(atEnd->ReadInto(&byte, 1), -1);
  }
}

TEST(GFlateDecode, TellsWhetherDataAreMissing) {
  const std::string text = MakeText(20000);
  const std::string whole = Deflate(text);
  std::string damaged = whole;
  // Overwrites 200 bytes in the middle, so the length stays the same and only the content is
  // broken.
  damaged.replace(damaged.size() / 2, 200, 200, '\xFF');
  // Zeroed allocator fields make zlib use its own memory functions.
  z_stream zip{};
  ASSERT_EQ(deflateInit(&zip, 6), Z_OK);
  std::string flushed(whole.size() + 100, 0);
  zip.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
  zip.avail_in = static_cast<uInt>(text.size());
  zip.next_out = reinterpret_cast<Bytef*>(flushed.data());
  zip.avail_out = static_cast<uInt>(flushed.size());
  // A sync flush writes out all the input and ends on a byte boundary, but without a last block or
  // checksum. The 100 spare bytes let it finish in one call.
  ASSERT_EQ(deflate(&zip, Z_SYNC_FLUSH), Z_OK);
  flushed.resize(zip.total_out);
  deflateEnd(&zip);

  // Nothing counts as missing while the whole text can be had, even without a last block. Cutting
  // 8 bytes takes the 4 of the checksum and 4 of the compressed data, which does count.
  const std::tuple<const char*, std::string, bool> cases[] = {
      {"whole", whole, false},
      {"without checksum", whole.substr(0, whole.size() - 4), false},
      {"with half of it", whole.substr(0, whole.size() - 2), false},
      {"flushed, never ended", flushed, false},
      {"cut in the middle", whole.substr(0, whole.size() / 2), true},
      {"cut by a few bytes", whole.substr(0, whole.size() - 8), true},
      {"damaged", damaged, true},
  };
  for (const auto& [name, data, missing] : cases) {
    GFlateDecode decode(Over(data));
    ReadRest(decode, 1 << 20);
    EXPECT_EQ(decode.HasBrokenOff(), missing) << name;
    // Rewinding forgets the verdict of the first pass, since nothing has been read yet.
    decode.Rewind();
    EXPECT_FALSE(decode.HasBrokenOff());
  }
}

TEST(GFlateDecode, EndsOrThrowsAtDamage) {
  const std::string text = MakeText(20000);
  const std::string whole = Deflate(text);
  std::string wrongSum = whole, broken = whole;
  // Flips one bit of the checksum and leaves the data whole.
  wrongSum.back() ^= 1;
  broken.replace(broken.size() / 2, 200, 200, '\xFF');

  struct Case {
    const char* name;
    std::string data;
    std::int32_t count;
    // The results of two calls in a row are kept, because a decoder that met damage can answer
    // differently the second time.
    std::int32_t first;  // -2: throws
    std::int32_t second;
  };
  const std::int32_t all = static_cast<std::int32_t>(text.size());
  // Bytes that are not zlib data throw on every call, unless just a space is left where the damage
  // is found. A wrong checksum throws in neither case, as all the text has been delivered. A count
  // of 0 gives -1 even with data ahead.
  const Case cases[] = {
      {"empty", "", 10, -1, -1},
      {"count 0", whole, 0, -1, -1},
      {"no zlib data", "BT /F1 12 Tf", 10, -2, -2},
      {"only a space left at the damage", "BT ", 10, -1, -1},
      {"cut off", whole.substr(0, whole.size() - 5), all + 1, all, -1},
      {"wrong sum behind delivered bytes", wrongSum, all + 1, all, -1},
      {"wrong sum when all was read before", wrongSum, all, all, -1},
  };
  for (const Case& c : cases) {
    GFlateDecode decode(Over(c.data));
    for (const std::int32_t expected : {c.first, c.second}) {
      // One element more than needed gives a valid pointer for a count of 0 too.
      std::vector<std::uint8_t> out(static_cast<std::size_t>(c.count) + 1);
      // A value that no case expects, so a result that was never set would be noticed.
      std::int32_t read = -3;
      try {
        read = decode.ReadInto(out.data(), c.count);
      } catch (const GSimpleException& error) {
        EXPECT_EQ(error.GetCode(), GErrorCode::kZlib);
        read = -2;
      }
      EXPECT_EQ(read, expected) << c.name;
    }
  }

  GFlateDecode decode(Over(broken));
  GBuffer out;
  // The call that runs into the damage still returns the good bytes before it, and the next one
  // reports the end instead of throwing.
  const std::int32_t good = decode.Read(out, all);
  EXPECT_GT(good, 1000);
  EXPECT_LT(good, all);
  EXPECT_EQ(out.View().substr(0, 1000), text.substr(0, 1000));
  EXPECT_EQ(decode.Read(out, all), -1);
  decode.Rewind();
  std::uint8_t byte;
  // Byte by byte, the good bytes are used up before the damage is met. The call that meets it then
  // has nothing to give, so it throws.
  for (std::int32_t i = 0; i < good; ++i) ASSERT_EQ(decode.ReadInto(&byte, 1), 1);
  EXPECT_THROW(decode.ReadInto(&byte, 1), GSimpleException);
}

TEST(GFlateEncode, ZlibReadsItsOutput) {
  const std::string text = MakeText(300000);
  std::size_t stored = 0;
  // -1 has to come first, because its size is the measure for the others. It does not compress,
  // just like 0; 12 is above the highest level of zlib and still has to work.
  for (const std::int32_t level : {-1, 0, 1, 6, 12}) {
    GFlateEncode encode(std::make_unique<Trickle>(text), level);
    std::uint8_t byte;
    EXPECT_EQ(encode.ReadInto(&byte, 0), 0);
    const std::string zip = ReadRest(encode, 3000);
    std::string back(text.size(), 0);
    // Holds the room available before the call and the size unpacked after it.
    uLongf length = back.size();
    EXPECT_EQ(uncompress(reinterpret_cast<Bytef*>(back.data()), &length, reinterpret_cast<const Bytef*>(zip.data()),
                         zip.size()),
              Z_OK);
    EXPECT_TRUE(back == text) << level;
    if (level == -1) stored = zip.size();
    // Expects less than half the stored size exactly for the levels above 0.
    EXPECT_EQ(zip.size() < stored / 2, level > 0) << level;
    encode.Rewind();
    // Another block size must not change the compressed bytes.
    EXPECT_TRUE(ReadRest(encode, 100000) == zip) << level;
  }
  GFlateEncode empty(std::make_unique<Trickle>(""));
  // An empty source still gives a complete zlib stream of 8 bytes: the header, an empty last block
  // and the checksum 1. The length is given because of the zero bytes.
  EXPECT_EQ(ReadRest(empty, 10), std::string("\x78\x9C\x03\0\0\0\0\x01", 8));
}

TEST(GFlateEncode, CloneGoesOnWhereItsOriginalStands) {
  const std::string text = MakeText(300000);
  GFlateEncode encode(std::make_unique<Trickle>(text));
  const std::string zip = ReadRest(encode, 9999);
  encode.Rewind();
  // An odd position inside the compressed output, so the clone has to take over pending output and
  // the state of the compressor.
  EXPECT_EQ(encode.Skip(50001), 50001);
  std::unique_ptr<GInStream> clone = encode.Clone();
  EXPECT_TRUE(ReadRest(encode, 777) == zip.substr(50001));
  EXPECT_TRUE(ReadRest(*clone, 777) == zip.substr(50001));
}

}  // namespace
