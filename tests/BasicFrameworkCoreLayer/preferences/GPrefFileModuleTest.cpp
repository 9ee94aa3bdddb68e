/*
 * Treats the preference file as people, other programs and crashes do: it is edited with iconv and
 * sed, damaged, made unreadable, or read while its writer is killed. A test usually sets values in
 * a GPrefFileModule, calls Flush() and then looks at the raw bytes or opens a second module on the
 * same path, because the first could answer from memory. The fixture gives each test a folder of
 * its own, so a test can also tell which extra files a save leaves behind.
 */
#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"

namespace {

// path_ names a file that does not exist until the test writes it or flushes a module. The folder
// goes with all its contents, including copies and temporary files.
class PrefFile : public testing::Test {
 protected:
  PrefFile() {
    char name[] = "/tmp/prefs-XXXXXX";
    folder_ = mkdtemp(name);
    path_ = folder_ + "/Settings.prefs";
  }
  ~PrefFile() override { std::filesystem::remove_all(folder_); }

  // Binary mode keeps line ends and encoding bytes as given. The stream is closed at the end of
  // the statement, so a module opened next sees the complete text.
  void Write(const std::string& text) const { std::ofstream(path_, std::ios::binary) << text; }
  // A file that does not exist reads as empty text, so callers check for existence where the
  // difference matters.
  static std::string Read(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
  }
  // What a person with an editor does to the file.
  void Edit(const std::string& command) const { ASSERT_EQ(std::system((command + " " + path_).c_str()), 0); }

