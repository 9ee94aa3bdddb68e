#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/core/GOException.h"
#include "pdf-core/objects/GADocMessages.h"
#include "pdf-core/objects/GAStream.h"

class GEncoding;
class GFCMap;
class GFEncoding;
class GFFont;
class GSampledFunction;
struct GPoint;
class GOAnnotation;
class GOBookmark;
class GODeviceCMYKSpace;
class GODeviceGraySpace;
class GODeviceRGBSpace;
class GOExtGStateResource;
class GOFontResource;
class GOFormResource;
class GOFunction;
class GOFunctionType0;
class GOHalftone;
class GOInteractiveFormField;
class GOInteractiveFormManager;
class GOPropertiesResource;
class GOShadingResource;
class GOSoftMaskDict;
class GOXMPMetadata;
class GOXObjectResource;
enum class GOEmbeddingMode : std::int32_t;
enum class GOFontResourceKind : std::int32_t;
struct GOFontCaches;
struct GOFontDesign;
struct GOFontRequest;

// What the factory keeps once for each open document.
class GODocumentObject {
 public:
  virtual ~GODocumentObject() = default;
  virtual void DocumentSaved(const GADoc& doc) { static_cast<void>(doc); }
};

// How the families of model classes make their objects. Each fills its entries when the object model starts.
struct GOObjectCreators {
  using Resource = GSharedObject<GOResource> (*)(const GAObject& object);
  Resource font = nullptr;
  Resource xObject = nullptr;
  Resource form = nullptr;  // whatever subtype the stream names
  Resource colorSpace = nullptr;
  Resource extGState = nullptr;
  Resource shading = nullptr;
  Resource properties = nullptr;

  using Counted = GSharedObject<GRefCount> (*)(const GAObject& object);
  Counted function = nullptr;
  Counted softMask = nullptr;
  Counted halftone = nullptr;
  Counted bookmark = nullptr;

  // Null for subtypes that need no class of their own.
  GSharedObject<GOAnnotation> (*annotation)(const GADict& dict) = nullptr;
  std::unique_ptr<GODocumentObject> (*formManager)(const GADoc& doc) = nullptr;
  // Null when the document's metadata can't be read and no empty ones are wanted.
  std::unique_ptr<GODocumentObject> (*xmpMetadata)(const GADoc& doc, bool orEmpty) = nullptr;
};

// Somebody asked for an object of a family that is not there.
class GOCreatorMissingException final : public GOException {
 public:
  explicit GOCreatorMissingException(const char* family) : GOException(GOCode::kUnknownResourceType), family_(family) {}
  GLngMessage GetMessage() const override;

 private:
  const char* family_;
};

enum class GOXMPAccess { kCachedOnly, kLoad, kLoadOrEmpty };

