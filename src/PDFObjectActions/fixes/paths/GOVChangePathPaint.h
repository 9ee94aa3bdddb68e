#pragma once

#include "PDFObjectLayer/state/GOLineState.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Switches the fill and the stroke of paths and texts on or off.
class GOVChangeFillStroke final : public GOVClass<GOVChangeFillStroke, GOVDefaultChange> {
 public:
  enum Setting : std::int32_t { kOff, kKeep, kOn };

  explicit GOVChangeFillStroke(Setting fill = kOn, Setting stroke = kOff);
  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;
  Result ChangePath(GOPath& path) override;
  Result ChangeText(GOText& text) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  template <class Element>
  Result Change(Element& element);

  Setting fill_, stroke_;
};

// Gives filled paths and clip paths one of the two rules by which their inside is found.
class GOVChangeFillType final : public GOVClass<GOVChangeFillType, GOVDefaultChange> {
 public:
  enum FillType : std::int32_t { kNonzeroWinding, kEvenOdd };

  explicit GOVChangeFillType(FillType type = kNonzeroWinding);
  GString GetDescription() const override;
  Result ChangePath(GOPath& path) override;
  Result ChangeClipPath(GOClipPath& path) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override { f.Choice("NewFillType", 1, type_, kNonzeroWinding, kEvenOdd); }
  void CreateMessages() override;
  GOFillMode GetRule() const { return type_ == kEvenOdd ? kGOEvenOdd : kGONonzero; }

  FillType type_;
};

// Makes the two colours of paths and texts that are both filled and stroked the same.
class GOVChangeStrokeFillColor final : public GOVClass<GOVChangeStrokeFillColor, GOVDefaultChange> {
 public:
  explicit GOVChangeStrokeFillColor(bool strokeFromFill = true);
  GString GetDescription() const override;
  Result ChangeElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override { f("StrokeFromFill", 1, strokeFromFill_); }
  void FieldsChanged() override;

  bool strokeFromFill_;
};
