#pragma once

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects the annotations of some kinds.
class GOVSelectAnnotation final : public GOVClass<GOVSelectAnnotation, GOVAnnotationAnswer> {
 public:
  static constexpr std::uint32_t kAllKinds = 0xFFFFFFFF;

  // Bits of GOAnnotation::Kind.
  explicit GOVSelectAnnotation(std::uint32_t kinds = kAllKinds);
  bool SelectAnnotation(GOAnnotation& annotation) override { return (annotation.GetKind() & kinds_) != 0; }

  // Settings of versions 1 and 2 know fewer kinds; the others were custom ones then. The oldest version that tells a
  // set, and what a set that was read from a version means.
  static std::int32_t GetVersionFor(std::uint32_t kinds);
  static std::uint32_t Complete(std::uint32_t kinds, std::int32_t version);

 private:
  void Fields(GOVFields& f) override {
    f("AnnotationTypes", 1, kinds_);
    if (f.IsReading()) kinds_ = Complete(kinds_, f.GetVersion());
  }
  std::int32_t WriteVersion(std::int32_t) const override { return GetVersionFor(kinds_); }

  static inline const GText kName{400230, "Select annotations"};

  std::uint32_t kinds_;
};

// Selects the annotations that have one of the flags, or those that lack one of them.
class GOVSelectAnnotationByFlags final : public GOVClass<GOVSelectAnnotationByFlags, GOVAnnotationAnswer> {
 public:
  explicit GOVSelectAnnotationByFlags(std::int32_t flags = GOAnnotation::kHidden, bool set = true);
  bool SelectAnnotation(GOAnnotation& annotation) override;

 private:
  void Fields(GOVFields& f) override {
    f(1, flags_);
    f(2, set_);
  }

  static inline const GText kName{433365, "Use flags to select annotation"};

  std::int32_t flags_;
  bool set_;
};

// Selects the annotations that are printed, or the others.
class GOVSelectAnnotationByPrint final : public GOVClass<GOVSelectAnnotationByPrint, GOVAnnotationAnswer> {
 public:
  explicit GOVSelectAnnotationByPrint(bool printed = true);
  GString GetDescription() const override { return kDescription.Format(printed_ ? kSet : kNotSet); }
  bool SelectAnnotation(GOAnnotation& annotation) override;

 private:
  void Fields(GOVFields& f) override { f("PrintSet", 1, printed_); }

  static inline const GText kName{492670, "Select annotations by print setting"};
  static inline const GText kDescription{492671, "Select annotations if %1 to printing"};
  static inline const GText kSet{492673, "set"};
  static inline const GText kNotSet{492674, "not set"};

  bool printed_;
};

// Selects what the appearances of selected annotations draw, and all outside of annotations, or nothing there.
class GOVSelectAnnotAppearanceContentsFromAnnot final
    : public GOVClass<GOVSelectAnnotAppearanceContentsFromAnnot, GOVDefaultSelect> {
 public:
  explicit GOVSelectAnnotAppearanceContentsFromAnnot(bool selectOutside = true);
  std::int32_t GetSelectionInputs() const override { return 1; }
  bool SelectObject(GOObject&) override;
  bool SelectEndVisitDocument(GODocument&) override { return selectOutside_ != 0; }

 private:
  void Fields(GOVFields& f) override { f("SelectAction", 1, selectOutside_); }

  static inline const GText kName{473770,
                                  "Select annotations' appearance streams contents according to annotation selection"};

  std::int32_t selectOutside_;
};