  std::string folder_, path_;
};

// An absent key and an empty value both give "", which is why some tests ask HasValue() as well.
std::string Get(const GPrefModule& module, std::string_view section, std::string_view key) {
  return module.GetValue(section, key).ToUTF8();
}

TEST_F(PrefFile, IsTextThatPeopleCanEdit) {
  {
    GPrefFileModule module(GPathName(path_), GUnicodeEncoding::GetInstance());
    module.SetValue("General", "Unit", GString("mm"));
    // A section that has lost its last key is not written: "Empty" does not appear in the text
    // expected below.
    module.SetValue("Empty", "Key", GString("gone"));
    module.RemoveValue("Empty", "Key");
    module.Flush();
  }
  // FF FE is the byte order mark of little-endian UTF-16.
  EXPECT_EQ(Read(path_).substr(0, 2), "\xFF\xFE");
  Edit("iconv -f UTF-16 -t UTF-8 -o " + folder_ + "/text");
  EXPECT_EQ(Read(folder_ + "/text"),
            "#BEGINPREFS\r\r\"General\"\r#BEGINDICT\r\"Unit\" \"mm\"\r#ENDDICT\r\r#ENDPREFS\r");

  // Plays an editor that changes the value, the line ends and the byte order: the new text is
  // big-endian with the mark FE FF (octal 376 377). path_ arrives as $0. The result goes to
  // another file first, as writing to $0 directly would empty it before it is read.
  Edit(
      "sh -c 'iconv -f UTF-16 -t UTF-8 \"$0\" | tr \"\\r\" \"\\n\" | sed s/mm/M\u00fctzen/ | iconv -f UTF-8 -t "
      "UTF-16BE | "
      "(printf \"\\376\\377\"; cat) > \"$0\".new && mv \"$0\".new \"$0\"'");
  GPrefFileModule edited(GPathName(path_), GUnicodeEncoding::GetInstance());
  EXPECT_EQ(Get(edited, "General", "Unit"), "M\u00fctzen");
  EXPECT_FALSE(edited.IsChanged());

  // Tabs, a remark after the value and missing blank lines are accepted. This text is UTF-8
  // without a mark, so the encoding is taken off the module before it reads again.
  Write(
      "#BEGINPREFS\n\"General\"\n#BEGINDICT\n\t\"Unit\"\t\"cm\" since May\n\"Unit 2\" "
      "\"\u00e9\"\n#ENDDICT\n#ENDPREFS\n");
  edited.SetEncoding(nullptr);
  edited.Reload();
  EXPECT_EQ(Get(edited, "General", "Unit"), "cm");
  EXPECT_EQ(Get(edited, "General", "Unit 2"), "\u00e9");
}

TEST_F(PrefFile, KeepsEveryText) {
  for (const GEncoding* encoding : std::initializer_list<const GEncoding*>{GUnicodeEncoding::GetInstance(),
                                                                           GUTF8Encoding::GetInstance(), nullptr}) {
    GPrefFileModule module(GPathName(path_), encoding);
    // The key holds a quote, a backslash followed by n, and a real tab. Escaping must keep them
    // apart, so that a written "\n" does not come back as a line end.
    const std::string key = "a \"\u20ac\" \\n\t";
    module.SetValue("\u00fc ber", key, GString::FromUTF8("tab\tquote\" back\\slash \\n 'x' \U0001F600"));
    // Each kind of line end comes back as one carriage return, and "\r\n" does not become two.
    module.SetValue("\u00fc ber", "lines", GString::FromUTF8("a\nb\r\nc\rd"));
    // An empty key with an empty value is still an entry; only HasValue() can tell it from none.
    module.SetValue("\u00fc ber", "", GString());
    module.Flush();
    const GPrefFileModule again(GPathName(path_), encoding);
    EXPECT_EQ(Get(again, "\u00fc ber", key), "tab\tquote\" back\\slash \\n 'x' \U0001F600");
    EXPECT_EQ(Get(again, "\u00fc ber", "lines"), "a\rb\rc\rd");
    EXPECT_TRUE(again.HasValue("\u00fc ber", ""));
  }
}

// A file that people wrote in their own editors loses no letter when one value changes, in whatever encoding it was.
TEST_F(PrefFile, KeepsWhatOtherEditorsWrote) {
  for (const GEncoding* encoding : {static_cast<const GEncoding*>(nullptr), GEncoding::GetDefault()}) {
    // The first name is UTF-8; the second has é as the single byte E9, which is not valid UTF-8
    // there. Both must be found under the same key afterwards.
    for (const char* name : {"caf\u00e9", "caf\xE9"}) {
      Write(std::string("#BEGINPREFS\n\"S\"\n#BEGINDICT\n\"") + name + "\" \"" + name +
            " noir\"\n#ENDDICT\n#ENDPREFS\n");
      GPrefFileModule module(GPathName(path_), encoding);
      // Changing another key makes the module write the whole file again, so the untouched letters
      // pass through reading and writing too.
      module.SetValue("S", "other", GString("1"));
      module.Flush();
      EXPECT_EQ(Get(GPrefFileModule(GPathName(path_), encoding), "S", "caf\u00e9"), "caf\u00e9 noir");
    }
  }
}

TEST_F(PrefFile, InUTF16StaysSo) {
  Write("#BEGINPREFS\n\"S\"\n#BEGINDICT\n\"name\" \"Grüße 日本\"\n#ENDDICT\n#ENDPREFS\n");
  for (const char* form : {"UTF-16BE", "UTF-16LE"}) {
    // The bytes 357 273 277 (octal) are the UTF-8 byte order mark, which iconv turns into the mark
    // of the chosen UTF-16 form.
    Edit(std::string("sh -c '(printf \"\\357\\273\\277\"; cat \"$0\") | iconv -f UTF-8 -t ") + form +
         " > \"$0\".new && mv \"$0\".new \"$0\"'");
    GPrefFileModule module((GPathName(path_)));
    module.SetValue("S", "other", GString("1"));
    module.Flush();
    // Big-endian files also come back little-endian: UTF-16 is kept, the byte order is not.
    EXPECT_EQ(Read(path_).substr(0, 2), "\xFF\xFE") << form;
    EXPECT_EQ(Get(GPrefFileModule(GPathName(path_), GUnicodeEncoding::GetInstance()), "S", "name"), "Grüße 日本")
        << form;
    // Back to UTF-8 for the next form. Reading as UTF-16 uses up the mark, so the next round does
    // not add a second one.
    Edit("sh -c 'iconv -f UTF-16 -t UTF-8 \"$0\" > \"$0\".new && mv \"$0\".new \"$0\"'");
  }
}

// Whatever the reader does not understand stays in a copy when the module is saved.
TEST_F(PrefFile, LosesNothingOfADamagedFile) {
  // Ends without #ENDPREFS, so that each case can add its own ending or damage.
  const std::string good = "#BEGINPREFS\r\"A\"\r#BEGINDICT\r\"k\" \"v\"\r#ENDDICT\r";
  struct Case {
    const char* what;
    std::string text;
    bool hasA, keepsCopy;
  };
  // A lost end mark, blank lines and an empty file are tolerated. The opening mark must match
  // exactly, in case and without a trailing blank. Damage after section A leaves A readable, while
  // the broken B gives no value at all.
  for (const Case& c : {
           Case{"whole", good + "#ENDPREFS\r", true, false},
           Case{"empty", "", false, false},
           Case{"no end mark", good, true, false},
           Case{"block ended by the end mark", "#BEGINPREFS\r\"A\"\r#BEGINDICT\r\"k\" \"v\"\r#ENDPREFS\r", true, false},
           Case{"blank lines",
                "#BEGINPREFS\r\"A\"\r#BEGINDICT\r\r\"j\" \"\"\r\r \t\r\"k\" \"v\"\r\r#ENDDICT\r#ENDPREFS\r", true,
                false},
           Case{"another kind of file", "[General]\nk=v\n", false, true},
           Case{"mark in lower case", "#beginprefs\r" + good, false, true},
           Case{"mark with a blank", "#BEGINPREFS \r" + good, false, true},
           Case{"block without its mark", good + "\"B\"\r\"k\" \"v\"\r#ENDDICT\r#ENDPREFS\r", true, true},
           Case{"key without value", good + "\"B\"\r#BEGINDICT\r\"k\" v\r#ENDDICT\r#ENDPREFS\r", true, true},
           Case{"value without end", good + "\"B\"\r#BEGINDICT\r\"k\" \"v\r#ENDDICT\r#ENDPREFS\r", true, true},
           Case{"section name without end", good + "\"B\r#BEGINDICT\r\"k", true, true},
           Case{"line between the sections", good + "Section B\r#BEGINDICT\r", true, true},
       }) {
    Write(c.text);
    GPrefFileModule module((GPathName(path_)));
    EXPECT_EQ(module.IsUnderstood(), !c.keepsCopy) << c.what;
    EXPECT_EQ(Get(module, "A", "k"), c.hasA ? "v" : "") << c.what;
    EXPECT_FALSE(module.HasValue("B", "k")) << c.what;
    // Only a changed module is written, so a new value is needed to bring about the save and, with
    // it, the copy.
    module.SetValue("C", "k", GString("new"));
    module.Flush();
    EXPECT_EQ(Get(GPrefFileModule(GPathName(path_)), "C", "k"), "new") << c.what;
    EXPECT_EQ(std::filesystem::exists(path_ + ".old"), c.keepsCopy) << c.what;
    if (c.keepsCopy) {
      EXPECT_EQ(Read(path_ + ".old"), c.text) << c.what;
    }
    // The file is now the module's own text, so a second save has nothing to keep and makes no
    // further copy.
    module.SetValue("C", "k", GString("newer"));
    module.Flush();
    EXPECT_FALSE(std::filesystem::exists(path_ + ".old2")) << c.what;
    // The next case uses the same path and would otherwise find this copy.
    std::filesystem::remove(path_ + ".old");
  }
}

TEST_F(PrefFile, IsNotReplacedAfterAReadError) {
  std::filesystem::create_symlink("/proc/self/mem", path_);  // a file whose first byte cannot be read
  GPrefFileModule module((GPathName(path_)));
  EXPECT_THROW(module.Reload(), GException);
  module.SetValue("A", "k", GString("v"));
  // Saving would replace content that was never read, so it is refused. The new value stays
  // pending, and the one entry counted below shows that neither a copy nor a temporary file is
  // left.
  EXPECT_THROW(module.Flush(), GException);
  EXPECT_TRUE(module.IsChanged());
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder_), {}), 1);
  EXPECT_TRUE(std::filesystem::is_symlink(path_));

  const GPathName other(folder_ + "/sub/Other.prefs");
  // Another path puts nothing unread at risk, so this save works. It also creates the folder "sub"
  // and marks the values as saved.
  module.SaveAs(other);
  EXPECT_FALSE(module.IsChanged());
  EXPECT_EQ(Get(GPrefFileModule(other), "A", "k"), "v");
}

