/*
 * Checks how the resource manager of a page reads and changes resource dictionaries that other
 * pages, parents or holders also refer to. The fixture puts a stub in place of the factory's
 * creator of colour spaces, so that plain names can serve as spaces and the dictionaries can be
 * compared as text. The first tests change the default spaces of pages in a document; the later
 * ones use managers without a page, the links between parents and children, and the copying of a
 * resource that has more than one holder.
 */
#include "PDFObjectLayer/resources/GOResourceManager.h"

#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/graph/GAClone.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"
#include "tests/pdf-core/filters/FilterTest.h"

namespace {

// Accepts whatever object it is given, so that names like /Any pass for colour spaces. It has no
// components and hands out null colour values, so a test must not ask it for colours.
class TestSpace final : public GOColorSpaceResource {
 public:
  explicit TestSpace(const GAObject& object) : GOColorSpaceResource(object) {}
  ColorSpaceType GetFamily() const override { return kNoFamily; }
  std::int32_t GetComponentCount() const override { return 0; }
  std::unique_ptr<GOColorValue> AdoptValue(std::unique_ptr<GOColorValue>) const override { return nullptr; }
  std::unique_ptr<GOColorValue> CreateDefaultValue() const override { return nullptr; }
};

class GOResourceManagerTest : public ObjectModelTest {
 protected:
  // The table of creators outlives the fixture, so the old entry is saved in the initializer,
  // before the body overwrites it.
  GOResourceManagerTest() : creator_(GOObjectFactory::GetCreators().colorSpace) {
    GOObjectFactory::GetCreators().colorSpace = [](const GAObject& object) -> GSharedObject<GOResource> {
      return GMakeShared<TestSpace>(object);
    };
  }
  // Without this, tests that run later in the same process would still get the stub.
  ~GOResourceManagerTest() override { GOObjectFactory::GetCreators().colorSpace = creator_; }

  // Makes a space from an indirect name. ToText puts indirect objects in braces, so the space
  // shows up as {/CalGray} in the expected texts.
  static GSharedObject<GOColorSpaceResource> MakeSpace(GODocument& document, const char* name) {
    return GOObjectFactory::GetInstance()->CreateColorSpace(
        GAName(document.GetGADocRef(), GInternedName(name), kGAIndirect));
  }

