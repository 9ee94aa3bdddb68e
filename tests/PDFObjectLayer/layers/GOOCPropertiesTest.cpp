/*
 * Opens small documents from PDF text, reads their optional content through GOOCProperties and
 * compares layers, states, memberships and orders as short strings. The usual layers have
 * one-letter names, so "BC" tells which of them are meant. Tests that change the model often read
 * the dictionaries through a new object or save the document, to check what was really written.
 * Tables of cases pair malformed entries with the result that has to come out.
 */
#include "PDFObjectLayer/layers/GOOCProperties.h"

#include "PDFObjectLayer/core/GOException.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

class GOOCPropertiesTest : public ObjectModelTest {
 protected:
  // Objects 11 to 15 are layers named A to E, of which the list has the first four.
  std::unique_ptr<GODocument> OpenLayers(const std::string& properties, const std::string& objects = "") {
    // The null in the list must not count as a layer, and E is left out so that tests can refer to
    // a layer that the document does not list.
    std::string text =
        "1 0 obj << /Type /Catalog /Pages 2 0 R /OCProperties << /OCGs [11 0 R 12 0 R null 13 0 R 14 0 R] " +
        properties +
        " >> >> endobj 2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] >> endobj "
        "3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [0 0 9 9] >> endobj " +
        objects;
    for (int i = 0; i < 5; ++i) {
      text += std::to_string(11 + i) + " 0 obj << /Type /OCG /Name (" + static_cast<char>('A' + i) + ") >> endobj ";
    }
    return Open(text);
  }
  static std::string GetNames(const GTable<GOOCGroup*>& groups) {
    std::string names;
    for (const GOOCGroup* group : groups) names += group->GetName().ToUTF8();
    return names;
  }
  // "A(B C)": each entry with what is below it; headings in quotes.
  static std::string GetOrder(const GOOCOrderNode& node) {
    std::string text = node.label.IsEmpty() ? "" : "'" + node.label.ToUTF8() + "'";
    if (node.group) text += node.group->GetName().ToUTF8();
    // An entry with nothing below it gets no parentheses, so a root without entries gives an empty
    // text.
    if (node.children.empty()) return text;
    text += "(";
    for (const auto& child : node.children) {
      EXPECT_EQ(child->parent, &node);
      text += (child == node.children.front() ? "" : " ") + GetOrder(*child);
    }
    return text + ")";
  }
  // The letters before the slash come from the state map, those after it from asking the
  // configuration. They differ for the base state Unchanged, where an unlisted layer is visible
  // without being on.
  static std::string GetStates(GOOCProperties& properties, GOOCConfigDict& config) {
    GOOCGroupStateMap states;
    config.GetStates(states);
    std::string on;
    for (const GOOCGroup* group : properties.GetGroups()) {
      if (group->IsVisible(states)) on += group->GetName().ToUTF8();
    }
    on += '/';
    for (const GOOCGroup* group : properties.GetGroups()) {
      if (config.IsGroupOn(*group)) on += group->GetName().ToUTF8();
    }
    return on;
  }
  static GADict GetDict(GODocument& document, std::uint32_t number) {
    return GADict::FromObject(document.GetGADocRef().GetObject(number));
  }
};

// As after a save that writes equal arrays once.
TEST_F(GOOCPropertiesTest, ListsThatAreOneArrayChangeByThemselves) {
  const auto document =
      OpenLayers("/D << /BaseState /OFF /ON 20 0 R /Order 20 0 R >>", "20 0 obj [11 0 R 12 0 R] endobj ");
  GOOCProperties& properties = *document->GetOCProperties();
  GOOCConfigDict& config = properties.GetDefaultConfig();
  config.SetGroupState(*properties.FindGroupByName(GString("A"), false), false);
  config.SetGroupState(*properties.FindGroupByName(GString("C"), false), true);
  EXPECT_EQ(GetStates(properties, config), "BC/BC");
  // Builds the tree anew, so that a change in the shared array would show as a lost A or an added
  // C.
  config.RebuildOrderTree();
  EXPECT_EQ(GetOrder(config.GetOrder()), "(A B)");
}

