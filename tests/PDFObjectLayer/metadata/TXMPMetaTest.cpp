/*
 * Tests building, copying, parsing and writing metadata through TXMPMeta, and the paths, dates and
 * Base64 of TXMPUtils. The fixture registers two namespaces first, since properties can only be
 * set in a known one, and paths such as "sessions[1]/other:quiet" rely on their prefixes.
 * AppendSession builds nested data and Numbers reads back its order, while PacketOf gives the text
 * by which whole objects are compared. FailureOf turns an XMP_Error into its ID, so a test can
 * tell an absent value from a wrong request.
 */
#include "PDFObjectLayer/metadata/TXMPMeta.h"

#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "PDFObjectLayer/metadata/TXMPUtils.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

constexpr char kOwn[] = "http://example.org/own/";
constexpr char kOther[] = "http://example.org/other/";

class TXMPMetaTest : public ObjectModelTest {
 protected:
  TXMPMetaTest() {
    TXMPMeta::RegisterNamespace(kOwn, "own");
    TXMPMeta::RegisterNamespace(kOther, "other");
  }
  // A structure with a number, a field of another namespace, an empty list and a text in two languages.
  static void AppendSession(TXMPMeta& meta, std::int32_t number) {
    // The first call also creates the array. The item has to exist before its fields are set,
    // because the path below addresses whatever item is the last.
    meta.AppendArrayItem(kOwn, "sessions", TXMPMeta::kIsOrdered, "", TXMPMeta::kIsStruct);
    const std::string item = TXMPUtils::ComposeArrayItemPath("sessions", TXMPMeta::kLastItem);
    meta.SetProperty_Int(kOwn, TXMPUtils::ComposeStructFieldPath(item, kOwn, "id"), number);
    meta.SetProperty_Bool(kOwn, TXMPUtils::ComposeStructFieldPath(item, kOther, "quiet"), true);
    meta.SetProperty(kOwn, TXMPUtils::ComposeStructFieldPath(item, kOwn, "zones"), "", TXMPMeta::kIsArray);
    const std::string note = TXMPUtils::ComposeStructFieldPath(item, kOwn, "note");
    for (const char* language : {"x-default", "de"}) {
      meta.AppendArrayItem(kOwn, note, TXMPMeta::kIsAltText, std::string("in ") + language);
      // The language is set right after its item is appended, as the path would mean the other
      // item after the next round.
      meta.SetQualifier(kOwn, TXMPUtils::ComposeArrayItemPath(note, TXMPMeta::kLastItem), GOXMPSchema::kXML, "lang",
                        language);
    }
  }
  static std::string PacketOf(TXMPMeta& meta) {
    std::string packet;
    meta.SerializeToBuffer(packet);
    return packet;
  }
  // Gives the ids in array order as one string, empty if there is no array. The order can be read
  // off only while each id has a single digit.
  static std::string Numbers(const TXMPMeta& meta) {
    std::string numbers;
    for (std::int32_t i = 1; i <= meta.CountArrayItems(kOwn, "sessions"); ++i) {
      std::int32_t number = 0;
      meta.GetProperty_Int(kOwn, TXMPUtils::ComposeArrayItemPath("sessions", i) + "/own:id", number);
      numbers += std::to_string(number);
    }
    return numbers;
  }
  // Zero means that nothing was thrown. Other exceptions pass through, which is why some calls are
  // tested with GetThrownCode instead.
  template <class Action>
  static std::int32_t FailureOf(const Action& action) {
    try {
      action();
    } catch (const XMP_Error& error) {
      EXPECT_NE(error.GetErrMsg(), "");
      return error.GetID();
    }
    return 0;
  }
};

