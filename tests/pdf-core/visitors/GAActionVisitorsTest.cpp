/*
 * Checks the visitors that count actions, remove them and collect the destinations in use. PDF
 * syntax is parsed into a dictionary or a small document, GAVTraverseDeep walks it with a visitor,
 * and the test compares the visitor's counts and what is left of the objects. Removal changes the
 * objects, so tests that need the same input again open it anew.
 */
#include "pdf-core/visitors/GAActionVisitors.h"

#include "tests/pdf-core/filters/FilterTest.h"

namespace {

using ActionVisitors = FilterTest;

// Names are matched with their case, so "goto" gives 0 like the empty name.
TEST(GActionTypes, NamesAndNumbers) {
  for (std::int32_t type = 0; type < kGActionTypeCount; ++type) {
    EXPECT_EQ(GActionTypeFromName(GActionTypeName(type)), type);
  }
  const std::pair<const char*, int> cases[] = {{"GoTo", 1}, {"GoToR", 2},  {"JavaScript", 12}, {"Named", 13},
                                               {"NOP", 23}, {"GoToE", 24}, {"goto", 0},        {"", 0}};
  for (const auto& [name, type] : cases) EXPECT_EQ(GActionTypeFromName(GBuffer(name)), type) << name;
}

// The counter and the remover judge by different rules: /Type /Annot with /S /GoTo is not counted,
// yet the remover for type 1 takes it. The /N of a Named action can change its type, as /NextPage
// gives 14 and /Print stays 13, but a Launch action ignores it.
TEST_F(ActionVisitors, WhatCountsAsWhichAction) {
  constexpr int kNone = -1;
  const struct {
    const char* action;
    int counted, removed;
  } cases[] = {
      {"/S /GoTo", 1, 1},
      {"/Type /Action /S /URI", 5, 5},
      {"/Type (Annot) /S /GoTo", 1, 1},
      {"/Type /Annot /S /GoTo", kNone, 1},
      {"/S /Named /N /NextPage", 14, 14},
      {"/S /Named /N /Print", 13, 13},
      {"/S /Named", 13, 13},
      {"/S /Launch /N /NextPage", 3, 3},
      {"/Type /Action /S /GoToE", 24, 24},
      {"/Type /Action /S /Unheard", 0, 0},
      {"/S /Transparency", kNone, kNone},
      {"/S /Movie /P << >> /K [ ]", kNone, kNone},
      {"/Type /Action /S (GoTo)", kNone, kNone},
  };
  for (const auto& item : cases) {
    SCOPED_TRACE(item.action);
    const GADict holder = Parse(std::string("<< /A << ") + item.action + " >> >>");
    GAVCountActionsByType counter;
    GAVTraverseDeep(counter, holder);
    EXPECT_EQ(counter.GetTotal(), item.counted != kNone);
    // For kNone this asks for the count of type -1, which must be 0.
    EXPECT_EQ(counter.GetCount(item.counted), item.counted != kNone);
    int removed = kNone;
    // The removers share one holder. Once one has taken the action, later ones find nothing, so
    // the type recorded is that of the remover that matched.
    for (int type = 0; type < kGActionTypeCount; ++type) {
      GAVRemoveActions remover({type});
      GAVTraverseDeep(remover, holder);
      if (remover.GetCount() > 0) removed = type;
    }
    EXPECT_EQ(removed, item.removed);
    EXPECT_EQ(holder.Contains("A"_name), item.removed == kNone);
  }
}

// Object 5 is a JavaScript action and object 6 a dictionary holding it. The count is of places,
// not objects: 5 0 R under /A, /B and /C plus one URI action makes 4. A removed action's /Next
// moves up, so when the URI action goes, GoTo takes its place and gets /Next [Hide, Named]. In
// /Names the string before a removed value goes with it. An /AA emptied by removal disappears,
// while one that was empty from the start stays.
TEST_F(ActionVisitors, ActionsLeaveEveryPlaceThatHoldsThem) {
  const struct {
    const char *before, *after;
    int count;
  } cases[] = {
      {"<< /Next [ << /S /GoTo >> 5 0 R << /S /URI >> ] >>", "<</Next [<</S /GoTo>>]>>", 2},
      {"<< /A 5 0 R /B 5 0 R /C 5 0 R /D 1 /E << /S /URI >> >>", "<</D 1>>", 4},
      {"<< /A << /S /URI /Next 5 0 R >> >>", "<<>>", 2},
      {"<< /A << /S /URI /URI (a) /Next << /S /GoTo >> >> >>", "<</A <</S /GoTo>>>>", 1},
      {"<< /A << /S /URI /Next [ 5 0 R << /S /GoTo /Next << /S /Hide >> >> << /S /Named >> ] >> >>",
       "<</A <</Next [<</S /Hide>> <</S /Named>>] /S /GoTo>>>>", 2},
      // Strings show as null.
      {"<< /Names [ (a) 5 0 R (b) << /S /GoTo >> (c) << /S /URI >> (d) 5 0 R ] >>", "<</Names [null <</S /GoTo>>]>>",
       3},
      {"<< /Names [ 5 0 R [ (a) 5 0 R ] ] >>", "<</Names [[null]]>>", 2},
      {"<< /AA << /K 5 0 R /F << /S /URI >> >> >>", "<<>>", 2},
      {"<< /AA << /K 5 0 R /F << /S /GoTo >> >> /E << /AA << >> >> >>", "<</AA <</F <</S /GoTo>>>> /E <</AA <<>>>>>>",
       1},
      {"<< /E << /AA 6 0 R >> /F << /AA 6 0 R >> >>", "<</E <<>> /F <<>>>>", 1},
      {"<< /Other [ (a) 5 0 R ] >>", "<</Other [null]>>", 1},
  };
  for (const auto& item : cases) {
    OpenWith(std::string("5 0 obj << /S /JavaScript >> endobj 6 0 obj << /K 5 0 R >> endobj 9 0 obj ") + item.before +
             " endobj");
    GAVRemoveActions remover({kGActionJavaScript, kGActionURI});
    GAVTraverseDeep(remover, doc_.GetObject(9));
    EXPECT_EQ(ToText(doc_.GetObject(9)), std::string("{") + item.after + "}") << item.before;
    EXPECT_EQ(remover.GetCount(), item.count) << item.before;
  }
}

// The type set is empty, so only the place of an action decides. Both modes drop the /AA of the
// page and of the field, even the field's empty one, which makes 2. The second mode also drops the
// /A of F and G, which makes 4. The link, the plain dictionary with /AA and the S entry, which has
// /T but also /S /P, keep theirs.
TEST_F(ActionVisitors, WhatEventsAndFieldsStartCanGoWhateverItsType) {
  const std::string holders =
      "<< /P << /Type /Page /AA << /O 5 0 R >> >> /F << /FT /Tx /A 5 0 R /AA << >> >> /L << /Subtype /Link /A 5 0 R >>"
      " /R << /AA << /A 5 0 R >> >> /S << /S /P /T (a) /A 5 0 R >> /G << /T (a) /Kids [ ] /A 5 0 R >> >>";
  const std::pair<GAVRemoveActions::Others, const char*> cases[] = {
      {GAVRemoveActions::kStartedByEvents, "/A"}, {GAVRemoveActions::kStartedByEventsOrFields, nullptr}};
  for (const auto& [others, kept] : cases) {
    OpenWith("5 0 obj << /S /URI >> endobj 9 0 obj " + holders + " endobj");
    GAVRemoveActions remover({}, others);
    const GADict all = GADict::FromObject(doc_.GetObject(9));
    GAVTraverseDeep(remover, all);
    const auto holds = [&](const char* holder, const char* key) {
      return GADict::FromObject(all.Get(GInternedName(holder))).Contains(GInternedName(key));
    };
    EXPECT_FALSE(holds("P", "AA") || holds("F", "AA"));
    EXPECT_EQ(holds("F", "A"), kept != nullptr);
    EXPECT_EQ(holds("G", "A"), kept != nullptr);
    EXPECT_TRUE(holds("L", "A") && holds("R", "AA") && holds("S", "A"));
    EXPECT_EQ(remover.GetCount(), kept ? 2 : 4);
  }
}

TEST_F(ActionVisitors, UsedDestinationsAreNamesAndTexts) {
  GAVGetUsedDests used;
  // Names keep the raw bytes while texts are decoded, so (b) and <FEFF0062> are two names but one
  // text. That gives five names and four texts. The array destination, the Thread action and the
  // /D without /S add nothing.
  GAVTraverseDeep(used,
                  Parse("<< /K [ << /Dest /a >> << /Dest (b) >> << /Dest [ /c ] >> << /S /GoTo /D <FEFF0062> >>"
                        "<< /S /GoToR /D /d >> << /S /GoTo /D (\\351) >> << /S /Thread /D (e) >> << /D /f >> ] >>"));
  EXPECT_EQ(used.GetUsedNames(), (std::unordered_set{"a"_name, "b"_name, "\xFE\xFF\0b"_name, "d"_name, "\351"_name}));
  EXPECT_EQ(used.GetUsedStrings(),
            (std::unordered_set{GString("a"), GString("b"), GString("d"), GString::FromUTF8("é")}));
}

}  // namespace