TEST_F(GOOCPropertiesTest, OneObjectForEachDictionary) {
  const auto document = OpenLayers("/D << >>", "20 0 obj << /Type /OCMD /OCGs 15 0 R >> endobj 21 0 obj << >> endobj");
  GOOCProperties& properties = *document->GetOCProperties();
  EXPECT_EQ(document->GetOCProperties(), &properties);
  EXPECT_EQ(GetNames(properties.GetGroups()), "ABCD");
  const GADict e = GetDict(*document, 15), member = GetDict(*document, 20), plain = GetDict(*document, 21);
  GOOCGroupBase* found = properties.GetGroupBase(member);
  ASSERT_TRUE(found && found->IsMemberDict());
  EXPECT_EQ(found, &properties.GetMemberDict(member));
  EXPECT_EQ(properties.GetGroupBase(e), static_cast<GOOCGroupBase*>(properties.GetGroup(e)));
  EXPECT_TRUE(found->ContainsGroup(*properties.GetGroup(e)));
  // GetGroupBase finds nothing for a dictionary without a type, whereas GetGroup takes it as a
  // layer. Neither this nor the lookup of E adds to the document's list.
  EXPECT_EQ(properties.GetGroupBase(plain), nullptr);
  EXPECT_NE(properties.GetGroup(plain), nullptr);
  EXPECT_EQ(properties.GetGroup(GANull()), nullptr);
  EXPECT_EQ(GetNames(properties.GetGroups()), "ABCD");
}

TEST_F(GOOCPropertiesTest, FindsLayersByName) {
  GODocument document;
  EXPECT_EQ(document.GetOCProperties(), nullptr);
  GOOCProperties& properties = *document.GetOCPropertiesCreate(true);
  for (const char* name : {"Layer 1", "MyLAYER", "Other"}) properties.CreateGroup(GString(name), true);
  // The flags after the name are, in order: ignore case, match a part, regular expression, invert.
  // An expression has to match the whole name, so "Lay" finds none and "Lay.*" finds Layer 1, but
  // not when a part is asked for too. An invalid expression such as "(" finds nothing even when
  // inverted.
  const struct {
    GOOCProperties::NamePattern pattern;
    const char* names;
  } cases[] = {
      {{GString("Other")}, "Other"},
      {{GString("other")}, ""},
      {{GString("other"), true}, "Other"},
      {{GString("layer"), true, true}, "Layer 1MyLAYER"},
      {{GString("layer"), true, true, false, true}, "Other"},
      {{GString("Lay"), false, false, true}, ""},
      {{GString("Lay.*"), false, false, true}, "Layer 1"},
      {{GString("Lay.*"), false, true, true}, ""},
      {{GString("("), false, false, true, true}, ""},
      {{GString("*Lay*"), true, false, true, true}, ""},
  };
  for (const auto& [pattern, names] : cases) EXPECT_EQ(GetNames(properties.FindGroupsByName(pattern)), names);
  EXPECT_EQ(properties.FindGroupByName(GString("new"), false), nullptr);
  // With true a missing layer is created and put at the end of the order; the second call finds it
  // again.
  GOOCGroup* group = properties.FindGroupByName(GString("new"), true);
  EXPECT_EQ(properties.FindGroupByName(GString("new"), true), group);
  EXPECT_EQ(GetOrder(properties.GetDefaultConfig().GetOrder()), "(Layer 1 MyLAYER Other new)");
}

