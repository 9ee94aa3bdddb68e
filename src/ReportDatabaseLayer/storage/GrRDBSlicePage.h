#pragma once

#include <cstdint>
#include <memory>

#include "PDFObjectLayer/page/GOPageSignature.h"
#include "ReportDatabaseLayer/records/GrRecordCollection.h"

class GODocument;
class GOPage;
class GrRDBSliceDoc;

// The records of one page, with the signature whose positions their identifiers name. While a page is attached they
// may name its living objects; Refresh turns those into positions.
class GrRDBSlicePage final : public GrRecordCollectionParent {
 public:
  GrRDBSlicePage(GrRDBSliceDoc& owner, std::int32_t pageIndex);
  // Throws 1000000, or 1122200 for a damaged signature.
  GrRDBSlicePage(GrRDBSliceDoc& owner, const GADict& stored, GrRecordStore::Reader& configurations);
  GADict WriteTo(const GADoc& doc, GrRecordStore::Writer& configurations);

  GrReportDatabase& GetReportDatabase() override;
  GrRecordCollection* GetInheritedRecords() override;
  // The position in the page tree.
  std::int32_t GetPageIndex() const override { return pageIndex_; }
  const GTable<std::uint32_t>* GetAnnotationKinds() const override { return &annotSignature_; }
  void SetPageIndex(std::int32_t index);

  GrRecordCollection& GetRecords() { return records_; }
  GrRecord& GetRecord(GrRecordConfiguration& configuration) { return records_.GetOrCreateRecord(configuration); }

  // Of the page as it was when it was last logged on; unpacked for each call. Find the objects of findings by
  // GOPageSignature::MapObjects from the root signature, which is that of the oldest database with this page.
  GOPageSignature GetSignature();
  GOPageSignature GetRootSignature();
  // The GOAnnotation::Kind of each annotation.
  const GTable<std::uint32_t>& GetAnnotSignature();
  // Whether the page still has the annotations that findings count. More may have come behind them.
  bool HasAnnotationsOf(GOPage& page);

  // Those of areas, of objects that were taken from the page, and of the first object of each record.
  void MovePlaces(const GMatrix& matrix);

  // The page that is logged on. The slice does not keep it alive.
  void AttachPage(GOPage& page);
  bool IsAttachedTo(const GOPage& page) const { return page_.lock().get() == &page; }
  // While the page's objects still live: resolves, compacts and lets go of the page.
  void DetachPage();
  // Resolves and compacts what was logged since the last time.
  void Refresh();
  // Reading a whole page only for its signature takes longer than most fixes of pages. So one with no findings on its
  // objects gets it when somebody asks, at the latest before the document closes.
  bool IsSignatureDue() const { return signatureIsDue_; }
  void MakeDueSignature(GODocument& document);
  // The slice's part of a flush.
  void Finish();
  // Whether the slice of the parent database, if any, describes the same page. The positions here are then its ones.
  bool MatchesParent();

 private:
  GrRDBSlicePage* FindParent() const;
  GOPageSignature Unpack() const;
  void Pack(GOPageSignature& signature);
  void NeedSignature();
  bool HasFindingsOnObjects();
  void ResolveOnPage(GOPage& page);
  void TranslatePositions(GOPageSignature::Correspondence oldToNew);
  void FindAnnotationsAgain(const GTable<GSharedObject<GOAnnotation>>& annotations, GrPagePlaces& places);

  GrRDBSliceDoc& owner_;
  std::int32_t pageIndex_;
  GrRecordCollection records_{*this};
  std::weak_ptr<GOPage> page_;
  bool needsFinish_ = false;
  bool signatureIsDue_ = false;

  // Deflated, as it is stored: a run over ten thousand pages keeps one for each.
  GOStoredPageSignature packedSignature_;
  std::int32_t packedPageIndex_ = -1;
  std::uint64_t signatureStamp_ = 0;         // new with each signature; 0 while there is none
  std::uint64_t matchedStamps_[2] = {0, 0};  // its own and its parent's when they were last found to match
  GTable<std::uint32_t> annotSignature_;
};
