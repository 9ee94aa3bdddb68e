#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectActions/support/annotations/GOVFieldFormat.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "pdf-core/objects/GAStream.h"

class GOAnnotationAppearance;
class GOVFieldPainter;

inline const GText kGOVValueNotDrawn{1119091, "The appearance of the field does not show its value"};

// A text field or a choice, as viewers show it. They draw those without an appearance from their values, and all of
// them where the form asks for that: an appearance may then show an earlier value.
class GOVWrittenField {
 public:
  // Whether the form of the document asks viewers to draw its fields.
  static bool AreDrawnByViewers(const GADoc& doc);
  static bool IsOne(const GADict& widget);
  explicit GOVWrittenField(GOAnnotation& widget);

  // Whether that appearance of the widget shows the value. Blanks and the ends of lines don't count.
  bool IsShownBy(const GAStream& appearance);
  // The same for a list: whether the chosen lines are marked there, and no others.
  bool IsMarkedIn(const GAStream& appearance);
  // Whether that appearance shows what was typed as a password.
  bool IsBetrayedBy(const GAStream& appearance);
  // Whether that appearance has nothing in the place of the text, though there is a value. LibreOffice leaves all
  // fields of PDF/A so.
  bool IsForgottenBy(const GAStream& appearance) const;
  // A new appearance, on top of what another one shows; empty when there is nothing to see. Throws when the value can't
  // be shown as viewers do: only a script knows how, or the font lacks a character.
  GAStream Draw(const GAStream& below = {}) const;
  // Whether that appearance of the widget shows what the drawn one does, but for colors and fonts: an earlier run may
  // have drawn it.
  bool LooksLike(const GAStream& appearance, const GAStream& drawn);

 private:
  enum Flag : std::int32_t { kLines = 1 << 12, kPassword = 1 << 13, kDropDown = 1 << 17, kComb = 1 << 24 };
  struct Choice {
    GString value, shown;
  };
  struct Look {
    std::u16string letters;
    std::vector<GRect> shapes;
    std::vector<std::pair<std::u16string, GPoint>> texts;  // with the middle of each
  };

  bool IsList() const { return isChoice_ && (flags_ & kDropDown) == 0; }
  bool IsPassword() const { return !isChoice_ && (flags_ & kPassword) != 0; }
  void ReadChoices();
  void ReadIndexes();
  void ReadValues();
  static std::optional<Look> ReadLook(GOAnnotationAppearance& appearance);
  std::optional<Look> ReadLook(const GAStream& appearance);
  bool IsChosen(std::size_t index) const;
  void DrawList(GOVFieldPainter& painter) const;

  GOAnnotation& widget_;
  bool isChoice_;
  std::int32_t flags_;
  std::vector<Choice> choices_;
  std::vector<std::size_t> indexes_;
  std::vector<GString> values_;
  std::optional<GOVShownValue> shown_;  // of all but a list; empty where only a script knows it
};