 private:
  GOObjectCreators::Resource creator_;
};

// Two pages that share their resources, and their colour spaces besides.
constexpr char kSharing[] =
    "1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj "
    "2 0 obj << /Type /Pages /Count 3 /Kids [3 0 R 4 0 R 5 0 R] /MediaBox [0 0 9 9] /Resources << /Font << /F 7 0 R >> "
    ">> >> endobj 3 0 obj << /Type /Page /Parent 2 0 R /Resources 6 0 R >> endobj "
    "4 0 obj << /Type /Page /Parent 2 0 R /Resources 6 0 R >> endobj 5 0 obj << /Type /Page /Parent 2 0 R >> endobj "
    "6 0 obj << /ColorSpace 8 0 R /ProcSet [/PDF] >> endobj 7 0 obj << /Type /Font >> endobj "
    "8 0 obj << /DefaultRGB [/CalRGB << >>] /CS0 /DeviceGray >> endobj";

TEST_F(GOResourceManagerTest, ChangesOfOnePageLeaveTheOthersAlone) {
  const auto document = Open(kSharing);
  const auto first = document->GetPage(0), second = document->GetPage(1);
  // Taken before the first change, for the comparison with the second page at the end.
  const std::string shared = ToText(second->GetGAObject().Get("Resources"_name));
  GOResourceManager& resources = *first->GetResourceManager();
  const auto rgb = resources.GetDefaultRGB();
  ASSERT_TRUE(rgb);
  EXPECT_EQ(resources.GetDefaultRGB(), rgb);
  EXPECT_FALSE(resources.GetDefaultCMYK());
  // Looking up defaults, found or not, must not count as a change.
  EXPECT_FALSE(document->GetGADocRef().IsModified());

  // An empty reference removes the entry. The page gets its own resource dictionary and its own
  // /ColorSpace, both direct, as the missing braces show, and the entries that were not touched
  // come along.
  resources.SetDefaultRGB({});
  EXPECT_EQ(ToText(first->GetGAObject().Get("Resources"_name)), "<</ColorSpace <</CS0 /DeviceGray>> /ProcSet [/PDF]>>");
  resources.SetDefaultGray(MakeSpace(*document, "CalGray"));
  EXPECT_EQ(ToText(first->GetGAObject().Get("Resources"_name)),
            "<</ColorSpace <</CS0 /DeviceGray /DefaultGray {/CalGray}>> /ProcSet [/PDF]>>");
  EXPECT_EQ(ToText(second->GetGAObject().Get("Resources"_name)), shared);
  // The second page still reads object 6 and so finds the very resource that the first page found
  // before its change.
  EXPECT_EQ(second->GetResourceManager()->GetDefaultRGB(), rgb);
  // The changes already stand in the page's dictionary, so none is left to report.
  EXPECT_FALSE(resources.IsDictChanged());
}

TEST_F(GOResourceManagerTest, WhoInheritsResourcesGetsHisOwnWhenTheyChange) {
  const auto document = Open(kSharing);
  // The third page has no /Resources of its own; it inherits those of the page tree node, which
  // hold just the font /F.
  const auto page = document->GetPage(2);
  GOResourceManager& resources = *page->GetResourceManager();
  EXPECT_FALSE(resources.HasResourceDict());
  ASSERT_TRUE(resources.GetParent());
  resources.SetDefaultCMYK({});  // nothing to remove
  EXPECT_FALSE(page->GetGAObject().Contains("Resources"_name));
  // Now there is something to store. The page gets its own dictionary, which must take over the
  // inherited /Font too, since an entry in the page hides the whole inherited dictionary.
  resources.SetDefaultCMYK(MakeSpace(*document, "Any"));
  EXPECT_EQ(ToText(page->GetGAObject().Get("Resources"_name)),
            "<</ColorSpace <</DefaultCMYK {/Any}>> /Font <</F {<</Type /Font>>}>>>>");
  EXPECT_FALSE(resources.GetParent()->GetDefaultCMYK());
}

TEST_F(GOResourceManagerTest, OwnDictionariesNameTheSameResources) {
  const auto document = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj 2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /Resources 4 0 R >> endobj 4 0 obj << /Font 5 0 R /XObject 5 0 R >> endobj "
      "5 0 obj << /A 6 0 R >> endobj 6 0 obj << /Type /Font >> endobj");
  const GADoc& doc = document->GetGADocRef();
  const auto page = document->GetPage(0);
  GOResourceManager& resources = *page->GetResourceManager();
  // Both categories refer to object 5. Asking for the fonts in order to change them must still
  // lead to font object 6 itself, not to a duplicate, and must leave /XObject with object 5.
  EXPECT_EQ(resources.GetCategoryForChange(GOResourceManager::kFont).Get("A"_name), doc.GetObject(6));
  EXPECT_EQ(resources.GetResourceDict().Get("XObject"_name), doc.GetObject(5));
}

TEST_F(GOResourceManagerTest, SharedDeviceSpacesStayOutOfDocuments) {
  // This space belongs to the factory and serves many documents, so its object is noted here and
  // must be the same after use in one of them.
  const auto gray = GOObjectFactory::GetInstance()->GetDeviceGraySpace<GOColorSpaceResource>();
  const GAObject name = gray->GetObject();
  const auto document = OpenPage("");
  const auto page = document->GetPage(0);
  page->GetResourceManager()->SetDefaultGray(gray);
  // The document receives the plain name, without braces, and not an object of the factory's.
  EXPECT_EQ(ToText(page->GetGAObject().Get("Resources"_name)), "<</ColorSpace <</DefaultGray /DeviceGray>>>>");
  EXPECT_EQ(page->GetResourceManager()->GetDefaultGray(), gray);
  EXPECT_EQ(gray->GetObject(), name);
}