// One process saves again and again and is killed at any moment, another reads: it sees one save or the next, whole.
TEST_F(PrefFile, IsWholeWheneverTheWriterDies) {
  constexpr int kKeys = 1000, kWriters = 6;
  std::int32_t last = 0, reads = 0;
  // A save counts as whole if all 1000 keys hold the same number and that number is not below the
  // last one seen. A mixture of rounds 7 and 8, or a return from 8 to 7, fails. An empty section
  // is accepted only before the first save.
  const auto readWhole = [&] {
    const GPrefFileModule module((GPathName(path_)));
    const GPrefSection& values = module.GetSection("Round");
    if (last == 0 && values.IsEmpty()) return true;  // nothing saved yet
    const std::int32_t round = module.GetValue("Round", "key 0").ToLong();
    bool same = values.GetCount() == kKeys && round >= last;
    for (const auto& pair : values) same = same && pair.value.ToLong() == round;
    last = round;
    ++reads;
    return same;
  };
  for (int i = 0; i < kWriters; ++i) {
    const pid_t writer = fork();
    if (writer == 0) {
      try {
        GPrefFileModule module(GPathName(path_), GUnicodeEncoding::GetInstance());
        // The child has its own copy of last from the moment of the fork, so each writer goes on
        // counting where the previous one was seen to stop.
        for (std::int32_t round = last + 1;; ++round) {
          for (int key = 0; key < kKeys; ++key) {
            module.SetValue("Round", "key " + std::to_string(key), GString::GStringFromLong(round));
          }
          module.Flush();
        }
      } catch (...) {
        // _exit() keeps the child from returning into the test program; the parent then notices
        // its end.
        _exit(1);
      }
    }
    const std::int32_t before = last;
    // Waits until two saves of this writer have been seen, so that the kill does not hit one that
    // is still starting.
    while (last < before + 2) {
      ASSERT_TRUE(readWhole()) << "read " << reads << ", save " << last;
      // WNOHANG gives 0 as long as the writer lives; if it had ended, the loop could wait for a
      // new save forever.
      ASSERT_EQ(waitpid(writer, nullptr, WNOHANG), 0) << "a save failed";
    }
    // The delays run from 0 to 9500 microseconds, so that the kills fall on different moments of a
    // save.
    usleep(static_cast<useconds_t>(i * 1900));
    kill(writer, SIGKILL);
    // After this the writer can no longer touch the file, and the last read sees its final state.
    waitpid(writer, nullptr, 0);
    ASSERT_TRUE(readWhole()) << "after the end of writer " << i;
  }
}

TEST_F(PrefFile, WithoutFileIsEmpty) {
  // None of these can be loaded: a folder that does not exist, a relative path, and a path that is
  // itself a folder. Each must act as an empty module, without an exception.
  for (const char* path : {"/tmp/no such folder/x.prefs", "relative.prefs", "/tmp"}) {
    GPrefFileModule module((GPathName(path)));
    GTable<GBuffer> names;
    module.GetSectionNames(names);
    EXPECT_TRUE(names.IsEmpty()) << path;
    module.Flush();  // nothing changed, nothing written
  }
  EXPECT_FALSE(std::filesystem::exists("/tmp/no such folder"));
}

}  // namespace
