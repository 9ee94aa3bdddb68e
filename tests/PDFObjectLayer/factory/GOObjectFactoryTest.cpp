/*
 * Checks the factory that turns PDF objects into shared resources: how it tells their kind, when
 * it hands out the object it already has, and when it lets objects go. The real creators are
 * swapped for ones that make test classes, whose constructors and destructors count the objects
 * alive. The tests then fetch, drop and purge, and compare that count after each step. The
 * creators are shared by the whole process, so the fixture puts the old ones back at the end.
 */
#include "PDFObjectLayer/factory/GOObjectFactory.h"

#include "pdf-core/objects/GADefaultDoc.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

// Resources and form managers alive. TestValue objects are not counted.
int living = 0;

// Stands in for both colour spaces and graphics states; colour answers are empty, as the tests
// look only at identity and lifetime.
class TestResource final : public GOColorSpaceResource {
 public:
  explicit TestResource(const GAObject& object) : GOColorSpaceResource(object) { ++living; }
  ~TestResource() override { --living; }
  ColorSpaceType GetFamily() const override { return kNoFamily; }
  std::int32_t GetComponentCount() const override { return 0; }
  std::unique_ptr<GOColorValue> AdoptValue(std::unique_ptr<GOColorValue>) const override { return nullptr; }
  std::unique_ptr<GOColorValue> CreateDefaultValue() const override { return nullptr; }
  const GOObjectTypeSet& GetTypeMask() const override {
    // Returned by reference, so it has to be static. A dictionary passes for a graphics state too,
    // which lets one class serve both creators.
    static constexpr GOObjectTypeSet kState = kTypes | GOObjectTypeSet::Of(GOObjectKind::kExtGStateResource);
    return GetObject().Is(kGADict) ? kState : kTypes;
  }
};
class TestValue final : public GRefCount {};
class TestForms final : public GODocumentObject {
 public:
  TestForms() { ++living; }
  ~TestForms() override { --living; }
  void DocumentSaved(const GADoc&) override { ++saves; }
  int saves = 0;
};

class GOObjectFactoryTest : public ObjectModelTest {
 protected:
  // The old creators are copied before the body clears them; with the order reversed the
  // destructor would restore nothing.
  GOObjectFactoryTest() : old_(Creators()) {
    constexpr GOObjectCreators::Resource kMake = [](const GAObject& object) -> GSharedObject<GOResource> {
      return GMakeShared<TestResource>(object);
    };
    Creators() = {};
    // The real font creator stays, as one test asks for a true font resource.
    Creators().font = old_.font;
    Creators().colorSpace = Creators().extGState = kMake;
    Creators().function = [](const GAObject&) -> GSharedObject<GRefCount> { return GMakeShared<TestValue>(); };
    Creators().formManager = [](const GADoc&) -> std::unique_ptr<GODocumentObject> {
      return std::make_unique<TestForms>();
    };
  }
  ~GOObjectFactoryTest() override { Creators() = old_; }
  static GOObjectCreators& Creators() { return GOObjectFactory::GetCreators(); }
  static GOObjectFactory& Factory() { return *GOObjectFactory::GetInstance(); }

 private:
  GOObjectCreators old_;
};

TEST_F(GOObjectFactoryTest, ResourcesAreToldByWhatTheyAre) {
  const auto document = Open(
      "1 0 obj << /Type /Catalog >> endobj 2 0 obj [/Lab] endobj 3 0 obj /DeviceRGB endobj 4 0 obj << /Type /Font >> "
      "endobj 5 0 obj << /PatternType 2 >> endobj 6 0 obj << /Type /ExtGState >> endobj 7 0 obj << /ShadingType 2 >> "
      "endobj 8 0 obj << /Subtype /Type1 >> endobj 9 0 obj << /Metadata 1 0 R >> endobj 10 0 obj 7 endobj "
      "11 0 obj << /Length 0 /Subtype /Form >> stream\n\nendstream endobj "
      "12 0 obj << /Length 0 /ShadingType 4 >> stream\n\nendstream endobj "
      "13 0 obj << /Length 0 /PatternType 1 >> stream\n\nendstream endobj "
      "14 0 obj << /Length 0 >> stream\n\nendstream endobj");
  // The list begins with object 2, as object 1 is the catalog. A type entry is not needed:
  // /Subtype /Type1 alone makes a font, /Metadata a property list, and a pattern counts as a
  // colour space. A stream that says nothing is no resource.
  const GOObjectFactory::ResourceCategory expected[] = {
      GOObjectFactory::kColorSpace, GOObjectFactory::kColorSpace, GOObjectFactory::kFont,
      GOObjectFactory::kColorSpace, GOObjectFactory::kExtGState,  GOObjectFactory::kShading,
      GOObjectFactory::kFont,       GOObjectFactory::kProperties, GOObjectFactory::kNoResource,
      GOObjectFactory::kXObject,    GOObjectFactory::kShading,    GOObjectFactory::kColorSpace,
      GOObjectFactory::kNoResource,
  };
  for (int i = 0; i < std::ssize(expected); ++i) {
    EXPECT_EQ(GOObjectFactory::GetResourceCategory(document->GetGADocRef().GetObject(i + 2)), expected[i]) << i + 2;
  }
  const GADoc& doc = document->GetGADocRef();
  // A plain number has no category, and asking for its resource throws instead of returning null.
  EXPECT_EQ(GetThrownCode([&] { Factory().GetResource(doc.GetObject(10)); }), GOCode::kUnknownResourceType);
  EXPECT_TRUE(Factory().GetResource(doc.GetObject(4))->IsKind(GOObjectKind::kFontResource));
}

