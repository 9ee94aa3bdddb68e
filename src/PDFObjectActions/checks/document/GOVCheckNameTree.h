#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document that has a name tree, such as that of its attached files.
class GOVCheckNameTree final : public GOVClass<GOVCheckNameTree, GOVDefaultCheck>,
                               public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckNameTree(const GBuffer& tree = "EmbeddedFiles"_name.GetText());
  GString GetDescription() const override;
  void CheckDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override { Constant("NameTreeName", tree_); }

  static inline const GText kName{433340, "Check presence of name tree"};
  static inline const GText kDescription{433341, "Check presence of %1 name tree"};
  static inline const GText kFinding{4310430, "Found %NameTreeName% in document Name Tree"};

  GBuffer tree_;
};

// Reports a document with a named destination to which nothing leads.
class GOVCheckUnusedDests final : public GOVClass<GOVCheckUnusedDests, GOVDefaultCheck> {
 public:
  GOVCheckUnusedDests();
  void CheckDocument(GODocument& document) override;

 private:
  void InterpretEntry(GOVOldEntry& entry) override { entry.Put(kReadout.ToString()); }

  static inline const GText kName{492454, "Check unused destinations"};
  static inline const GText kFinding{4308448, "Document contains unused destinations"};
  static inline const GText kReadout{308448, "Document contains unused destinations"};
};
