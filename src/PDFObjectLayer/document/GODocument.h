#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "PDFObjectLayer/core/GOObject.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/objects/GADoc.h"

class GACloneStrategy;
class GADocSaveParams;
class GOBookmark;
class GODestinations;
class GODPartTree;
class GODocSignParams;
class GODocumentImp;
class GODocumentListener;
class GONumberTree;
class GOOCProperties;
class GOOutputIntent;
class GOPageIndexMapBase;
class GOPageLabel;
class GOPageTree;
class GOXMPMetadata;

// What documents and pages tell through GSignal.
enum GOSignal : std::intptr_t {
  // GPair<GODocument*, std::int32_t> with a page index.
  kGOWillDeletePage = 301,
  kGODidDeletePage = 302,
  kGOWillInsertPage = 303,
  kGODidInsertPage = 304,
  kGOWillChangePage = 305,
  kGODidChangePage = 306,
  // GODocument*. Both may come several times for one change.
  kGOWillChangeDocument = 307,
  kGODidChangeDocument = 308,
  kGODidRemoveOutputIntent = 316,

  kGODidRegenerateContent = 309,  // GSharedObject<GOPage>, after the next one
  kGODidWriteContent = 310,
  kGODidChangePageBox = 311,       // GPair<GSharedObject<GOPage>, GOPage::PageBoxType>
  kGOWillReleasePage = 314,        // GSharedObject<GOPage>
  kGODidChangeOutputIntent = 315,  // GOOutputIntent*
  kGOWillSaveDocument = 317,       // GPair<GODocument*, const GADocSaveParams*>
  kGODidEditPageTree = 318,        // GOPageTreeEdit
};

// `count` pages came into the page tree at this position, or left it when that is negative. The position is that in
// the tree, whatever a page index map counts; -1 for a page that a later visitor of the run had removed before.
struct GOPageTreeEdit {
  GADoc doc;
  std::int32_t position, count;
  std::int32_t index = position;  // as the one who edits counts
};

// Permissions that changes ask for, see GADocImp::ComputePermissions.
enum GOPermission : std::uint32_t { kGOMayModify = 4, kGOMayAnnotate = 8, kGOMayAssemble = 32, kGOFullAccess = 256 };

