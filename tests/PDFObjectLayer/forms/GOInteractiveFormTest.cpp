/*
 * Small forms written as PDF text are opened as documents, and what the form manager finds in them
 * is compared with what the text says. Object 1 is the catalog, so fields are numbered from 2 and
 * can be fetched again by the number they have in the text. The manager is asked for by document,
 * so lookups, removals and edits of the field list within a test act on the same form. After a
 * save the tests go on from fields they already hold instead of numbers.
 */
#include "PDFObjectLayer/annotations/GOAnnotWidget.h"
#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

class GOInteractiveFormTest : public ObjectModelTest {
 protected:
  std::unique_ptr<GODocument> OpenForm(const std::string& fields, const std::string& objects) {
    return Open("1 0 obj << /Type /Catalog /AcroForm << /Fields [" + fields + "] >> >> endobj " + objects);
  }
  static GOInteractiveFormManager& Forms(GODocument& document) {
    return *GOObjectFactory::GetInstance()->GetInteractiveFormManager(document.GetGADocRef());
  }
  static GADict Dict(GODocument& document, std::uint32_t number) {
    return GADict::FromObject(document.GetGADocRef().GetObject(number));
  }
};

TEST_F(GOInteractiveFormTest, FieldsAreWhatTheFormLists) {
  // Objects 2, 3 and 4 are a chain of parents whose partial names join to a.b.c. The null at the
  // head of the list must be passed over without ending the search.
  const auto document = OpenForm("null 4 0 R 2 0 R 3 0 R 5 0 R 7 0 R",
                                 "2 0 obj << /FT /Tx /T (a) /Kids [3 0 R] >> endobj "
                                 "3 0 obj << /FT /Tx /T (b) /Parent 2 0 R /Kids [4 0 R] >> endobj "
                                 "4 0 obj << /FT /Tx /T (c) /Parent 3 0 R /Subtype /Widget >> endobj "
                                 "5 0 obj << /FT /Btn /T (d) /Kids [6 0 R] >> endobj "
                                 "6 0 obj << /Parent 5 0 R /Subtype /Widget >> endobj "
                                 "7 0 obj << /T (untyped) >> endobj");
  GOInteractiveFormManager& forms = Forms(*document);
  const auto field = forms.GetField(Dict(*document, 4));
  ASSERT_TRUE(field);
  EXPECT_TRUE(field->IsKind(GOObjectKind::kTextField));
  EXPECT_EQ(field->GetQualifiedName(), GString("a.b.c"));
  EXPECT_EQ(forms.GetField(Dict(*document, 4)), field);
  // Object 6 is a widget below a listed field but is not listed itself, and 7 is listed but has no
  // field type, so neither counts.
  EXPECT_FALSE(forms.GetField(Dict(*document, 6)));
  EXPECT_FALSE(forms.GetField(Dict(*document, 7)));
  EXPECT_EQ(forms.GetFields("Tx"_name, GOInteractiveFormManager::kAll).size(), 3u);
  // 2 and 3 have fields as kids, while 4 is its own widget and ends the chain.
  EXPECT_EQ(forms.GetFields("Tx"_name, GOInteractiveFormManager::kNotTerminal).size(), 2u);
  const auto terminal = forms.GetFields("Tx"_name, GOInteractiveFormManager::kTerminal);
  ASSERT_EQ(terminal.size(), 1u);
  EXPECT_EQ(terminal[0], field);

  // All objects are others then.
  Save(*document);
  EXPECT_EQ(field->GetDict().GetString("T"_name).GetText(), GString("c"));
  EXPECT_EQ(forms.GetField(field->GetDict()), field);

  // The parent is fetched while the field is still in the form. Once its only kid is gone, the
  // Kids entry goes too instead of staying as an empty array.
  const GADict above = field->GetDict().GetDict("Parent"_name);
  forms.RemoveFields({field->GetDict()});
  EXPECT_FALSE(above.Contains("Kids"_name));
  EXPECT_EQ(forms.GetFields("Tx"_name, GOInteractiveFormManager::kAll).size(), 2u);
}

TEST_F(GOInteractiveFormTest, SignaturesAreFoundBelowOtherFields) {
  // Just the roots are listed, so 3 and 5 must be reached through Kids. Object 5 takes its type
  // from 4, which has no value of its own and names itself as a kid, so the descent must also stop
  // at what it has seen.
  const auto document = OpenForm("2 0 R 4 0 R 6 0 R",
                                 "2 0 obj << /T (form1) /Kids [3 0 R] >> endobj "
                                 "3 0 obj << /FT /Sig /T (Sig1) /Parent 2 0 R /V << >> >> endobj "
                                 "4 0 obj << /FT /Sig /T (a) /Kids [5 0 R 4 0 R] >> endobj "
                                 "5 0 obj << /T (b) /Parent 4 0 R /V << >> >> endobj "
                                 "6 0 obj << /FT /Sig /T (unsigned) >> endobj");
  std::string names;
  for (const auto& field : GODigitalSignatureSupport::GetSignedFields(document->GetGADocRef())) {
    names += field->GetQualifiedName().ToUTF8() + " ";
  }
  EXPECT_EQ(names, "form1.Sig1 a.b ");
}

