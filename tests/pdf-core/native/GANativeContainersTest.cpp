/*
 * Checks the syntax layer by round trips and the dictionary containers by comparison. Texts go
 * through the parser into a value and from there through the writer into a buffer, so an expected
 * text shows both what was understood and how it is spelled. The table behind a dictionary is run
 * beside a GDict that gets the same calls, and must deliver its keys in the same order.
 */
#include "pdf-core/native/GANativeContainers.h"

#include <gtest/gtest.h>

#include <random>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/native/GANativeObjectParser.h"
#include "pdf-core/native/GANativeWriter.h"

namespace {

// What is written for a text that was read.
std::string Rewrite(const std::string& text) {
  GAParsedObject parsed;
  if (GANativeObjectParser::Parse(reinterpret_cast<const std::uint8_t*>(text.data()),
                                  static_cast<std::int32_t>(text.size()), true,
                                  parsed) != GANativeObjectParser::kParsed) {
    return "failed";
  }
  // The writer reaches this buffer through a stream, so it has to be flushed before the bytes are
  // taken.
  GBuffer written;
  GMemoryOutStream out(written);
  GANativeWriter writer(out);
  writer.WriteValue(parsed.value);
  writer.Flush();
  return written.ToStdString();
}

TEST(GANativeSyntax, ValuesAreReadAndWritten) {
  // Odd input shows what is kept: a key given twice has its last value, a missing hex digit counts
  // as 0 (<41 4B 4> gives 414b40), and a # without two hex digits stands for itself, so /A#2 comes
  // out as /A#232.
  const std::pair<std::string, std::string> cases[] = {
      {"12 0 obj 5 endobj", " 5"},
      {"[1 0 R 2 -.5 5. +3 true null]", "\r[ 1 0 R 2 -0.5 5 3 true null\r]"},
      {"[0.501960784313725 0.1000000000000000055 123456789012.25]", "\r[ 0.501960784313725 0.1 123456789012.25\r]"},
      {"[1.5e-05 -2E3 4e+1 0.00-12 2e 20pt 1,5 7]", "\r[ 0.000015 -2000 40 0 2 20 1 7\r]"},
      {"<< /ca 1e-5 /CA 1 >>", "\r<< /CA 1 /ca 0.00001\r>>"},
      {"<< /Rotate 90deg /A 1 >>", "\r<< /Rotate 90 /A 1\r>>"},
      {"<< /A 1endobj", "\r<< /A 1\r>>"},
      {"[]", "\r[\r]"},
      {"<< /A 1 /A % no value yet\n 2 >>", "\r<< /A 2\r>>"},
      {"<< /A null >>", "\r<< /A null\r>>"},
      {"<< /Type 1 /Kids 2 /Count 3 >>", "\r<< /Count 3 /Type 1 /Kids 2\r>>"},
      {"<< /Type /ExtGState /ca .3 /CA .3 /BM /Multiply /SMask 1 0 R >>",  // opacities count behind the mask
       "\r<< /SMask 1 0 R /ca 0.3 /BM /Multiply /CA 0.3 /Type /ExtGState\r>>"},
      {"[/A#20B /A#2 / /#0a#0b\xe9]", "\r[ /A#20B /A#232 / /#0A#0b#e9\r]"},
      {"(a(b)c\\)\\101\\0053\\r\r\n\\\r\n\\q)", " (a\\(b\\)c\\)A\0053\\r\\nq)"},
      {"<41 4B 4>", " <414b40>"},
      {"1 0 obj stream", "failed"},
      {"(no end", "failed"},
      {std::string(100000, '['), "failed"},
  };
  // The message is cut, as one of the texts has 100,000 brackets.
  for (const auto& [text, written] : cases) EXPECT_EQ(Rewrite(text), written) << text.substr(0, 80);
}

TEST(GANativeDict, ANullEntryIsNone) {
  GADictNativeImp dict;
  dict.AddRaw("Gone"_name, {});
  dict.AddRaw("There"_name, true);
  EXPECT_FALSE(dict.Contains("Gone"_name));
  EXPECT_TRUE(dict.Contains("There"_name));
}

TEST(GANativeDictTable, HasTheOrderOfGDict) {
  std::mt19937 random(1);
  for (int round = 0; round < 200; ++round) {
    GANativeDictTable table;
    GDict<GInternedName, int> model;
    for (int step = 0; step < 70; ++step) {
      const GInternedName key("K" + std::to_string(random() % 300));
      // Only odd rounds remove keys, in about one step of four; even rounds show the order under
      // growth alone.
      if (round % 2 && random() % 4 == 0) {
        ASSERT_EQ(table.Remove(key), model.Remove(key));
      } else {
        table.Put(key, true);
        model.Put(key, 0);
      }
      std::vector<GInternedName> found, expected;
      table.ForEachInOrder([&](const GANativeDictTable::Entry& entry) { found.push_back(entry.key); });
      for (const auto& slot : model) expected.push_back(slot.key);
      ASSERT_TRUE(found == expected) << round << " " << step;
    }
  }
}

}  // namespace