TEST_F(GOOCPropertiesTest, MembershipsTellWhenContentIsVisible) {
  // An expression in VE goes before OCGs, unless it is no array. Operands of another type or with
  // an unknown operator are dropped, and if nothing is left the content is visible. Not uses its
  // first operand alone. For example, AnyOff over A and B hides the content when both are on,
  // hence 1110.
  const struct {
    const char* dict;
    const char* description;
    const char* visible;  // with no layer on, A, B, both
  } cases[] = {
      {"", "", "1111"},
      {"/OCGs [11 0 R 12 0 R] /P /AllOn", "'A' AND 'B'", "0001"},
      {"/OCGs [11 0 R null 5 12 0 R]", "'A' OR 'B'", "0111"},
      {"/OCGs [11 0 R 12 0 R] /P /AnyOff", "NOT ( 'A' AND 'B' )", "1110"},
      {"/OCGs [11 0 R 12 0 R] /P /AllOff", "NOT ( 'A' OR 'B' )", "1000"},
      {"/OCGs 11 0 R /P /Odd", "'A'", "0101"},
      {"/OCGs [] /P /AllOn", "", "1111"},
      // Layers that are gone decide nothing.
      {"/OCGs []", "", "1111"},
      {"/OCGs [99 0 R] /P /AnyOff", "", "1111"},
      {"/OCGs 99 0 R /P /AllOff", "", "1111"},
      {"/VE [/Not [/Or 99 0 R]]", "", "1111"},
      {"/VE [/And 11 0 R [/Not 12 0 R]] /OCGs 13 0 R", "'A' AND ( NOT 'B' )", "0100"},
      {"/VE [/Not 11 0 R 12 0 R]", "NOT 'A'", "1010"},
      {"/VE [/And]", "", "1111"},
      {"/VE [/Or]", "", "1111"},
      {"/VE 5 /P 5 /OCGs 11 0 R", "'A'", "0101"},
      {"/VE []", "", "1111"},
      {"/VE [/Xor 11 0 R]", "", "1111"},
      {"/VE [/Or [/And 11 0 R 12 0 R] [/Xor 11 0 R] 5]", "'A' AND 'B'", "0001"},
      {"/VE 21 0 R", "'A'", "0101"},  // it contains itself
  };
  for (const auto& [dict, description, visible] : cases) {
    // Object 21 names itself twice; these operands are dropped and A is left.
    const auto document = OpenLayers(
        "", std::string("20 0 obj << /Type /OCMD ") + dict + " >> endobj 21 0 obj [/Or 11 0 R 21 0 R 21 0 R] endobj");
    GOOCProperties& properties = *document->GetOCProperties();
    const GOOCMemberDict& member = properties.GetMemberDict(GetDict(*document, 20));
    const GOOCGroup* a = properties.GetGroups()[0];
    const GOOCGroup* b = properties.GetGroups()[1];
    EXPECT_EQ(member.GetDescription().ToUTF8(), description) << dict;
    for (int i = 0; i < 4; ++i) {
      // Bit 0 of i turns A on and bit 1 turns B on. For i = 1 A alone is on, and "0100" calls for
      // visible content.
      EXPECT_EQ(member.IsVisible({{a, (i & 1) != 0}, {b, (i & 2) != 0}}), visible[i] == '1') << dict << i;
    }
  }
}

// Arrays that each name the next one twice.
TEST_F(GOOCPropertiesTest, ExpressionsAndOrdersEnd) {
  // Unfolded, 200 levels that double each time would give about 2^200 nodes, so reading must not
  // follow them all. Objects from 100 on form an expression, those from 500 on an order.
  std::string objects = "20 0 obj << /Type /OCMD /VE 100 0 R >> endobj ";
  for (int i = 0; i < 200; ++i) {
    const std::string next = std::to_string(101 + i) + " 0 R ";
    objects += std::to_string(100 + i) + " 0 obj [/And 11 0 R " + next + next + "] endobj ";
    objects += std::to_string(500 + i) + " 0 obj [11 0 R " + std::to_string(501 + i) + " 0 R 11 0 R " +
               std::to_string(501 + i) + " 0 R] endobj ";
  }
  const auto document = OpenLayers("/D << /Order 500 0 R >>", objects);
  GOOCProperties& properties = *document->GetOCProperties();
  const GOOCMemberDict& member = properties.GetMemberDict(GetDict(*document, 20));
  EXPECT_FALSE(member.IsVisible({{properties.GetGroups()[0], false}}));
  // A layer that the map does not contain does not hide anything.
  EXPECT_TRUE(member.IsVisible({}));
  properties.RemoveGroup(*properties.GetGroups()[0]);
  EXPECT_TRUE(properties.GetDefaultConfig().GetOrder().children.empty());
}