// Turns PDF objects into model objects and keeps them: whoever asks twice for the same PDF object gets the same model
// object, as long as it is kept. The objects are counted, so what a caller holds stays, also when the factory lets go.
// The getters of single families are templates only so that their classes need not be known here. They throw 1000000
// for an object that is already kept as a resource of another family.
class GOObjectFactory final : private GReceiver<GEmptyMessage>,
                              private GReceiver<GADoc>,
                              private GReceiver<GADocDidSaveMessage> {
 public:
  // Null while the object model is not started.
  static GOObjectFactory* GetInstance();
  static void SetInstance(std::unique_ptr<GOObjectFactory> factory);
  static GOObjectCreators& GetCreators();

  GOObjectFactory();
  ~GOObjectFactory() override;

  // Resources, by what the object is.
  enum ResourceCategory : std::int32_t {
    kNoResource,
    kFont,
    kXObject,
    kColorSpace,  // patterns, too
    kExtGState = 5,
    kShading,
    kProperties
  };
  static ResourceCategory GetResourceCategory(const GAObject& object);
  // Throws GOSimpleException 1111008 for an object that is no resource.
  GSharedObject<GOResource> GetResource(const GAObject& object) {
    return GetResource(GetResourceCategory(object), object);
  }
  GSharedObject<GOResource> GetResource(ResourceCategory category, const GAObject& object);

  template <class T = GOFontResource>
  GSharedObject<T> GetFontResource(const GADict& font) {
    return Cast<T>(GetResource(kFont, font));
  }
  template <class T = GOXObjectResource>
  GSharedObject<T> CreateXObjectResource(const GAStream& stream) {
    return Cast<T>(GetResource(kXObject, stream));
  }
  template <class T = GOFormResource>
  GSharedObject<T> GetFormResource(const GAStream& stream) {
    return Cast<T>(GetOrCreateResource(stream, GetCreators().form, "forms and images"));
  }
  template <class T = GOExtGStateResource>
  GSharedObject<T> GetExtGStateResource(const GADict& dict) {
    return Cast<T>(GetResource(kExtGState, dict));
  }
  template <class T = GOShadingResource>
  GSharedObject<T> GetShadingResource(const GAObject& shading) {
    return Cast<T>(GetResource(kShading, shading));
  }
  template <class T = GOPropertiesResource>
  GSharedObject<T> GetPropertiesResource(const GADict& dict) {
    return Cast<T>(GetResource(kProperties, dict));
  }
  // With `sharedDevice` the name of a device colour space that is not kept yet gives the one that all share.
  GSharedObject<GOColorSpaceResource> CreateColorSpace(const GAObject& object, bool sharedDevice = false);
  template <class T = GODeviceGraySpace>
  GSharedObject<T> GetDeviceGraySpace() {
    return Cast<T>(GetDeviceSpace(kDeviceGray));
  }
  template <class T = GODeviceRGBSpace>
  GSharedObject<T> GetDeviceRGBSpace() {
    return Cast<T>(GetDeviceSpace(kDeviceRGB));
  }
  template <class T = GODeviceCMYKSpace>
  GSharedObject<T> GetDeviceCMYKSpace() {
    return Cast<T>(GetDeviceSpace(kDeviceCMYK));
  }

  // The one of these three that has that many components, or null.
  GOColorSpaceRef GetDeviceSpaceFor(std::int32_t components);

  // New colour spaces and functions: each call adds its objects to the document, and enters them in no resource
  // dictionary. What it is given may belong to any document.
  GOColorSpaceRef CreateSeparationSpace(const GADoc& doc, const GBuffer& colorant, double c, double m, double y,
                                        double k);
  GOColorSpaceRef CreateGraySeparationSpace(const GADoc& doc, const GBuffer& colorant, double gray);
  GOColorSpaceRef CreateDeviceNSpace(const GADoc& doc);  // of the four process colorants
  GOColorSpaceRef CreateICCBasedSpace(const GADoc& doc, const GBuffer& profile, std::int32_t components,
                                      const GTable<GOColorRange>& ranges);
  GOColorSpaceRef CreateIndexedSpace(const GADoc& doc, const GOColorSpaceResource& base, std::int32_t hival,
                                     const GBuffer& lookup);
  GOColorSpaceRef CreateLabSpace(const GADoc& doc);
  GOColorSpaceRef CreateCalGraySpace(const GADoc& doc);
  GOColorSpaceRef CreateCalRGBSpace(const GADoc& doc);
  GOColorSpaceRef CreatePatternSpace(const GADoc& doc, const GOColorSpaceResource& base);  // [/Pattern base]
  // Extended at both ends. Null unless the function leads from one input to the components of the space.
  GOColorSpaceRef CreateAxialShadingPattern(const GADoc& doc, const GPoint& start, const GPoint& end,
                                            const GOColorSpaceResource& space, const GOFunction& function);
  // From the colour at the start to white at the end; null for a colour without a value.
  GOColorSpaceRef CreateColorToWhiteShading(const GADoc& doc, const GPoint& start, const GPoint& end,
                                            const GOColor& color);
  GSharedObject<GOFunction> CreateIdentityFunction(const GADoc& doc, const GTable<GOColorRange>& ranges);
  // Each output runs from the first number of its pair to the second, which may be the smaller.
  GSharedObject<GOFunction> CreateLinearSampledFunction(const GADoc& doc, const GOColorRange& domain,
                                                        const GTable<GPair<double, double>>& outputs);
  // Inputs and outputs run from 0 to 1.
  GSharedObject<GOFunction> CreatePostScriptFunction(const GADoc& doc, std::int32_t inputs, std::int32_t outputs,
                                                     const GString& program);
  GSharedObject<GOFunctionType0> CreateSampledFunction(const GADoc& doc, const GSampledFunction& samples);

  // Keeps a resource that was made elsewhere, in the place of one that was kept for its object.
  void RegisterResource(const GSharedObject<GOResource>& resource);
  // The resource of the old object is now that of the new one.
  void RekeyResource(const GAObject& from, const GAObject& to);
  // A resource that is kept for an equal object of the target document; the resource itself when it lies there.
  GSharedObject<GOResource> FindEquivalentResource(const GSharedObject<GOResource>& resource, const GADoc& target);

  // Fonts; the types are those of fonts/GOFontKinds.h. A dictionary of no known kind is a Type 1 font, a Type 0 font
  // over an unknown descendant a CIDFontType0.
  GOFontResourceKind ClassifyFont(const GADict& font);
  GOFontResourceKind ClassifyType0Font(const GADict& font);
  // An installed font, a standard one also by its aliases. False, and an empty handle, when there is none or its
  // licence forbids the use.
  bool FindFontByName(const GString& name, GOFontResourceKind kind, GFFont& font, std::int32_t embeddingUse = 0,
                      const GOFontDesign* design = nullptr);
  // The program in a stream, parsed once; 700022 when that is no font.
  GFFont GetEmbeddedFont(const GAStream& program);
  // The stream was written from this font, and need not be parsed.
  void RegisterEmbeddedFont(const GAStream& program, const GFFont& font);
  static bool IsOwnFontProgram(const GAStream& program);
  // Of a name or a stream, with the CMaps it builds on; the same object for all who ask. False, and an empty handle,
  // when one of them is missing.
  bool GetCMap(const GAObject& object, GFCMap& cmap);
  bool LoadNamedCMap(const GString& name, GFCMap& cmap);
  GOFontCaches& GetFontCaches() { return *fonts_; }

  // New fonts of a document, which nothing there refers to yet. Empty when the font can't be used so: it is not found,
  // its licence forbids it, it is of no allowed kind, or it stays outside and its name would find another file.
  GSharedObject<GOFontResource> CreateFontResourceByName(const GString& name, const GADoc& doc,
                                                         const GOFontRequest& request);
  GSharedObject<GOFontResource> CreateFontResourceForFont(const GFFont& font, const GADoc& doc,
                                                          const GOFontRequest& request);
  // Asks nothing about the font. The empty name is the font's own.
  GSharedObject<GOFontResource> CreateFontResourceOfKind(const GFFont& font, const GADoc& doc,
                                                         const GOFontRequest& request, const GString& name,
                                                         GOFontResourceKind kind);
  GSharedObject<GOFontResource> CreateFontResourceForEncoding(const GString& name, const GFEncoding& encoding,
                                                              const GADoc& doc, GOEmbeddingMode mode);
  // One of the 14 standard fonts, without program, descriptor and widths. The encoding may be null.
  GSharedObject<GOFontResource> CreateStandardFontResource(const GString& name, const GEncoding* encoding,
                                                           const GADoc& doc);

  // Other counted objects.
  enum Family : std::int32_t { kFunction, kSoftMask, kHalftone, kBookmark, kNumberTree, kNameTree, kFamilyCount };
  template <class T = GOFunction>
  GSharedObject<T> CreateFunction(const GAObject& object) {
    return Cast<T>(GetCounted(kFunction, object));
  }
  template <class T = GOSoftMaskDict>
  GSharedObject<T> GetSoftMaskDict(const GADict& dict) {
    return Cast<T>(GetCounted(kSoftMask, dict));
  }
  // Empty for what is neither a dictionary nor a stream.
  template <class T = GOHalftone>
  GSharedObject<T> GetHalftone(const GAObject& object) {
    return object.Is(kGADict | kGAStream) ? Cast<T>(GetCounted(kHalftone, object)) : GSharedObject<T>();
  }
  // Empty for what is no dictionary.
  template <class T = GOBookmark>
  GSharedObject<T> GetBookmark(const GAObject& object) {
    return object.Is(kGADict) ? Cast<T>(GetCounted(kBookmark, object)) : GSharedObject<T>();
  }
  // A new item, which is nowhere in the outline yet.
  GSharedObject<GOBookmark> CreateBookmark(const GADoc& doc, const GString& title);
  // Of a dictionary that is the root of such a tree: made when it is first asked for.
  template <class T>
  GSharedObject<T> GetTree(Family family, const GADict& root) {
    GSharedObject<GRefCount> tree = FindCounted(family, root);
    if (!tree) PutCounted(family, root, tree = GMakeShared<T>(root));
    return Cast<T>(tree);
  }
  GSharedObject<GRefCount> FindCounted(Family family, const GAObject& object);
  void PutCounted(Family family, const GAObject& object, const GSharedObject<GRefCount>& value);

  // A new object each time.
  GSharedObject<GOAnnotation> CreateAnnotation(const GADict& dict);

  // One for each document, until it is closed.
  template <class T = GOInteractiveFormManager>
  T* GetInteractiveFormManager(const GADoc& doc) {
    return static_cast<T*>(GetFormManager(doc));
  }
  GSharedObject<GOInteractiveFormField> GetFormField(const GADict& field);
  template <class T = GOXMPMetadata>
  T* GetXMPMetadata(const GADoc& doc, GOXMPAccess access) {
    return static_cast<T*>(GetMetadata(doc, access));
  }

  // Lets go of objects of the default document that nobody else holds; whether there were any.
  bool Purge();
  // Forgets everything about the objects of a document that goes away.
  void DropDocument(const GADoc& doc);
  // Lets go of what nobody else holds, except colour spaces, shadings and fonts, which are costly to make again.
  void ReleaseUnused(const GADoc& doc);

 private:
  template <class T>
  struct Entry {
    GSharedObject<T> value;
    std::uint64_t serial;  // in the order in which they came: results must not hang on addresses
  };
  template <class T>
  using Cache = std::unordered_map<GAObject, Entry<T>>;
  // Those that ReleaseUnused may let go lie apart: a large document keeps thousands of others, and it comes often.
  enum ResourcePart : std::int32_t { kCostly, kPassing, kPartCount };
  struct DocumentCache {
    Cache<GOResource> resources[kPartCount];
    Cache<GRefCount> counted[kFamilyCount];
    std::unique_ptr<GODocumentObject> formManager;
    std::unique_ptr<GODocumentObject> metadata;
  };
  enum DeviceSpace { kDeviceGray, kDeviceRGB, kDeviceCMYK, kDeviceSpaceCount };

  template <class T, class U>
  static GSharedObject<T> Cast(const GSharedObject<U>& object) {
    T* const cast = dynamic_cast<T*>(object.Get());
    if (object && !cast) throw GAExWrongObjectType();
    return GSharedObject<T>(cast);
  }
  GSharedObject<GOResource> FindResource(const GAObject& object);
  GSharedObject<GOResource> GetOrCreateResource(const GAObject& object, GOObjectCreators::Resource create,
                                                const char* family);
  void KeepResource(const GAObject& object, Entry<GOResource> entry);
  GSharedObject<GOResource> GetDeviceSpace(DeviceSpace space);
  GSharedObject<GRefCount> GetCounted(Family family, const GAObject& object);
  GODocumentObject* GetFormManager(const GADoc& doc);
  GODocumentObject* GetMetadata(const GADoc& doc, GOXMPAccess access);
  DocumentCache& GetCache(const GADoc& doc) { return documents_[doc.GetImp()]; }
  DocumentCache* FindCache(const GADoc& doc);
  void ReleaseResources(DocumentCache& cache);  // and soft masks

  void Receive(std::intptr_t key, const GEmptyMessage& message) override;
  void Receive(std::intptr_t key, const GADoc& doc) override;
  void Receive(std::intptr_t key, const GADocDidSaveMessage& message) override;

  std::unique_ptr<GOFontCaches> fonts_;
  std::unordered_map<const GAObjectImp*, DocumentCache> documents_;
  GSharedObject<GOResource> deviceSpaces_[kDeviceSpaceCount];
  std::uint64_t nextSerial_ = 0;
  bool purging_ = false;
};