TEST_F(GOObjectFactoryTest, ObjectsAreKeptUntilTheirDocumentGoes) {
  const char* const objects =
      "1 0 obj << /Type /Catalog >> endobj 2 0 obj << /Type /ExtGState >> endobj 3 0 obj [/Lab] endobj";
  auto document = Open(objects), other = Open(objects);
  const GAObject state = document->GetGADocRef().GetObject(2), space = document->GetGADocRef().GetObject(3);
  // A bare pointer on purpose: it holds no reference, so only the factory keeps the object alive.
  const GOResource* kept = Factory().GetResource(state).Get();
  Factory().GetResource(space);
  const auto foreign = Factory().GetResource(other->GetGADocRef().GetObject(3));
  // Two from the first document and the one from the other.
  EXPECT_EQ(living, 3);
  EXPECT_EQ(Factory().GetResource(document->GetGADocRef().GetObject(2)).Get(), kept);
  // The other file's colour space is matched by what it says, not by identity, so the first
  // document's own object comes back.
  EXPECT_EQ(Factory().FindEquivalentResource(foreign, document->GetGADocRef())->GetObject(), space);
  // In its own document a resource is its own equivalent.
  EXPECT_EQ(Factory().FindEquivalentResource(foreign, other->GetGADocRef()), foreign);
  EXPECT_EQ(Factory().CreateFunction<TestValue>(space), Factory().CreateFunction<TestValue>(space));
  EXPECT_FALSE(Factory().GetHalftone<TestValue>(GAName(document->GetGADocRef(), "Default"_name)));

  Factory().Purge();  // objects of open documents stay
  EXPECT_EQ(living, 3);
  {
    const auto held = Factory().GetResource(state);
    // Something still holds the graphics state, so it has to survive the release.
    Factory().ReleaseUnused(document->GetGADocRef());
    EXPECT_EQ(living, 3);
  }
  Factory().ReleaseUnused(document->GetGADocRef());  // the graphics state, not the colour space
  EXPECT_EQ(living, 2);

  // The last document over a file takes its objects along.
  auto second = std::make_unique<GODocument>(document->GetGADocRef());
  document.reset();
  EXPECT_EQ(living, 2);
  second.reset();
  // What is left belongs to the other document, which is still open.
  EXPECT_EQ(living, 1);
}

TEST_F(GOObjectFactoryTest, FreeStandingResourcesGoWhenNobodyHoldsThem) {
  const GADoc doc = GAGetDefaultDoc();
  // Each call makes a new array in the default document, so each yields a new resource.
  const auto make = [&] { return Factory().GetResource(GAArray(doc, kGAIndirect)); };
  auto held = make();
  // Nobody takes the result, yet the factory keeps it until the next purge: it is one of the three
  // counted below.
  make();
  const auto gray = Factory().GetDeviceGraySpace<GOColorSpaceResource>();
  EXPECT_EQ(Factory().CreateColorSpace(GAName(doc, "DeviceGray"_name), true), gray);
  EXPECT_EQ(living, 3);
  // The answer tells whether anything went. The second call finds nothing more to drop, since the
  // rest is held.
  EXPECT_TRUE(Factory().Purge());
  EXPECT_EQ(living, 2);
  EXPECT_FALSE(Factory().Purge());
  held.Reset();
  // The idle notice has the effect of a purge, so a resource just let go disappears without anyone
  // asking. Only the gray space, still held, remains.
  GEmitNotice(kIdleSignal);
  EXPECT_EQ(living, 1);
}

TEST_F(GOObjectFactoryTest, WhatIsKeptGoesBeforeWhatIsAskedFor) {
  const GADoc doc = GAGetDefaultDoc();
  const GAName name(doc, "DeviceGray"_name);
  const auto own = Factory().CreateColorSpace(name);
  // The object made first is returned even though the second call passes another argument.
  EXPECT_EQ(Factory().CreateColorSpace(name, true), own);

  const auto document = Open("1 0 obj << /Type /Catalog >> endobj 2 0 obj << /Length 0 >> stream\n\nendstream endobj");
  const GAStream stream = GAStream::FromObject(document->GetGADocRef().GetObject(2));
  // The fixture sets no creator for forms; its destructor undoes this one as well.
  Creators().form = Creators().colorSpace;
  // The stream has no subtype and would be no resource to GetResourceCategory; here the caller
  // names the kind, so it need not be guessed.
  const auto form = Factory().GetFormResource<TestResource>(stream);
  EXPECT_EQ(Factory().CreateXObjectResource<TestResource>(stream), form);
}

TEST_F(GOObjectFactoryTest, FormsAreManagedUntilTheDocumentCloses) {
  auto document = Open("1 0 obj << /Type /Catalog >> endobj");
  // The factory owns the manager. The pointer is good until the document closes, and saving does
  // not end it.
  TestForms* forms = Factory().GetInteractiveFormManager<TestForms>(document->GetGADocRef());
  EXPECT_EQ(Factory().GetInteractiveFormManager<TestForms>(document->GetGADocRef()), forms);
  Save(*document);
  EXPECT_EQ(forms->saves, 1);
  // Nothing was cached before, so the answer is null and no object is made.
  EXPECT_EQ(Factory().GetXMPMetadata<GODocumentObject>(document->GetGADocRef(), GOXMPAccess::kCachedOnly), nullptr);
  document.reset();
  EXPECT_EQ(living, 0);
}

}  // namespace
