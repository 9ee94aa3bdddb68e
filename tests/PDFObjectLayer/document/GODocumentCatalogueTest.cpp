/*
 * Exercises what hangs from a PDF catalogue: output intents, the outline root, the document part
 * tree, and property lists with their copies in another document. The tests open a small one-page
 * document from text, change it through the object model and check the objects directly or save
 * the file and let mutool read it. A listener counts the messages that changes of output intents
 * send out. Several tests also feed in entries of the wrong type, repeated nodes and circles,
 * which have to be passed over without losing their neighbours.
 */
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/annotations/GOBookmark.h"
#include "PDFObjectLayer/document/GODPartTree.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/resources/GOPropertiesResource.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"
#include "tests/PDFObjectLayer/TestCloneStrategy.h"

namespace {

class GODocumentCatalogueTest : public ObjectModelTest {
 protected:
  // Objects 1 to 3 are the catalogue, the page tree and its only page, so the objects passed in
  // have to be numbered from 4.
  std::unique_ptr<GODocument> OpenCatalog(const std::string& entries, const std::string& objects = "") {
    return Open("1 0 obj << /Type /Catalog /Pages 2 0 R " + entries +
                " >> endobj 2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] >> endobj "
                "3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [0 0 9 9] >> endobj " +
                objects);
  }
};

// The two messages carry different types, a changed intent and the document that lost one, so each
// needs its own receiver base. Both bases have a Subscribe, and a call without the base's name
// would be ambiguous.
struct Listener : GReceiver<GOOutputIntent*>, GReceiver<GODocument*> {
  Listener() {
    GReceiver<GOOutputIntent*>::Subscribe(kGODidChangeOutputIntent);
    GReceiver<GODocument*>::Subscribe(kGODidRemoveOutputIntent);
  }
  void Receive(std::intptr_t, GOOutputIntent* const&) override { ++changes; }
  void Receive(std::intptr_t, GODocument* const&) override { ++removals; }
  int changes = 0, removals = 0;
};

TEST_F(GODocumentCatalogueTest, OutputIntentsAreReadAndWritten) {
  const auto document =
      OpenCatalog("/OutputIntents [<< /S /GTS_PDFX /OutputCondition /Offset /Info /no /RegistryName <FEFF20AC> >> 5]");
  GTable<GOOutputIntent*> intents;
  document->GetOutputIntents(intents);
  // The stray 5 still counts and gives a null entry, so positions in the table match those in the
  // PDF array.
  ASSERT_EQ(intents.GetCount(), 2);
  EXPECT_EQ(intents[1], nullptr);
  GOOutputIntent& intent = *intents[0];
  GString text;
  EXPECT_TRUE(intent.GetSubtype(text));
  EXPECT_EQ(text.ToUTF8(), "GTS_PDFX");
  EXPECT_TRUE(intent.GetOutputCondition(text));
  EXPECT_EQ(text.ToUTF8(), "Offset");
  // FEFF marks the string as UTF-16, and 20AC is the euro sign, whose UTF-8 form is E2 82 AC.
  EXPECT_TRUE(intent.GetRegistryName(text));
  EXPECT_EQ(text.ToUTF8(), "\xE2\x82\xAC");
  // /Info holds a name instead of a string. The getter reports failure and also empties the text,
  // which still held the registry name.
  EXPECT_FALSE(intent.GetInfo(text));
  EXPECT_TRUE(text.IsEmpty());
  EXPECT_FALSE(intent.HasDestOutputProfile());

  Listener listener;
  intent.SetSubtype(GString("GTS_PDFA1"));
  EXPECT_EQ(listener.changes, 0);
  // Setting the same text again and removing an entry that is already gone are announced as well:
  // two for the info, two for the registry name and one for the profile reference make 5. The
  // subtype set before was not announced.
  intent.SetInfo(GString::FromUTF8("\xC3\xA4"));
  intent.SetInfo(GString::FromUTF8("\xC3\xA4"));
  intent.RemoveRegistryName();
  intent.RemoveRegistryName();
  intent.SetDestOutputProfileRef(GADict(document->GetGADocRef()));
  EXPECT_EQ(listener.changes, 5);
  EXPECT_TRUE(intent.HasDestOutputProfileRef());
  EXPECT_TRUE(intent.GetInfo(text));
  EXPECT_EQ(text.ToUTF8(), "\xC3\xA4");

  GOOutputIntent* added = document->AddOutputIntent();
  document->RemoveOutputIntent(7);
  EXPECT_EQ(listener.removals, 0);
  document->RemoveOutputIntent(0);
  EXPECT_EQ(listener.removals, 1);
  // Two at the start, the 5 included, one added and one removed. The added intent has moved down a
  // place, yet its dictionary still leads to the same object.
  EXPECT_EQ(document->GetOutputIntentCount(), 2);
  EXPECT_EQ(document->GetOutputIntentFor(added->GetDict()), added);
  // Removing them all sends one message however many there were, here two, and a call that finds
  // none returns false and sends nothing.
  EXPECT_TRUE(document->RemoveAllOutputIntents());
  EXPECT_FALSE(document->RemoveAllOutputIntents());
  EXPECT_EQ(listener.removals, 2);
  EXPECT_EQ(document->GetOutputIntentCount(), 0);
  document->AddOutputIntent();
  EXPECT_EQ(document->GetOutputIntentCount(), 1);
}

TEST_F(GODocumentCatalogueTest, ADirectOutlineBecomesOneThatItemsCanName) {
  const auto document = OpenCatalog("/Outlines << /Type /Outlines /First 4 0 R /Last 4 0 R /Count 1 >>",
                                    "4 0 obj << /Title (old) >> endobj");
  // Asking without creation leaves the direct dictionary as it is. With true it becomes an
  // indirect object, which the items need because their /Parent is a reference to it.
  EXPECT_FALSE(document->GetOutlines(false)->GetDictionary().IsIndirect());
  const auto root = document->GetOutlines(true);
  EXPECT_EQ(document->GetOutlines(true), root);
  root->PrependChild(*GOObjectFactory::GetInstance()->CreateBookmark(document->GetGADocRef(), GString("new")));
  // The old item was written without a /Parent, so it has to get one when the new item goes in
  // before it.
  EXPECT_EQ(root->GetLast()->GetParent(), root);
  const GPathName path = Save(*document);
  ExpectSound(path);
  EXPECT_EQ(Run("mutool show " + path.GetNative() + " outline 2>/dev/null | grep -o '\"[a-z]*\"' | tr '\\n' ' '"),
            "\"new\" \"old\" ");
}

TEST_F(GODocumentCatalogueTest, ManagedMetadataOfPartsBecomeSuspect) {
  const auto document = OpenCatalog(
      "/DPartRoot 4 0 R",
      "4 0 obj << /DPartRootNode 5 0 R /NodeNameList [/root /section /record] >> endobj "
      "5 0 obj << /Parent 4 0 R /DParts [[6 0 R 7 0 R] null [8 0 R 5 0 R 6 0 R]] /DPM << /Title (x) >> >> endobj "
      "6 0 obj << /Parent 5 0 R /DParts [[9 0 R]] >> endobj "
      "7 0 obj << /Parent 5 0 R /DPM << /GTS_Managed << /A 1 /B << /X 2 >> >> /GTS_Suspect << /A 0 /C 3 >> >> >> "
      "endobj "
      "8 0 obj << /Parent 5 0 R /DPM 5 >> endobj "
      "9 0 obj << /Parent 6 0 R /DPM << /GTS_Managed << /A [1] >> >> >> endobj");
  const GODPartTree& tree = *document->GetDocumentPartTree();
  using Iterator = GODPartNodeIterator<GODPartNode>;
  const auto walk = [](Iterator at, bool forward = true) {
    std::string text;
    // Stepping past either end gives the default iterator, so one condition ends the walk in both
    // directions.
    for (; at != Iterator(); forward ? ++at : --at) {
      text += std::to_string((*at)->GetDictionary().GetObjectNumber()) + (*at)->GetLevelName().ToUTF8() + " ";
    }
    return text;
  };
  GODPartNode* root = tree.GetRootNode();
  // Nodes come parent first, each with the level name for its depth. The null is skipped, and so
  // are the second mention of 6 and the one of 5, which would lead round in a circle.
  EXPECT_EQ(walk(Iterator(root)), "5root 6section 9record 7section 8section ");
  EXPECT_EQ(walk(Iterator(root, GString("section"))), "6section 7section 8section ");
  EXPECT_EQ(walk(Iterator(root, GString("other"))), "");
  // A walk that begins at 6 stays below it and does not go on to its sibling 7.
  EXPECT_EQ(walk(Iterator(root->GetChildren().front())), "6section 9record ");
  // Three steps from 5 pass 6 and 9 and reach 7, from where the walk goes back to the root.
  EXPECT_EQ(walk(++ ++ ++Iterator(root), false), "7section 9record 6section 5root ");
  // Managed entries move into the suspect dictionary and replace those of the same key. Node 7 has
  // managed A 1 and B, and suspect A 0 and C 3, so A 1, B and C 3 remain.
  document->UpdateDocumentParts();
  const GPathName path = Save(*document);
  ExpectSound(path);
  const auto show = [&](const std::string& part) {
    return Run("mutool show -g " + path.GetNative() + " trailer/Root/DPartRoot/DPartRootNode/" + part);
  };
  // Array positions in the mutool path count from 1, so DParts/1/2 is node 7 and DParts/1/1 is
  // node 6. The root had no managed entries and must not gain a GTS dictionary.
  EXPECT_EQ(show("DPM").find("GTS"), std::string::npos);
  EXPECT_EQ(show("DParts/1/2/DPM/GTS_Managed"), "null\n");
  EXPECT_EQ(show("DParts/1/2/DPM/GTS_Suspect/A"), "1\n");
  EXPECT_EQ(show("DParts/1/2/DPM/GTS_Suspect/B/X"), "2\n");
  EXPECT_EQ(show("DParts/1/2/DPM/GTS_Suspect/C"), "3\n");
  EXPECT_EQ(show("DParts/1/1/DParts/1/1/DPM/GTS_Suspect"), "<</A[1]>>\n");
  EXPECT_EQ(OpenCatalog("")->GetDocumentPartTree(), nullptr);
}

TEST_F(GODocumentCatalogueTest, PropertyListsAreSharedAndCopied) {
  const auto document = OpenCatalog("", "4 0 obj << /MCID 3 /Next << /X 4 >> >> endobj"), other = OpenCatalog("");
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  const GADict dict = GADict::FromObject(document->GetGADocRef().GetObject(4));
  const GSharedObject<GOPropertiesResource> properties = factory.GetPropertiesResource(dict);
  EXPECT_EQ(factory.GetPropertiesResource(dict), properties);
  EXPECT_EQ(factory.GetResource(dict), properties);
  EXPECT_TRUE(properties->IsKind(GOObjectKind::kPropertiesResource) && properties->IsKind(GOObjectKind::kResource));
  properties->SetFlags(4);
  TestCloneStrategy strategy(other->GetGADocRef());
  const GSharedObject<GOResource> copy = strategy.CloneResource(properties);
  const GADict copied = GADict::FromObject(copy->GetObject());
  EXPECT_TRUE(copied.GetDoc() == other->GetGADocRef());
  EXPECT_EQ(copied.GetDict("Next"_name).GetNumber("X"_name).GetInteger(), 4);
  // The copy is known to the factory under its new dictionary, so asking for it again does not
  // build a second object.
  EXPECT_EQ(factory.GetPropertiesResource(copied).Get(), copy.Get());
  EXPECT_EQ(copy->GetFlags(), 4u);

  // A copy stays a property list, whatever it looks like.
  dict.Put("Subtype"_name, GAName(document->GetGADocRef(), "Header"_name));
  // This second reference makes the resource shared, so a change has to go to an object of its
  // own.
  const auto somebody = properties;
  GAShallowCloneStrategy shallow;
  const GSharedObject<GOResource> own = properties->CopyForChange(shallow);
  EXPECT_TRUE(own.Get() != properties.Get() && own->IsKind(GOObjectKind::kPropertiesResource));
  EXPECT_THROW(factory.CreateColorSpace(dict), GAExWrongObjectType);
  EXPECT_THROW(properties->SetObject(GANull()), GAExWrongObjectType);
}

}  // namespace
