/*
 * Checks how a single preference module handles transactions, rollback and reloading, and how
 * GPrefRegistry finds values among several modules that are registered by number. Modules in
 * memory take the place of files, so a flush only marks the state that Reload() returns to. The
 * registry belongs to the whole process and owns what Register() receives, while a module given to
 * RegisterBorrowed() stays with the test. Stop() must therefore run before such a module goes out
 * of scope, and each registry test calls it.
 */
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"

namespace {

std::string Get(const GPrefModule& module) { return module.GetValue("S", "k").ToUTF8(); }

TEST(PrefModule, Transactions) {
  struct Case {
    const char* what;
    bool inner, outer;  // what the two levels say at their end
    const char* value;
  };
  // One commit at either level keeps the value; it is rolled back only if both levels say false.
  // Nothing is undone when the inner level ends, which is why "new" is still expected between the
  // two calls.
  for (const Case& c : {Case{"none commits", false, false, "old"}, Case{"inner", true, false, "new"},
                        Case{"outer", false, true, "new"}}) {
    GPrefMemoryModule module;
    module.SetValue("S", "k", GString("old"));
    // Makes "old" the saved state, so that IsChanged() at the end tells only of the transaction.
    module.Flush();
    module.BeginTransaction();
    module.BeginTransaction();
    module.SetValue("S", "k", GString("new"));
    module.EndTransaction(c.inner);
    EXPECT_EQ(Get(module), "new") << c.what;
    module.EndTransaction(c.outer);
    EXPECT_EQ(Get(module), c.value) << c.what;
    EXPECT_EQ(module.IsChanged(), Get(module) == "new") << c.what;
  }
}

TEST(PrefModule, CommittedValuesSurviveARollback) {
  GPrefMemoryModule module;
  module.BeginTransaction();
  module.SetValue("S", "other", GString("x"));
  // Bypasses the open transaction: the rollback takes "other" away but leaves this value, which
  // still has to be saved.
  module.SetCommittedValue("S", "k", GString("kept"));
  module.EndTransaction(false);
  EXPECT_EQ(Get(module), "kept");
  EXPECT_FALSE(module.HasValue("S", "other"));
  EXPECT_TRUE(module.IsChanged());
}

TEST(PrefModule, MemoryGoesBackToTheLastFlush) {
  GPrefMemoryModule module;
  module.SetValue("S", "k", GString("first"));
  module.Flush();
  module.SetValue("S", "k", GString("second"));
  module.RemoveSection("S");
  // Undoes both the second value and the removal of the section, since neither was flushed.
  module.Reload();
  EXPECT_EQ(Get(module), "first");
  module.RemoveValue("S", "k");
  GTable<GBuffer> names;
  module.GetSectionNames(names);
  EXPECT_EQ(names.GetCount(), 1) << "a section stays without its keys";
}

// Builds a module with a single value, ready to be handed over to the registry.
std::unique_ptr<GPrefModule> With(std::string_view section, std::string_view key, const char* value) {
  auto module = std::make_unique<GPrefMemoryModule>();
  module->SetValue(section, key, GString(value));
  return module;
}

TEST(PrefRegistry, AnswersByNumber) {
  GPrefRegistry::Register(kPrefSystemModule, With("S", "k", "a"));
  GPrefRegistry::Register(kPrefLibraryModule, With("S", "k", "b"));
  // Both modules have the key, and the library module is asked before the system module.
  EXPECT_EQ(GPrefRegistry::GetValue("S", "k").ToUTF8(), "b");
  GPrefRegistry::RemoveValue(kPrefLibraryModule, "S", "k");
  EXPECT_EQ(GPrefRegistry::GetValue("S", "k").ToUTF8(), "a");
  // Registering under a number already in use replaces the module there, so "a" is gone.
  GPrefRegistry::Register(kPrefSystemModule, With("S", "k", "c"));
  EXPECT_EQ(GPrefRegistry::GetValue("S", "k").ToUTF8(), "c");

  // A number is read from the start of the text, after blanks, up to the first other character: "
  // -12abc" gives -12, and text without digits gives 0. Only the exact text "true" is true; "True"
  // and "1" are not.
  for (const auto& [text, number, flag] : std::initializer_list<std::tuple<const char*, std::int32_t, bool>>{
           {"true", 0, true}, {"True", 0, false}, {"1", 1, false}, {" -12abc", -12, false}, {"", 0, false}}) {
    GPrefRegistry::SetValue(kPrefLibraryModule, "S", "k", GString(text));
    EXPECT_EQ(GPrefRegistry::GetLong("S", "k"), number) << text;
    EXPECT_EQ(GPrefRegistry::GetBool("S", "k"), flag) << text;
  }
  GPrefRegistry::SetLong(kPrefLibraryModule, "S", "n", -5);
  EXPECT_EQ(GPrefRegistry::GetLong("S", "n"), -5);
  // The path is simplified when it is read: "/a/../b" becomes "/b".
  GPrefRegistry::SetValue(kPrefLibraryModule, "S", "p", GString("/a/../b"));
  EXPECT_EQ(GPrefRegistry::GetPath("S", "p").GetNative(), "/b");
  // No module has this number; the value is dropped without an exception.
  GPrefRegistry::SetValue(77, "S", "nowhere", GString("x"));
  EXPECT_FALSE(GPrefRegistry::AnyHasValue("S", "nowhere"));
  GPrefRegistry::Stop();
  EXPECT_FALSE(GPrefRegistry::AnyHasValue("S", "k"));
  EXPECT_TRUE(GPrefRegistry::GetValue("S", "k").IsEmpty());
}

TEST(PrefRegistry, SharedSectionsLiveInTheSharedModule) {
  GPrefRegistry::Register(kPrefLibraryModule, With("General", "Unit", "in"));
  // A key in the section "PrefSharing" names a shared section, and the value "true" turns sharing
  // on for it.
  GPrefRegistry::Register(kPrefSpareModule, With("PrefSharing", "General", "true"));
  // A shared section is not looked up elsewhere, so the library's own "in" stays hidden even while
  // no shared module exists.
  EXPECT_TRUE(GPrefRegistry::GetValue("General", "Unit").IsEmpty()) << "there is no shared module";
  GPrefMemoryModule shared;
  GPrefRegistry::RegisterBorrowed(kPrefSharedModule, shared);
  // The number given is overruled: "mm" goes into the shared module, and the library module keeps
  // "in".
  GPrefRegistry::SetValue(kPrefLibraryModule, "General", "Unit", GString("mm"));
  EXPECT_EQ(shared.GetValue("General", "Unit").ToUTF8(), "mm");
  EXPECT_EQ(GPrefRegistry::GetValue("General", "Unit").ToUTF8(), "mm");
  // FindValue() pays no heed to sharing and still finds the library's own value.
  EXPECT_EQ(GPrefRegistry::FindValue("General", "Unit").ToUTF8(), "in");
  EXPECT_FALSE(GPrefRegistry::IsSectionShared("PrefSharing"));
  GPrefRegistry::Stop();
}

// Fails on each save as a full disk would; loading does nothing.
struct BrokenModule final : GPrefModule {
  BrokenModule() : GPrefModule(nullptr) {}
  void Load() override {}
  void Save() override { throw GSimpleException(GErrorCode::kDiskFull); }
};

TEST(PrefRegistry, StopSavesTheOthersWhenOneFails) {
  GPrefMemoryModule last;
  last.SetValue("S", "k", GString("saved"));
  GPrefRegistry::Register(kPrefLibraryModule, std::make_unique<BrokenModule>());
  GPrefRegistry::RegisterBorrowed(kPrefSystemModule, last);
  // The error comes out only after the other modules are saved and the registry is emptied. The
  // borrowed module outlives Stop(), so its state can still be checked.
  EXPECT_THROW(GPrefRegistry::Stop(), GSimpleException);
  EXPECT_FALSE(last.IsChanged());
  EXPECT_EQ(GPrefRegistry::GetModule(kPrefSystemModule), nullptr);
}

}  // namespace