TEST_F(GOOCPropertiesTest, MembershipsAreRewritten) {
  const auto document = OpenLayers("", "20 0 obj << /Type /OCMD /OCGs [11 0 R 12 0 R] >> endobj");
  GOOCProperties& properties = *document->GetOCProperties();
  GOOCMemberDict& member = properties.GetMemberDict(GetDict(*document, 20));
  const GTable<GOOCGroup*> groups = properties.GetGroups();
  GOOCMemberDict& copy = member.Clone();
  EXPECT_NE(&copy, &member);
  EXPECT_EQ(copy.GetDescription().ToUTF8(), "'A' OR 'B'");
  EXPECT_TRUE(copy.ContainsGroup(*groups[0]));

  // A copy by value, drawn from OCGs and P as there is no VE. Edits to it reach the dictionary
  // through SetVisibilityExpression, which then takes out OCGs and P.
  GOOCExpressionNode expression = *copy.GetVisibilityExpression();
  EXPECT_FALSE(expression.RemoveGroup(*groups[3]));
  EXPECT_TRUE(expression.RemoveGroup(*groups[0]));
  expression.children.push_back({GOOCExpressionNode::kNot, nullptr, {{GOOCExpressionNode::kGroup, groups[2], {}}}});
  copy.SetVisibilityExpression(expression);
  EXPECT_EQ(copy.GetDescription().ToUTF8(), "'B' OR ( NOT 'C' )");
  EXPECT_FALSE(copy.GetDictionary().Contains("OCGs"_name) || copy.GetDictionary().Contains("P"_name));
  // Collecting twice into one table must not list a layer twice.
  EXPECT_EQ(GetNames([&] {
              GTable<GOOCGroup*> members;
              copy.CollectGroups(members);
              copy.CollectGroups(members);
              return members;
            }()),
            "BC");
  EXPECT_TRUE(expression.RemoveGroup(*groups[1]));
  // Without C the Not has no operand and goes too, which leaves the whole expression empty.
  EXPECT_TRUE(expression.RemoveGroup(*groups[2]));
  EXPECT_EQ(expression.kind, GOOCExpressionNode::kEmpty);

  copy.SetPolicy({groups[3]}, GOOCMemberDict::kAllOff);
  // A single layer stands in OCGs directly, without an array. The description shows that the
  // expression set before no longer decides.
  EXPECT_TRUE(copy.GetDictionary().Get("OCGs"_name) == groups[3]->GetDictionary());
  EXPECT_EQ(copy.GetDescription().ToUTF8(), "NOT 'D'");
  copy.SetPolicy({groups[3], groups[0]}, GOOCMemberDict::kAllOn);
  EXPECT_EQ(copy.GetDescription().ToUTF8(), "'D' AND 'A'");
  EXPECT_EQ(member.GetDescription().ToUTF8(), "'A' OR 'B'");
}

TEST_F(GOOCPropertiesTest, ACopiedMembershipNamesTheSameSingleLayer) {
  GODocument document;
  GOOCProperties& layers = *document.GetOCPropertiesCreate(true);
  const GOOCGroup& group = layers.CreateGroup(GString("only"), false);
  GOOCMemberDict& membership = layers.CreateMemberDict();
  membership.SetPolicy(layers.GetGroups(), GOOCMemberDict::kAllOff);
  // As the single layer stands in OCGs directly, a clone that also copied what its dictionary
  // names would end up with a second layer.
  EXPECT_TRUE(membership.Clone().ContainsGroup(group));
}