TEST_F(GOResourceManagerTest, DictionariesWithoutAContainer) {
  const auto document = Open(kSharing);
  const GADoc& doc = document->GetGADocRef();
  const GADict shared = GADict::FromObject(doc.GetObject(6));
  const auto manager = GOResourceManager::GOResourceManagerFromDict(shared);
  // With this set, the start of content generation leaves the given dictionary in place; without
  // it, as below, an own copy takes its place.
  manager->SetKeepResources(true);
  manager->BeginContentGeneration();
  EXPECT_EQ(manager->GetResourceDict(), shared);
  manager->SetKeepResources(false);
  manager->BeginContentGeneration();
  // There is no page to store the copy in, so the flag is how a caller learns that the dictionary
  // is another one.
  EXPECT_TRUE(manager->IsDictChanged());
  EXPECT_EQ(ToText(manager->GetResourceDict()), "<</ColorSpace " + ToText(doc.GetObject(8)) + " /ProcSet [/PDF]>>");
  manager->SetResourceDict(GADict(doc));
  EXPECT_FALSE(manager->IsDictChanged());
  // Takes over /ColorSpace but not /ProcSet, which is no category of named resources.
  manager->CopyCategoriesFrom(shared);
  EXPECT_EQ(ToText(manager->GetResourceDict()), "<</ColorSpace <</CS0 /DeviceGray /DefaultRGB [/CalRGB <<>>]>>>>");
}

TEST_F(GOResourceManagerTest, ParentsAndChildrenMayGoInAnyOrder) {
  const auto document = Open(kSharing);
  const GADoc& doc = document->GetGADocRef();
  auto child = std::make_unique<GOResourceManager>(doc), other = std::make_unique<GOResourceManager>(doc);
  {
    // Ends before its child does, so its destructor has to clear the child's link.
    GOResourceManager parent(doc);
    child->SetParent(&parent);
    other->SetParent(&parent);
    // The opposite order: a child that goes first must leave the parent's list, or the parent
    // would later reach into freed memory.
    other.reset();
  }
  EXPECT_EQ(child->GetParent(), nullptr);
  // This overload hands over ownership, so the second call also ends the first parent.
  child->SetParent(std::make_unique<GOResourceManager>(doc));
  child->SetParent(std::make_unique<GOResourceManager>(doc));
  GOResourceManager* owned = child->GetParent();
  GOResourceManager sibling(doc);
  sibling.SetParent(owned);
  // Ends the owned parent as well, to which the sibling holds a mere link; that link must become
  // null.
  child.reset();
  EXPECT_EQ(sibling.GetParent(), nullptr);
}

TEST_F(GOResourceManagerTest, ResourcesAreCopiedBeforeOthersWouldSeeTheChange) {
  const auto document = Open(kSharing);
  const GADoc& doc = document->GetGADocRef();
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  const GAArray holder(doc, kGAIndirect);
  const GAArray array(doc, kGAIndirect);
  array.Append(GAName(doc, "Lab"_name));
  holder.Append(array);
  GSharedObject<GOResource> space = factory.GetResource(array);
  GAShallowCloneStrategy strategy;
  // Nobody else holds the resource, so it may be changed in place and comes back itself.
  EXPECT_EQ(space->CopyForChange(strategy), space);
  {
    // A second holder would see the change, so now a copy with equivalent content is due.
    const GSharedObject<GOResource> somebody = space;
    GAShallowCloneStrategy second;
    const auto copy = space->CopyForChange(second);
    EXPECT_NE(copy, space);
    EXPECT_TRUE(copy->GetObject().IsEquivalent(array));
  }
  const GAArray next(doc, kGAIndirect);
  space->ReplaceObject(next);
  // Replacing an object by itself must do no harm to the factory's register.
  space->ReplaceObject(next);
  EXPECT_EQ(factory.GetResource(next), space);
  // The register has moved along with the resource: the old array now leads to a different one.
  EXPECT_NE(factory.GetResource(array), space);
  // A number cannot stand for this resource. The refusal has to come before anything is stored, so
  // the object is still the array set above.
  EXPECT_EQ(GetThrownCode([&] { space->SetObject(GANumber(doc, 1)); }), GAExWrongObjectType::kCode);
  EXPECT_EQ(space->GetObject(), next);
}

}  // namespace