TEST_F(TXMPMetaTest, StructuresAreBuiltCountedAndCopied) {
  TXMPMeta meta;
  std::string expected;
  for (std::int32_t i = 1; i <= 9; ++i) {
    EXPECT_EQ(Numbers(meta), expected);
    AppendSession(meta, i);
    expected += std::to_string(i);
  }
  meta.SetProperty(kOther, "link", "http://example.org/", TXMPMeta::kIsURI);
  const std::string packet = PacketOf(meta);
  TXMPMeta parsed;
  parsed.ParseFromBuffer(packet);
  std::string text;
  EXPECT_TRUE(parsed.GetArrayItem(kOwn, "sessions[9]/own:note", 2, &text));
  EXPECT_EQ(text, "in de");

  const std::unique_ptr<TXMPMeta> copy = meta.Clone();
  EXPECT_EQ(PacketOf(*copy), packet);
  // The last one moves to the front.
  copy->SetArrayItem(kOwn, "sessions", 1, "", TXMPMeta::kInsertBefore | TXMPMeta::kIsStruct);
  TXMPUtils::DuplicateSubtree(*copy, *copy, kOwn, "sessions[last()]", kOwn, "sessions[1]");
  copy->DeleteProperty(kOwn, "sessions[last()]");
  EXPECT_EQ(Numbers(*copy), "912345678");
  EXPECT_TRUE(copy->GetQualifier(kOwn, "sessions[1]/own:note[2]", GOXMPSchema::kXML, "lang", text));
  EXPECT_EQ(text, "de");
  // The changes to the clone must not reach the object it came from.
  EXPECT_EQ(PacketOf(meta), packet);

  // The tenth session must vanish again, since the copied array replaces the old one as a whole
  // instead of being merged into it.
  AppendSession(*copy, 0);
  TXMPUtils::DuplicateSubtree(meta, *copy, kOwn, "sessions", kOwn, "sessions");
  EXPECT_EQ(PacketOf(*copy), packet);
}

// U+FFFE and U+FFFF can't occur in XML and become U+FFFD, in properties and array items alike.
// U+FFFC is allowed and has to stay.
TEST_F(TXMPMetaTest, CharactersThatXMLForbidsGetAStandIn) {
  TXMPMeta meta, again;
  meta.SetProperty(kOwn, "title", "\uFFFEa\uFFFF\uFFFC");
  meta.AppendArrayItem(kOwn, "names", TXMPMeta::kIsOrdered, "\uFFFE");
  again.ParseFromBuffer(PacketOf(meta));
  std::string title, name;
  EXPECT_TRUE(again.GetProperty(kOwn, "title", &title));
  EXPECT_TRUE(again.GetArrayItem(kOwn, "names", 1, &name));
  EXPECT_EQ(title, "\uFFFDa\uFFFD\uFFFC");
  EXPECT_EQ(name, "\uFFFD");
}

// A missing property gives false without an exception, while asking for a value in the wrong form
// throws, as does an unknown namespace. None of these may print to stderr.
TEST_F(TXMPMetaTest, WhatIsAbsentIsNoFailure) {
  TXMPMeta meta;
  AppendSession(meta, 1);
  meta.SetProperty(kOwn, "word", "soon");
  // This number doesn't fit into 32 bits.
  meta.SetProperty_Int64(kOwn, "large", -5000000000);
  std::int32_t number = 7;
  std::int64_t large = 0;
  bool quiet = false;
  XMP_DateTime date;
  testing::internal::CaptureStderr();
  EXPECT_EQ(FailureOf([&] { meta.GetProperty("http://example.org/unknown/", "a"); }), XMP_Error::kBadSchema);
  EXPECT_FALSE(meta.GetProperty_Int(kOwn, "none", number));
  EXPECT_EQ(FailureOf([&] { meta.GetProperty_Int(kOwn, "sessions", number); }), XMP_Error::kBadXPath);
  EXPECT_FALSE(meta.DoesPropertyExist(kOwn, "none"));
  EXPECT_NE(FailureOf([&] { meta.GetProperty_Int(kOwn, "word", number); }), 0);
  EXPECT_EQ(FailureOf([&] { meta.GetProperty_Date(kOwn, "sessions", date); }), XMP_Error::kBadXPath);
  EXPECT_EQ(FailureOf([&] { meta.CountArrayItems(kOwn, "word"); }), XMP_Error::kBadXPath);
  EXPECT_NE(FailureOf([&] { TXMPUtils::DuplicateSubtree(meta, meta, kOwn, "none", kOwn, "word"); }), 0);
  EXPECT_NE(FailureOf([&] { meta.ParseFromBuffer("<no XML"); }), 0);
  EXPECT_EQ(GetThrownCode([&] { meta.SetProperty("", "a", ""); }), GOCode::kXMPUnknownSchema);
  EXPECT_EQ(GetThrownCode([&] { meta.SetProperty(kOwn, "", ""); }), GOCode::kXMPFailure);
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
  // These reads come after the failed calls on purpose: even the parse that failed must have left
  // the data in place.
  EXPECT_TRUE(meta.GetProperty_Int64(kOwn, "large", large));
  EXPECT_EQ(large, -5000000000);
  EXPECT_TRUE(meta.GetProperty_Bool(kOwn, "sessions[1]/other:quiet", quiet));
  EXPECT_TRUE(quiet);
}