// A PDF document as checks, fixes and reports see it: its pages, its settings, its metadata. Several may stand over one
// GADoc. Who makes a document deletes it, and before that lets go of its pages. Everything it derived from the PDF
// objects is dropped when somebody reports a change of them, and built again when it is asked for.
class GODocument final : public GOObject {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kDocument);

  // With `open` the document holds it open, too, until it is destroyed.
  static std::unique_ptr<GODocument> GODocumentFromGADoc(const GADoc& doc, bool open);
  explicit GODocument(const GADoc& doc, bool open = true);
  // Opens the file.
  static std::unique_ptr<GODocument> GODocumentFromPath(const GPathName& path);
  explicit GODocument(const GPathName& path);
  // A new document without pages.
  static std::unique_ptr<GODocument> GODocumentNew();
  GODocument();
  ~GODocument() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;

  GADoc& GetGADocRef() { return doc_; }
  const GADoc& GetGADocRefConst() const { return doc_; }
  const GPathName& GetPathName() const { return doc_.GetPathName(); }
  // Throws unless the document allows all of these changes.
  void CheckPermission(std::uint32_t required) const;
  // Completes what is missing in the catalogue of a new document.
  void EnsureCatalogStructure();
  // Drops everything derived from the PDF objects, also pages that nobody else holds. The last document over a GADoc
  // lets the object factory forget its objects, too.
  void ResetCaches(bool releaseFactoryCaches);
  // Between them a run works on the document: objects that it may hold stay.
  void BeginRun() { ++runDepth_; }
  void EndRun();

  void GetFileID(GBuffer& first, GBuffer& second) const { doc_.GetFileID(first, second); }
  // A fix promised that the next save completes the file identifier.
  void SetFileIDRepaired(bool repaired) { fileIDRepaired_ = repaired; }
  bool IsFileIDRepaired() const { return fileIDRepaired_; }
  void GetPDFVersion(std::int32_t& major, std::int32_t& minor) const { doc_.GetPDFVersion(major, minor); }
  void SetPDFVersion(std::int32_t major, std::int32_t minor) { doc_.SetPDFVersion(major, minor); }
  bool WasRepairedOnOpen() const { return doc_.WasRepaired(); }
  bool IsLinearized() const { return doc_.IsLinearized(); }
  void Authenticate(const GString& password);
  const GFileTypeRecord* GetFileType() const { return doc_.Imp().GetFileType(); }
  bool SetFileType(const GFileTypeRecord* type) { return doc_.Imp().SetFileType(type); }

  // Pages. Indices count from 0; with a page index map they are those at the start of the run.
  // As the file tells: a damaged one may have more pages or fewer. -1 when it tells nothing.
  std::int32_t GetPageCount();
  // The same object as long as anybody holds it, up to the next save. Throws GOSimpleException 1119000 when there is
  // none.
  GSharedObject<GOPage> GetPage(std::int32_t index);
  GSharedObject<GOPage> GetPageForDestination(const GAObject& destination);  // empty when it leads to no page
  // Position in the page tree, -1 for a page that is not there.
  std::int32_t GetPageIndexOfPage(const GADict& page);
  // An index beyond the last appends. Page labels go with their pages; copied ones bring their layers and form fields.
  void InsertBlankPage(std::int32_t index, const GRect& mediaBox);
  void InsertPage(std::int32_t index, const GSharedObject<GOPage>& page);
  // Calls with the same `shown` let pages share what their earlier copies show, so that terms behind thousands of
  // letters are in the file once. Nobody may change the copies in between.
  void InsertPages(std::int32_t index, GODocument& source, std::int32_t first, std::int32_t count,
                   GACloneStrategy* shown = nullptr);
  void DeletePage(std::int32_t index);
  // Null removes it. The map must outlive its time here.
  void SetPageIndexMap(const GOPageIndexMapBase* map);
  const GOPageIndexMapBase* GetPageIndexMap() const { return pageIndexMap_; }
  // Lets go of pages that nobody else holds and that are not pinned; of none while a page index map is there.
  void PurgePageCache();
  void PinPage(std::int32_t index) { pinnedPages_.Append(index); }
  void UnpinLastPage() { pinnedPages_.RemoveLast(); }
  // Gives every page its own values of what it inherits from the page tree.
  void ExpandInheritedPageAttributes();

  // Page labels.
  bool HasPageLabels() const;
  GADict GetPageLabelsRoot();  // made when missing
  bool FindPageLabelRange(const GONumberTree& tree, std::int32_t index, std::int32_t& first, std::int32_t& end) const;
  void GetPageLabel(std::int32_t index, GOPageLabel& label) const;  // left alone when the page has no sound one
  void SetPageLabel(std::int32_t index, const GOPageLabel& label);

  // Bookmarks.
  GSharedObject<GOBookmark> GetOutlines(bool create);  // the root
  void RemoveOutlines();

  // Destinations: the one at which a viewer opens the document.
  enum OpenViewKind : std::int32_t {
    kInherit,
    kZoom,
    kFitPage,
    kFitWidth,
    kFitHeight,
    kFitRectangle,
    kFitBoundingBox,
    kFitBoundingBoxWidth,
    kFitBoundingBoxHeight
  };
  GAObject LookupNameTree(const GAString& key, const GADict& root) const;
  bool GetOpenDestination(GString& pageLabel, OpenViewKind& kind, double& zoomPercent);
  bool SetOpenDestination(const GString& pageLabel, OpenViewKind kind, double zoomPercent);
  // Tells that all that a page shows has moved in its user space. Destinations on it follow when the run is over.
  void MoveDestinations(const GADict& page, const GMatrix& matrix);

  // How a viewer presents the document.
  enum ViewerPreferenceFlag : std::int32_t {
    kHideToolbar,
    kHideMenubar,
    kHideWindowUI,
    kFitWindow,
    kCenterWindow,
    kDisplayDocTitle
  };
  enum Binding : std::int32_t { kLeftBinding = 1, kRightBinding };
  enum PageLayout : std::int32_t {
    kNoLayout,
    kSinglePage,
    kOneColumn,
    kTwoPageLeft,
    kTwoColumnLeft,
    kTwoPageRight,
    kTwoColumnRight
  };
  enum PageMode : std::int32_t { kUseNone, kUseOutlines, kUseThumbs, kFullScreen, kUseAttachments, kUseOC };
  bool GetViewerPreferenceFlag(ViewerPreferenceFlag flag) const;
  void SetViewerPreferenceFlag(ViewerPreferenceFlag flag, bool value);
  Binding GetBinding() const;
  bool SetBinding(Binding binding);  // false when nothing had to be written
  PageLayout GetPageLayout() const;
  void SetPageLayout(PageLayout layout);
  // In full-screen mode, the mode after leaving it.
  PageMode GetPageMode() const;
  void SetPageMode(PageMode mode);
  bool IsFullScreen() const;
  void SetFullScreen(bool on);

  // Layers; null when the document has none. Valid until the caches are reset outside a run.
  GOOCProperties* GetOCProperties() { return GetOCPropertiesCreate(false); }
  GOOCProperties* GetOCPropertiesCreate(bool create);

  // Output intents: one object for each dictionary, valid until it is removed or the caches are reset.
  std::int32_t GetOutputIntentCount() const;
  GOOutputIntent* GetOutputIntentFor(const GAObject& dict);  // null for what is no dictionary
  void GetOutputIntents(GTable<GOOutputIntent*>& list);      // appends; null for elements that are no dictionary
  GOOutputIntent* AddOutputIntent();
  void RemoveOutputIntent(std::int32_t index);
  bool RemoveAllOutputIntents();

  // Document parts of PDF/VT; null when there are none.
  GODPartTree* GetDocumentPartTree();
  void UpdateDocumentParts();

  // Entries of the Info dictionary alone.
  enum TrappedState : std::int32_t { kTrappedUnknown = 1, kTrapped, kNotTrapped };
  bool ReadInfoEntry(const GInternedName& key, GString& value) const;
  GString GetInfoEntry(const GInternedName& key) const;
  void WriteInfoEntry(const GInternedName& key, const GString& value);
  bool ReadInfoTrapped(GString& text) const;
  void WriteInfoTrapped(const GString& text);
  bool GetInfoTrapped(TrappedState& state) const;
  TrappedState GetInfoTrappedState() const;

  // What XMP says: reads come from a snapshot of the stored packet, writes go to the editable object, which reaches the
  // file when it is written back. Reads answer a GOXMPMetadata::Status.
  GOXMPMetadata* GetXMPSnapshot();
  GOXMPMetadata* GetXMPMetadata(bool create);
  void WriteXMPMetadata();
  std::int32_t ReadXMPInfoEntry(const GInternedName& key, GString& value);
  std::int32_t ReadXMPInfoEntryList(const GInternedName& key, GTable<GString>& list);
  GString GetXMPInfoEntry(const GInternedName& key);
  // Lists are texts like: one,"two, three"
  static GTable<GString> SplitInfoList(const GString& text);
  static GString JoinInfoList(const GTable<GString>& list);
  // A property of any metadata as one text or as a list, whichever form it has there.
  enum XMPValueKind : std::int32_t { kXMPDate, kXMPLocalizedText, kXMPOrderedList, kXMPText, kXMPUnorderedList };
  static std::int32_t ReadXMPValue(const GOXMPMetadata& xmp, const char* schema, const char* name, XMPValueKind kind,
                                   GString& text);
  static std::int32_t ReadXMPValueList(const GOXMPMetadata& xmp, const char* schema, const char* name,
                                       XMPValueKind kind, GTable<GString>& list);
  static void WriteXMPValue(GOXMPMetadata& xmp, const char* schema, const char* name, XMPValueKind kind,
                            const GString& text);
  static void WriteXMPValueList(GOXMPMetadata& xmp, const char* schema, const char* name, XMPValueKind kind,
                                const GTable<GString>& list);
  void SetXMPInfoEntry(const GInternedName& key, const GString& value);
  std::int32_t GetXMPTrapped(TrappedState& state);
  TrappedState GetXMPTrappedState();
  void SetXMPTrapped(const GString& text);

  // Both in step.
  GString GetMergedInfoEntry(const GInternedName& key);
  void SetInfoEntry(const GInternedName& key, const GString& value);
  bool RemoveInfoEntry(const GInternedName& key);
  TrappedState GetTrapped();
  void SetTrapped(TrappedState state);
  bool SyncInfoAndXMP(bool tolerant, bool keepAllAuthors);
  bool SynchronizeMetadata(bool keepAllAuthors);
  void UpdateMetadataSyncState();
  bool IsPDFVT();

  // The next save signs; the parameters are then spent.
  void SetSignParams(const GODocSignParams& params);
  // Stamps the dates of the Info dictionary and XMP alike.
  void Save(const GADocSaveParams& params);

 private:
  friend class GODocumentListener;
  friend class GONativeDocumentImp;

  void Start();
  std::int32_t GetLookupPosition(std::int32_t index) const;
  std::int32_t GetInsertPosition(std::int32_t index) const;
  std::int32_t GetPageKey(std::int32_t position) const;
  // False for what was held while the document was closed or read anew.
  static bool HasDocument(const GAObject& object);
  void ReleasePages(bool keepPinned);
  // Puts the cached pages right after another document over the same GADoc changed the tree.
  void FollowPageTree();
  void ReleaseOCProperties();
  static constexpr std::int32_t kNoPage = INT32_MIN;
  template <class NewKey>
  void RekeyPages(NewKey&& newKey, bool withPins = true);
  // Ranges of page labels go with their pages: `count` new ones at the position, or one less for -1. New pages count on
  // from the one before them, unless they bring labels of their own.
  void MovePageLabels(std::int32_t position, std::int32_t count, const std::vector<GOPageLabel>& own);
  void SettlePageLabels();
  // Moves labels and cached pages out of the way of pages that have come into the tree; answers the key of the first.
  std::int32_t AdmitPages(std::int32_t index, std::int32_t position, std::int32_t count,
                          const std::vector<GOPageLabel>& labels);

  GADoc doc_;
  bool holdsOpen_;
  std::unique_ptr<GODocumentImp> imp_;
  std::unique_ptr<GODocumentListener> listener_;

  std::shared_ptr<GOPageTree> pageTree_;
  std::shared_ptr<GODestinations> destinations_;
  GSharedObject<GONumberTree> heldLabels_;  // moved in the run, and written at its end
  const GOPageIndexMapBase* pageIndexMap_ = nullptr;
  // By index; a page that the run inserted has the complement of its position in the tree.
  GDict<std::int32_t, GSharedObject<GOPage>> pageCache_;
  GTable<std::int32_t> pinnedPages_;
  std::int32_t nextPurge_ = 0;    // number of cached pages
  std::uint64_t knownEdits_ = 0;  // of the tree
  bool keepPagesOnInsert_ = false;

  std::int32_t runDepth_ = 0;
  bool fileIDRepaired_ = false;
  std::shared_ptr<GODocSignParams> signParams_;

  std::shared_ptr<GOOCProperties> ocProperties_;
  std::vector<std::shared_ptr<GOOCProperties>> formerOCProperties_;
  std::unordered_map<GAObject, std::shared_ptr<GOOutputIntent>> outputIntents_;
  std::shared_ptr<GODPartTree> partTree_;

  // Which side holds where the Info dictionary and XMP differ.
  enum class MetadataState : std::int32_t { kInfoWins = 0, kUnknown = 1, kXMPWins = 2 };
  class MetadataObserver;
  class HeldMetadataState;
  MetadataState GetMetadataState();
  bool OnSubjectMessage(GOXMPMetadata& subject, std::int32_t message);
  // Without `complete` entries that only one side has stay so.
  bool Reconcile(GOXMPMetadata& xmp, bool tolerant, bool keepAllAuthors, bool complete);
  bool StampDates(bool isPDFVT);
  MetadataState metadataState_ = MetadataState::kUnknown;
  bool holdsMetadataState_ = false;
  std::shared_ptr<MetadataObserver> metadataObserver_;
  GAObject metadataObject_;  // what the snapshot was read from
  std::shared_ptr<GOXMPMetadata> xmpSnapshot_;
};

template <>
struct GValueType<GODocument::Binding> : GValueTypeCode<1007> {};

// Where objects that belong to no file are made; null while the object model is not started.
GODocument* GOGetDefaultDocument();
void GOSetDefaultDocument(std::unique_ptr<GODocument> document);
