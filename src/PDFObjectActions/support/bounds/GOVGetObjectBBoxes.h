#pragma once

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/core/GOVCollector.h"

// These append to the caller's table when a page accepts them. The objects are borrowed: they live until the page is
// left. Boxes and quads are in the page's user space.

struct GOObjectBBox {
  GOElement* element;
  GRect box;
};

// The selected elements of all contents, with their boxes.
class GOVGetObjectBBoxes final : public GOVCollector {
 public:
  explicit GOVGetObjectBBoxes(GTable<GOObjectBBox>& boxes);
  void VisitElement(GOElement& element) override;

 private:
  GTable<GOObjectBBox>& boxes_;
};

// All that is selected of the page and its forms: the page, contents, elements, marks, clips, annotations.
class GOVGetSelectedObjects final : public GOVCollector {
 public:
  explicit GOVGetSelectedObjects(GTable<GOObject*>& objects);
  void VisitObject(GOObject& object) override;

 private:
  GTable<GOObject*>& objects_;
};

// The corners of each selected element, clip path, clip text and annotation; turned and skewed ones stay so. Texts of
// unknown size have those of their line.
class GOVCollectBoundingQuads final : public GOVCollector {
 public:
  explicit GOVCollectBoundingQuads(GTable<GQuad>& quads);

  void VisitPathBase(GOPathBase& path) override;
  void VisitTextBase(GOTextBase& text) override;
  void VisitImage(GOImage& image) override;
  void VisitInlineImage(GOInlineImage& image) override;
  void VisitShading(GOShading& shading) override;
  void BeginForm(GOForm& form) override;
  void VisitAnnotation(GOAnnotation& annotation) override;

 private:
  void AddQuad(const GRect& box, const GMatrix& toContent = {});

  GTable<GQuad>& quads_;
};