// A further Initialize with its Terminate must not end the use that others still make of the
// toolkit. The namespace is therefore still known, the new prefix is refused, and the old one is
// returned with its colon.
TEST_F(TXMPMetaTest, TheLastUserStopsTheToolkit) {
  TXMPMeta::Initialize();
  TXMPMeta::Terminate();
  std::string prefix;
  EXPECT_FALSE(TXMPMeta::RegisterNamespace(kOwn, "mine", &prefix));
  EXPECT_EQ(prefix, "own:");
}

// A date without a time or a zone is the same in UTC. With +02:30, 01:04 on 1 March becomes 22:34
// on 29 February, and with -01:00 the last hour of 2024 becomes the start of 2025.
TEST_F(TXMPMetaTest, DatesComeBackAsWrittenAndInUTC) {
  const std::pair<const char*, const char*> kCases[] = {{"2024", "2024"},
                                                        {"2024-02", "2024-02"},
                                                        {"2024-02-29", "2024-02-29"},
                                                        {"2024-02-29T00:00:00", "2024-02-29T00:00:00"},
                                                        {"2024-02-29T00:00:00Z", "2024-02-29T00:00:00Z"},
                                                        {"2024-03-01T01:04:05.25+02:30", "2024-02-29T22:34:05.25Z"},
                                                        {"2024-12-31T23:00:00-01:00", "2025-01-01T00:00:00Z"}};
  for (const auto& [text, utc] : kCases) {
    XMP_DateTime date = TXMPUtils::ConvertToDate(text);
    // This comes first because the conversion to UTC changes the date itself.
    EXPECT_EQ(TXMPUtils::ConvertFromDate(date), text);
    TXMPUtils::ConvertToUTCTime(date);
    EXPECT_EQ(TXMPUtils::ConvertFromDate(date), utc);
  }
  for (const char* bad : {"", "2024-", "99999999999", "2024-01-01T10", "2024-01-01T10:00+1", "2024-01-01 10:00"}) {
    EXPECT_THROW(TXMPUtils::ConvertToDate(bad), XMP_Error) << bad;
  }
}

TEST_F(TXMPMetaTest, Base64IsThatOfOtherPrograms) {
  // Lengths 1 to 3 give two, one and no padding signs. 57 bytes fill a line of 76 characters
  // exactly, and 58 need a second line. 256 bytes, counted down from 255, contain each byte value
  // once.
  for (const std::size_t length : {1, 2, 3, 57, 58, 256}) {
    std::string bytes;
    while (bytes.size() < length) bytes += static_cast<char>(255 - bytes.size());
    WriteTestFile(folder_ / "bytes", bytes);
    const std::string text = Run("base64 " + (folder_ / "bytes").GetNative());
    // The line breaks have to match too, except for the one at the end, which only the program
    // writes. Decoding has to skip them all.
    EXPECT_EQ(TXMPUtils::EncodeToBase64(bytes) + "\n", text);
    EXPECT_EQ(TXMPUtils::DecodeFromBase64(text), bytes);
  }
  // A single character, a foreign sign and data behind the padding are refused.
  for (const char* bad : {"A", "AA*A", "AA==AAAA"}) EXPECT_THROW(TXMPUtils::DecodeFromBase64(bad), XMP_Error) << bad;
}

}  // namespace