TEST_F(GOOCPropertiesTest, StatesOfConfigurations) {
  // ON and OFF list the exceptions to the base state; a list that is no array is passed over, and
  // an unknown base state works as ON. With Unchanged, C in ON and A in OFF, the layers B, C and D
  // are visible but C alone is on.
  const struct {
    const char* config;
    const char* states;   // which are visible, and which are on
    const char* afterOn;  // when B was turned on
    const char* afterOff;
  } cases[] = {
      {"", "ABCD/ABCD", "ABCD/ABCD", "ACD/ACD"},
      {"/OFF [12 0 R 13 0 R 15 0 R]", "AD/AD", "ABD/ABD", "AD/AD"},
      {"/BaseState /OFF /ON [13 0 R]", "C/C", "BC/BC", "C/C"},
      {"/BaseState /Unchanged /ON [13 0 R] /OFF [11 0 R]", "BCD/C", "BCD/BC", "CD/C"},
      {"/BaseState /Odd /OFF 12 0 R", "ABCD/ABCD", "ABCD/ABCD", "ACD/ACD"},
  };
  for (const auto& [config, states, afterOn, afterOff] : cases) {
    const auto document = OpenLayers(std::string("/D << ") + config + " >>");
    GOOCProperties& properties = *document->GetOCProperties();
    GOOCConfigDict& defaultConfig = properties.GetDefaultConfig();
    const GOOCGroup& b = *properties.GetGroups()[1];
    EXPECT_EQ(GetStates(properties, defaultConfig), states) << config;
    defaultConfig.SetGroupState(b, true);
    // Repeats the call, since setting a state that is already set must not upset the lists for the
    // later change.
    defaultConfig.SetGroupState(b, true);
    EXPECT_EQ(GetStates(properties, defaultConfig), afterOn) << config;
    defaultConfig.SetGroupState(b, false);
    EXPECT_EQ(GetStates(properties, defaultConfig), afterOff) << config;
  }
}

TEST_F(GOOCPropertiesTest, TheOrderIsReadAndWritten) {
  // An array after a layer holds what is below that layer, and a text at the start of an array is
  // its heading. Numbers, later texts and empty arrays are dropped. When A is removed, what was
  // below it moves up, so (D(A(B(C)))) becomes (D(B(C))). An order in which nothing is left loses
  // its entry in the dictionary.
  const struct {
    const char* order;
    const char* read;
    const char* withoutA;
  } cases[] = {
      {"[11 0 R [12 0 R 13 0 R]]", "(A(B C))", "(B C)"},
      {"[14 0 R [11 0 R [12 0 R [13 0 R]]]]", "(D(A(B(C))))", "(D(B(C)))"},
      {"[(Title) 11 0 R 12 0 R]", "'Title'(A B)", "'Title'(B)"},
      {"[[12 0 R 13 0 R] 14 0 R]", "((B C) D)", "((B C) D)"},
      {"[(Title) [11 0 R] [12 0 R]]", "'Title'((A B))", "'Title'((B))"},
      {"[[] [11 0 R]]", "((A))", ""},
      {"[13 0 R [(Sub) 11 0 R [12 0 R]] 5 (x) [] 14 0 R]", "(C 'Sub'(A(B)) D)", "(C 'Sub'(B) D)"},
  };
  for (const auto& [order, read, withoutA] : cases) {
    const auto document = OpenLayers(std::string("/D << /Order ") + order + " >>");
    GOOCProperties& properties = *document->GetOCProperties();
    EXPECT_EQ(GetOrder(properties.GetDefaultConfig().GetOrder()), read);
    properties.GetDefaultConfig().WriteOrder();
    // A new configuration object reads the dictionary afresh, so this checks what WriteOrder wrote
    // and not the tree in memory.
    EXPECT_EQ(GetOrder(GOOCConfigDict(properties, properties.GetDefaultConfig().GetDictionary()).GetOrder()), read);
    properties.RemoveGroup(*properties.GetGroups()[0]);
    GOOCConfigDict again(properties, properties.GetDefaultConfig().GetDictionary());
    EXPECT_EQ(GetOrder(again.GetOrder()), withoutA);
    EXPECT_EQ(again.GetDictionary().Contains("Order"_name), *withoutA != 0);
    std::string walked;
    for (GOOCOrderIterator node(again.GetOrder()); node.Next();) {
      if (node.Get().group) walked += node.Get().group->GetName().ToUTF8();
    }
    std::string expected = withoutA;
    // Drops headings, blanks and brackets: "(C 'Sub'(B) D)" leaves CBD. The iterator must meet
    // each of these layers once, in whatever sequence.
    std::erase_if(expected, [](char letter) { return letter < 'A' || letter > 'D'; });
    EXPECT_TRUE(std::ranges::is_permutation(walked, expected)) << order;
    // Removing A and B in one call must leave the same order as removing them one by one, each
    // time from a freshly opened document.
    const auto removeTwo = [&](bool atOnce) {
      const auto other = OpenLayers(std::string("/D << /Order ") + order + " >>");
      GOOCProperties& layers = *other->GetOCProperties();
      const GTable<GOOCGroup*> groups = layers.GetGroups();
      if (atOnce) layers.RemoveGroups({groups[0], groups[1]});
      for (int i = 0; i < 2 && !atOnce; ++i) layers.RemoveGroup(*groups[i]);
      return GetOrder(layers.GetDefaultConfig().GetOrder());
    };
    EXPECT_EQ(removeTwo(true), removeTwo(false)) << order;
  }
}

