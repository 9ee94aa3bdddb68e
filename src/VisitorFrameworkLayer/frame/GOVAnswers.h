#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Neither of these answers at the end of a page or a content: that answer would be ORed over what AND and NOT have made
// of the first one.

// The base of selectors that judge the document, at the begin and at the end of a run, and select with it all that it
// holds.
class GOVDocumentAnswer : public GOVDefaultSelect {
 public:
  virtual bool Judge(GODocument& document) = 0;

  bool SelectDocument(GODocument& document) final {
    *answer_ = false;
    return *answer_ = Judge(document);
  }
  bool SelectEndVisitDocument(GODocument& document) final { return SelectDocument(document); }
  bool SelectObject(GOObject&) override { return *answer_; }

 protected:
  using GOVDefaultSelect::GOVDefaultSelect;

 private:
  GOVWork<bool> answer_;
};

// The base of selectors that judge each page, and select with it all that lies on it. The document is not selected.
class GOVPageAnswer : public GOVDefaultSelect {
 public:
  virtual bool Judge(GOPage& page) = 0;

  bool SelectBeginPage(GOPage& page) final {
    *answer_ = false;
    return *answer_ = Judge(page);
  }
  bool SelectObject(GOObject&) override { return *answer_; }

 protected:
  using GOVDefaultSelect::GOVDefaultSelect;

 private:
  GOVWork<bool> answer_;
};

// The base of selectors that judge each annotation by itself, and select nothing else.
class GOVAnnotationAnswer : public GOVDefaultSelect {
 public:
  bool SelectAnnotation(GOAnnotation& annotation) override = 0;

 protected:
  using GOVDefaultSelect::GOVDefaultSelect;
};

// Also a base of selectors that answer for a path, a form or a page by the sub-paths that they were shown. The others
// are shown sub-paths only when somebody in the list wants them.
class GOVLearnsFromSubPaths {
 protected:
  virtual ~GOVLearnsFromSubPaths() = default;
};
