/*
 * Checks that the XML written by GlxWriter is what an independent reader accepts, that each
 * failure ends in an exception instead of a short text, and that the node helpers read a parsed
 * tree correctly. Text goes from the writer through a stream into a GBuffer, which is compared
 * directly or handed to xmllint. Finish() completes the output, so tests look at the buffer only
 * after it, and a stream that fails is reported there. The memory functions of libxml2 belong to
 * the whole process and have to be put back.
 */
#include "BasicFrameworkCoreLayer/platform/GlxWriter.h"

#include <libxml/parser.h>
#include <libxml/xmlmemory.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

namespace {

// What xmllint makes of the text: the canonical form, or nothing when it is no XML.
std::string Lint(const GBuffer& text) {
  char name[] = "/tmp/xml-XXXXXX";
  const int file = mkstemp(name);
  // xmllint reads a file, so the bytes are stored first; the descriptor is closed before the
  // command starts.
  EXPECT_EQ(write(file, text.GetData(), static_cast<std::size_t>(text.GetLength())), text.GetLength());
  close(file);
  std::string result;
  if (FILE* lint = popen(("xmllint --nonet --c14n " + std::string(name)).c_str(), "r")) {
    for (int c; (c = fgetc(lint)) != EOF;) result.push_back(static_cast<char>(c));
    // xmllint may print part of the text before it fails, so its exit status decides, and that is
    // known only after the pipe is read and closed.
    if (pclose(lint) != 0) result.clear();
  }
  unlink(name);
  return result;
}

TEST(GlxWriter, WritesWhatOthersRead) {
  GBuffer text;
  GMemoryOutStream target(text);
  {
    GlxWriter writer(target);
    writer.SetIndent("  ");
    writer.StartDocument();
    writer.StartElement("report");
    writer.WriteAttribute("name", "<a & \"b\">");
    writer.WriteElement("item", "6\u00f72 < 10 % & \U0001F600");
    writer.StartElement("empty");
    // Closes the elements that are still open, "empty" and then "report".
    writer.Finish();
  }
  EXPECT_EQ(text,
            "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<report name=\"&lt;a &amp; &quot;b&quot;&gt;\">\n"
            "  <item>6\u00f72 &lt; 10 % &amp; \U0001F600</item>\n  <empty/>\n</report>\n");
  // The canonical form drops the XML declaration, writes the empty element as a pair of tags and
  // leaves ">" in attributes as it is.
  EXPECT_EQ(Lint(text),
            "<report name=\"&lt;a &amp; &quot;b&quot;>\">\n"
            "  <item>6\u00f72 &lt; 10 % &amp; \U0001F600</item>\n  <empty></empty>\n</report>");
}

TEST(GlxWriter, DeclaresItsNamespace) {
  GBuffer text;
  GMemoryOutStream target(text);
  GlxWriter writer(target, GString("p"), GString("urn:u"));
  writer.StartElement("a");
  writer.WriteElement("b", "c");
  writer.Finish();
  // The child carries the prefix without declaring it again. The canonical form would also hide a
  // repeated declaration.
  EXPECT_EQ(Lint(text), "<p:a xmlns:p=\"urn:u\"><p:b>c</p:b></p:a>");
}

class FullStream final : public GOutStream {
 public:
  std::int32_t WriteBytes(const void*, std::int32_t) override { throw GSimpleException(GErrorCode::kDiskFull); }
};

TEST(GlxWriter, ReportsEveryFailure) {
  GlxSilentErrorScope silent;
  GBuffer text;
  GMemoryOutStream target(text);
  GlxWriter writer(target);
  writer.WriteElement("a", "b");
  writer.Finish();
  try {
    // Finish() has already closed everything, so there is no element left to end.
    writer.EndElement();
    FAIL() << "nothing is open";
  } catch (const GException& exception) {
    EXPECT_EQ(exception.GetCode(), 4530010);
    EXPECT_TRUE(exception.GetMessageText().ToUTF8().starts_with("Error while writing XML"));
  }

  FullStream full;
  GlxWriter unlucky(full);
  // Stands outside the try block because nothing may be thrown yet: so short a text reaches the
  // stream only with Finish(). The stream's own error code must then arrive, not the general XML
  // one.
  unlucky.WriteElement("a", "b");
  try {
    unlucky.Finish();
    FAIL() << "the disk is full";
  } catch (const GException& exception) {
    EXPECT_EQ(exception.GetCode(), GErrorCode::kDiskFull);
  }
}

int piecesLeft = 0;  // of the larger ones that libxml2 gets: small ones are hardly ever what is missing
// Fails exactly one request. With piecesLeft at 3, two large requests succeed, the third gets
// null, and later ones succeed again because the counter has gone below zero. Small requests are
// not counted.
bool IsLastPiece(std::size_t size) { return size >= 500 && --piecesLeft == 0; }

TEST(GlxWriter, LeavesNothingOutWhenMemoryIsShort) {
  const auto write = [] {
    GBuffer text;
    GMemoryOutStream target(text);
    GlxWriter writer(target);
    writer.StartDocument();
    writer.StartElement("a");
    // Makes the text long enough for libxml2 to ask for large pieces many times.
    for (int i = 0; i < 900; ++i) writer.WriteElement("b", "some text & more");
    writer.Finish();
    return std::string(text.View());
  };
  const GlxSilentErrorScope silent;
  // The complete text is written while memory still works and serves as the measure for each run
  // below.
  const std::string whole = write();
  xmlFreeFunc usualFree;
  xmlMallocFunc usualMalloc;
  xmlReallocFunc usualRealloc;
  xmlStrdupFunc usualStrdup;
  xmlMemGet(&usualFree, &usualMalloc, &usualRealloc, &usualStrdup);
  xmlMemSetup(
      std::free, [](std::size_t size) { return IsLastPiece(size) ? nullptr : std::malloc(size); },
      [](void* old, std::size_t size) { return IsLastPiece(size) ? nullptr : std::realloc(old, size); }, usualStrdup);
  int failures = 0;
  // Tries each count from 1 to 60 and then goes on in steps of 97 up to 933, 69 runs in all. A run
  // may throw or deliver the complete text, but never a shortened one.
  for (int pieces = 1; pieces < 1000; pieces += pieces < 60 ? 1 : 97) {
    piecesLeft = pieces;
    try {
      EXPECT_EQ(write(), whole) << pieces;
    } catch (const GException&) {
      ++failures;
    }
  }
  xmlMemSetup(usualFree, usualMalloc, usualRealloc, usualStrdup);
  // Shows that the failing requests really hit the writer; otherwise the loop would pass without
  // testing anything.
  EXPECT_GT(failures, 50);
  EXPECT_EQ(write(), whole);
}

TEST(Glx, ReadsNodes) {
  constexpr char kText[] = "<a> x&#13;\ny <!-- no --></a>";
  const std::unique_ptr<xmlDoc, void (*)(xmlDoc*)> document(
      xmlReadMemory(kText, sizeof(kText) - 1, nullptr, nullptr, 0), xmlFreeDoc);
  const xmlNode* root = xmlDocGetRootElement(document.get());
  EXPECT_EQ(GlxNodeName(root).ToUTF8(), "a");
  // "&#13;" is a carriage return that the parser must keep, and the comment adds nothing to the
  // text. With true, all white space is dropped, inside the text too.
  EXPECT_EQ(GlxNodeText(root, false).ToUTF8(), " x\r\ny ");
  EXPECT_EQ(GlxNodeText(root, true).ToUTF8(), "xy");
  EXPECT_TRUE(GlxNodeName(nullptr).IsEmpty());
  EXPECT_TRUE(GlxNodeText(nullptr, true).IsEmpty());
  EXPECT_TRUE(GlxStringFromXml(nullptr).IsEmpty());
}

TEST(Glx, SilencesTheParser) {
  testing::internal::CaptureStderr();
  {
    GlxSilentErrorScope silent;
    EXPECT_EQ(xmlReadMemory("<a>", 3, nullptr, nullptr, 0), nullptr);
  }
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
  // Silence stops only the printing; the error itself can still be asked for.
  EXPECT_FALSE(GlxLastErrorMessage().IsEmpty());
  testing::internal::CaptureStderr();
  EXPECT_EQ(xmlReadMemory("<a>", 3, nullptr, nullptr, 0), nullptr);
  EXPECT_NE(testing::internal::GetCapturedStderr(), "") << "the host's own handler is back";
  // Clears the error so that later tests do not find it.
  xmlResetLastError();
}

}  // namespace