// By default A, C and D are on. A's usage turns it off for printing, B's turns it on, C's says nothing of use.
TEST_F(GOOCPropertiesTest, PrintingTurnsLayersOnAndOff) {
  // An entry of AS counts when its event is Print; its categories name the usages to ask, and
  // without any the print state is used. Off wins over on: in the fifth case Print turns A off and
  // B on, Export says the opposite, and both end up hidden.
  const std::pair<std::string, std::string> cases[] = {
      {"<< /Event /Print /Category [/Print] /OCGs 21 0 R >>", "BCD"},
      {"null << /Event /Print /OCGs [11 0 R null 12 0 R 15 0 R] >> 3", "BCD"},
      {"<< /Event /Print /Category [/Zoom /Print] /OCGs [11 0 R] >>", "CD"},
      {"<< /Event /Print /Category [/Print] /OCGs [11 0 R] >> << /Event /Print /Category [/Print] /OCGs [12 0 R] >>",
       "BCD"},
      {"<< /Event /Print /Category [/Print] /OCGs 21 0 R >> << /Event /Print /Category [/Export] /OCGs 21 0 R >>",
       "CD"},
      {"<< /Event /Print /Category [/View] /OCGs 21 0 R >>", "ACD"},
      {"<< /Event /View /Category [/Print] /OCGs 21 0 R >>", "ACD"},
      {"<< /Event /Print /Category [/Print] >>", "ACD"},
      {"", "ACD"}};
  for (const auto& [uses, printed] : cases) {
    const auto document = OpenLayers("/D << /OFF [12 0 R] /AS [" + uses + "] >>",
                                     "21 0 obj [11 0 R 12 0 R 13 0 R 14 0 R] endobj "
                                     "31 0 obj << /Print 34 0 R /Export << /ExportState /ON >> >> endobj "
                                     "32 0 obj << /Print << /PrintState /ON >> /Export << /ExportState /OFF >> >> "
                                     "endobj 33 0 obj << /Print << /PrintState null >> /View null >> endobj "
                                     "34 0 obj << /PrintState /OFF >> endobj ");
    // Gives A, B and C the usages 31, 32 and 33; D has none and keeps its default state.
    for (std::uint32_t i = 1; i <= 3; ++i) GetDict(*document, 10 + i).Put("Usage"_name, GetDict(*document, 30 + i));
    GOOCGroupStateMap states;
    document->GetOCProperties()->GetPrintedStates(states);
    std::string on;
    for (const GOOCGroup* group : document->GetOCProperties()->GetGroups()) {
      if (group->IsVisible(states)) on += group->GetName().ToUTF8();
    }
    EXPECT_EQ(on, printed) << uses;
  }
}

