#pragma once

#include <cstdint>
#include <memory>

#include "PDFObjectLayer/page/GOPage.h"

class GACloneStrategy;

// The structural edits of a document's page tree. The document asks for permission, keeps its caches and tells
// listeners. Indices count positions in the tree; one beyond the last appends.
class GODocumentImp {
 public:
  virtual ~GODocumentImp();
  virtual void RemovePage(std::int32_t index) = 0;
  virtual GADict InsertNewPage(std::int32_t index, const GRect& mediaBox) = 0;
  virtual void InsertPage(std::int32_t index, const GADict& page) = 0;
  // Copies; answers how many there were.
  virtual std::int32_t CopyPages(std::int32_t index, GODocument& source, std::int32_t first, std::int32_t count,
                                 GACloneStrategy* shown) = 0;
};

// The edits of a page's dictionary.
class GOPageImp {
 public:
  virtual ~GOPageImp();
  virtual void SetBox(GOPage::PageBoxType type, const GRect& box) = 0;
  virtual void RemoveBox(GOPage::PageBoxType type) = 0;
  virtual void AddAnnotation(const GADict& annotation) = 0;
  virtual bool RemoveAnnotation(const GADict& annotation) = 0;
  virtual void SetRotation(std::int32_t degrees) = 0;
};

// Makes the objects through which documents and pages edit their PDF objects. Who hosts the documents elsewhere than in
// files of our own installs another one.
class GOObjectImpFactory {
 public:
  virtual ~GOObjectImpFactory();
  virtual std::unique_ptr<GODocumentImp> CreateDocumentImp(GODocument& document) = 0;
  virtual std::unique_ptr<GOPageImp> CreatePageImp(GOPage& page) = 0;

  // The native factory unless another one was set.
  static GOObjectImpFactory& GetInstance();
  static void SetInstance(std::unique_ptr<GOObjectImpFactory> factory);
};

// Works on the PDF objects themselves.
class GONativeObjectImpFactory final : public GOObjectImpFactory {
 public:
  std::unique_ptr<GODocumentImp> CreateDocumentImp(GODocument& document) override;
  std::unique_ptr<GOPageImp> CreatePageImp(GOPage& page) override;
};