TEST_F(GOInteractiveFormTest, RingsOfParentsAndKidsEnd) {
  const auto document = OpenForm("2 0 R 3 0 R",
                                 "2 0 obj << /FT /Tx /T (a) /Parent 3 0 R /Kids [3 0 R] >> endobj "
                                 "3 0 obj << /FT /Tx /T (b) /Parent 2 0 R /Kids [2 0 R] >> endobj");
  // The walk up from 2 takes a, then b, and stops on coming back to 2.
  EXPECT_EQ(Forms(*document).GetField(Dict(*document, 2))->GetQualifiedName(), GString("b.a"));
  // Removing 2 takes its kid 3 along, which leaves no text field.
  Forms(*document).RemoveFields({Dict(*document, 2)});
  EXPECT_TRUE(Forms(*document).GetFields("Tx"_name, GOInteractiveFormManager::kAll).empty());
}

TEST_F(GOInteractiveFormTest, ManyLevelsOfFieldsNeedNoStack) {
  constexpr int kLast = 20000;
  std::string fields, objects;
  // The first field names the catalog as its parent, which has no T and adds nothing to the names.
  for (int i = 2; i <= kLast; ++i) {
    fields += std::to_string(i) + " 0 R ";
    objects += std::to_string(i) + " 0 obj << /FT /Tx /T (a) /Parent " + std::to_string(i - 1) + " 0 R >> endobj\n";
  }
  const auto document = OpenForm(fields, objects);
  const auto all = Forms(*document).GetFields("Tx"_name, GOInteractiveFormManager::kAll);
  ASSERT_EQ(all.size(), kLast - 1u);
  // The last of n fields has n letters and n - 1 dots in its name: 19999 + 19998 = 39997.
  EXPECT_EQ(all.back()->GetQualifiedName().ToUTF8().size(), 2 * all.size() - 1);
  Save(*document);
  EXPECT_EQ(all.back()->GetDict().GetDict("Parent"_name), all[all.size() - 2]->GetDict());
}

// Searching the list for each would take minutes.
TEST_F(GOInteractiveFormTest, FieldsOfALargeFormAreFoundOneByOneWhileTheListChanges) {
  constexpr std::uint32_t kLast = 30000;
  std::string fields, objects;
  for (std::uint32_t i = 2; i <= kLast; ++i) {
    if (i % 2 == 0) fields += std::to_string(i) + " 0 R ";
    objects += std::to_string(i) + " 0 obj << /FT /Tx /T (a) >> endobj\n";
  }
  const auto document = OpenForm(fields, objects);
  GOInteractiveFormManager& forms = Forms(*document);
  // Even numbers are listed and odd ones are not, so hits and misses alternate.
  for (std::uint32_t i = 2; i <= kLast; ++i)
    ASSERT_EQ(static_cast<bool>(forms.GetField(Dict(*document, i))), i % 2 == 0);

  const auto field = forms.GetField(Dict(*document, 6));
  // The array is edited directly, not through the manager, whose next lookups must still see that
  // 3 came and 2 went.
  const GAArray list = GOCachedFieldDict::GetFieldsArray(document->GetGADocRef());
  list.Remove(Dict(*document, 2));
  list.Append(Dict(*document, 3));
  EXPECT_TRUE(forms.GetField(Dict(*document, 3)));
  EXPECT_FALSE(forms.GetField(Dict(*document, 2)));
  forms.RemoveFields({Dict(*document, 4)});
  // The field taken before all the changes must still be the very same object, not a new one for
  // the same dictionary.
  EXPECT_EQ(forms.GetField(Dict(*document, 6)), field);
}

TEST_F(GOInteractiveFormTest, WidgetsBecomeKidsOrPartOfTheirField) {
  const auto document = Open("1 0 obj << /Type /Catalog >> endobj");
  const GADoc& doc = document->GetGADocRef();
  EXPECT_EQ(GOInteractiveFormManager::GetSigFlags(doc), 0);
  const auto field = GMakeShared<GOSignatureField>(doc, GSharedObject<GOInteractiveFormField>(), GString("x"));
  // The document had no form at all; creating the signature field is enough to set the flag.
  EXPECT_EQ(GOInteractiveFormManager::GetSigFlags(doc), 1);
  const auto kid = GMakeShared<GOAnnotWidget>(doc, GRect{0, 0, 100, 20});
  EXPECT_FALSE(kid->GetField());
  // With false the widget keeps its own dictionary and is linked with the field through Parent and
  // Kids.
  kid->SetField(field, false);
  EXPECT_EQ(kid->GetField(), field);
  EXPECT_EQ(GAObject(kid->GetDictionary().GetDict("Parent"_name)), field->GetDict());
  EXPECT_EQ(field->GetDict().GetArray("Kids"_name).GetAt(0), kid->GetDictionary());
  const auto merged = GMakeShared<GOAnnotWidget>(doc, GRect{0, 0, 100, 20});
  // With true the widget gives up its own dictionary for that of the field, which receives its
  // entries: the right edge of Rect, 100, is then read from the field.
  merged->SetField(field, true);
  EXPECT_EQ(merged->GetDictionary(), field->GetDict());
  EXPECT_EQ(field->GetDict().GetArray("Rect"_name).GetNumberAt(2).GetDouble(), 100);
}

}  // namespace