TEST_F(GOOCPropertiesTest, ARemovedLayerLeavesNoTrace) {
  // A stands in six entries of the default configuration and in OFF of another one. A reference
  // left in any of them could carry it into the saved file.
  const auto document = OpenLayers(
      "/D << /ON [11 0 R] /OFF [12 0 R 11 0 R] /Order [11 0 R 12 0 R] /AS [<< /OCGs [11 0 R] >> null] "
      "/Locked [11 0 R] /RBGroups [[11 0 R] [12 0 R 11 0 R]] >> "
      "/Configs [<< /Name (Print) /OFF [11 0 R] >> null << >>]");
  GOOCProperties& properties = *document->GetOCProperties();
  // The default configuration comes first and the null in Configs is passed over, so two
  // dictionaries make three.
  ASSERT_EQ(properties.GetConfigs().size(), 3u);
  EXPECT_EQ(properties.GetConfigs()[1]->GetName().ToUTF8(), "Print");
  GOOCGroup& a = *properties.GetGroups()[0];
  a.SetName(GString::FromUTF8("\xE2\x82\xAC"));
  properties.GetGroups()[1]->SetName(GString::FromUTF8("\xC3\xA4"));
  properties.RemoveGroup(a);
  EXPECT_FALSE(properties.GetConfigs()[1]->GetDictionary().Contains("OFF"_name));
  // The object of a removed layer can still be asked for its name.
  EXPECT_EQ(a.GetName().ToUTF8(), "\xE2\x82\xAC");
  const GPathName path = Save(*document);
  ExpectSound(path);
  // B, C and D are left. Nothing refers to E, so the save does not write it either.
  EXPECT_EQ(Run("qpdf --qdf --object-streams=disable " + path.GetNative() + " - | grep -ac 'Type /OCG'"), "3\n");
  // These are two literals because the hexadecimal escape would otherwise swallow the C and D that
  // follow.
  EXPECT_EQ(GetNames(document->GetOCProperties()->GetGroups()),
            "\xC3\xA4"
            "CD");
  EXPECT_TRUE(document->GetOCProperties()->RemoveAlternateConfigs());
  EXPECT_FALSE(document->GetOCProperties()->RemoveAlternateConfigs());
}

TEST_F(GOOCPropertiesTest, WhatIsMissingIsPutIn) {
  const auto document = OpenLayers("");
  const GADoc& doc = document->GetGADocRef();
  // The document has no /D, yet a default configuration is there to ask, and asking must not
  // modify the document.
  EXPECT_EQ(document->GetOCProperties()->GetDefaultConfig().GetName().ToUTF8(), "Default");
  EXPECT_FALSE(doc.IsModified());
  EXPECT_FALSE(document->GetOCProperties()->HasBecomeEmpty());
  // Without layers the entry goes with the next save, also while a run goes on, and comes back for a new one.
  document->BeginRun();
  GOOCProperties* properties = document->GetOCProperties();
  for (GOOCGroup* group : properties->GetGroups()) properties->RemoveGroup(*group);
  EXPECT_FALSE(properties->HasBecomeEmpty());  // a null is left
  properties->GetDictionary().GetArray("OCGs"_name).RemoveAll();
  EXPECT_TRUE(properties->HasBecomeEmpty());
  Save(*document);
  EXPECT_FALSE(doc.GetRoot().Contains("OCProperties"_name));
  // The saved document has no properties object any more, so the earlier pointer must not be used
  // from here on.
  EXPECT_EQ(document->GetOCProperties(), nullptr);
  document->GetOCPropertiesCreate(true)->CreateGroup(GString("new"), true);
  // After the reset the layer has to be found again through the document, which shows that it was
  // entered there.
  document->ResetCaches(true);
  EXPECT_EQ(GetNames(document->GetOCProperties()->GetGroups()), "new");
  document->EndRun();
}

}  // namespace
