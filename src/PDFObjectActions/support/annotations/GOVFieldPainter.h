#pragma once

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/annotations/GOVAnnotationBorder.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"

class GOAnnotation;
class GOForm;
class GtxTextWriter;

// Draws the appearance of a form field as viewers do: its box as "MK" and "BS" tell, and then the text in the font,
// size and colour of "DA", on the side that "Q" names. Free texts are much like them: their own colour is that of the
// background, and their border has that of the text. Throws where the font lacks a character.
class GOVFieldPainter {
 public:
  enum class Shape { kBox, kRound };
  explicit GOVFieldPainter(const GOAnnotation& widget, Shape shape = Shape::kBox);
  ~GOVFieldPainter();

  void SetTextColor(const GOColor& color) { color_ = color; }
  void Place(const GAStream& appearance);  // below all that follows
  // That of a push button, in the middle; whether it stands there alone. A caption that belongs beside it has no room,
  // and would be hard to read upon it: then nothing is drawn.
  bool DrawIcon(bool hasCaption);
  void DrawLine(const GString& text);
  void DrawLines(const GString& text);
  void DrawCaption(const GString& text);  // in the middle, whatever "Q" says
  void DrawMark(char16_t mark);           // one that GOVMakeFieldMark knows
  // One character in each of the cells.
  void DrawComb(const GString& text, std::int32_t cells);
  struct Item {
    GString text;
    bool isChosen;
  };
  // As many as there is room for, from the first one to show. Nobody can scroll on paper, so the chosen ones come into
  // view.
  void DrawList(const std::vector<Item>& items, std::size_t first);

  // Empty when nothing was drawn.
  GAStream Finish();

 private:
  void ReadBox();
  void ReadText();
  void DrawBox();
  void DrawEdges(double light, double dark);
  bool GetBoxColor(const GInternedName& key, GOColor& color) const;
  void Fill(const GPathData& shape, const GOColor& color);
  void Stroke(const GPathData& shape, const GTable<double>& dash = {});
  GtxTextWriter MakeWriter(double size) const;
  double GetFittingSize(const GString& text, double width) const;
  double GetBaseline(double size) const;  // that of a line in the middle

  const GOAnnotation& widget_;
  bool isRound_;
  std::unique_ptr<GOForm> form_;
  GRect box_, room_;  // the room is that of the text
  GOVAnnotationBorder border_;
  GOColor borderColor_;
  bool hasBorder_ = false;
  GSharedObject<GOFontResource> font_;
  GInternedName missingFont_;  // the name for which it stands in
  double size_ = 0;            // 0 fits the box
  GOColor color_ = GOColor::Gray(0);
  double share_ = 0;  // of the spare room, before the text
  // Where the box ends. Programs that fill in the field later replace what is marked as its value: without a mark, they
  // write over it.
  std::int32_t valueStart_ = 0;
};
