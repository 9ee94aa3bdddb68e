#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/page/GOPageSignature.h"

class GODocument;
class GOPage;
class GrObjectID;
class GrRDBSlicePage;
class GrReportDatabase;
class GrReportItem;

// Null when the database has no findings on that page of that document.
GrRDBSlicePage* GrFindPageSlice(GrReportDatabase& database, const GODocument& document, std::int32_t pageIndex);

// Information carries the box of what it is about. None where there is none, or one that says nothing.
std::optional<GRect> GrGetLoggedBox(const GrReportItem& item, std::int32_t instance);

// The objects that a page has now, by the positions under which findings name them. There are none when the page is no
// longer the one that was checked. It reads the page's content, and lets that go again unless it was loaded before.
class GrLoggedPageObjects : public GNonCopyable {
 public:
  GrLoggedPageObjects(GOPage& page, GrRDBSlicePage& slice);
  ~GrLoggedPageObjects();
  // Appends: a clip may have become several.
  void Find(std::int32_t position, std::vector<GOObject*>& objects);

 private:
  void Match(bool withSubPaths);

  GOPage& page_;
  bool wasLoaded_;
  GOPageSignature recorded_, current_;
  GOPageSignature::Correspondence matches_;
  bool isMatched_ = false, hasSubPaths_ = false;
};

// Finds the boxes of what items are about in the document, in the user space of their pages. It reads a page once, when
// it is first asked about it, and keeps nothing of it but those boxes. It borrows the document and the database.
class GrReportObjectLocator {
 public:
  GrReportObjectLocator(GODocument& document, GrReportDatabase& database,
                        const std::vector<const GrReportItem*>& items);
  // For an instance of those items. None for what has no place, is gone or damaged, or has no bounds, and none at all
  // in a file that was written to since.
  std::optional<GRect> GetObjectBox(std::int32_t pageIndex, const GrObjectID& id);

 private:
  using Box = std::optional<GRect>;
  struct Page {
    bool isRead = false, exists = false;
    Box mediaBox;
    std::vector<std::int32_t> positions;  // of the content objects that items name; rising once it is read
    std::vector<Box> objectBoxes;         // one for each
    bool needsAnnotations = false;
    std::vector<GRect> annotationBoxes;
  };
  void Read(std::int32_t pageIndex, Page& page);
  static Box FindBox(const Page& page, const GrObjectID& subject);

  GODocument& document_;
  GrReportDatabase& database_;
  std::map<std::int32_t, Page> pages_;
};
