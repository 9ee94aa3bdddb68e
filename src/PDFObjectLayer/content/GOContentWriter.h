#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <unordered_set>
#include <utility>
#include <vector>

#include "PDFObjectLayer/content/GOContentOutput.h"
#include "PDFObjectLayer/content/GOMarkable.h"
#include "PDFObjectLayer/content/GOProcStrategyGenerator.h"
#include "PDFObjectLayer/core/GOExceptionPolicies.h"
#include "PDFObjectLayer/core/GOVDefault.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

class GOImageInterface;
class GOMarkOperands;
class GOResourceManager;

// The visitor inside GOContentGenerator. It keeps a mirror of the graphics state that the bytes so far establish, and
// writes before each object only the operators that lead from there to the object's own. What no operator takes back (a
// clip, a scale, an intent) is taken back by "Q".
class GOContentWriter final : public GOVDefault {
 public:
  GOContentWriter(GBuffer& output, GOResourceManager& resources);
  ~GOContentWriter() override;

  void BeginContent(GOContent& content) override;
  void BeginFormContent(GOFormContent& content) override;
  void BeginType3GlyphContent(GOType3GlyphContent& content) override;
  void BeginTilingPatternContent(GOTilingPatternContent& content) override;
  void EndContent(GOContent& content) override;

  void VisitPath(GOPath& path) override;
  void VisitText(GOText& text) override;
  void VisitShading(GOShading& shading) override;
  void VisitXObject(GOXObject& object) override;
  void VisitImage(GOImage& image) override;
  void VisitInlineImage(GOInlineImage& image) override;
  void BeginForm(GOForm& form) override;
  void VisitInlinePS(GOInlinePS& object) override;
  void VisitMark(GOMark& mark) override;

  // In a page, places in the output where nothing is taken back any more.
  std::vector<std::int32_t> TakeObjectStarts() { return std::move(objectStarts_); }

  GOProcessingStrategy& GetProcessingStrategy() override { return strategy_; }
  GExceptionHandler& GetExceptionHandler() override { return handler_; }

 private:
  enum Side { kFill, kStroke };
  template <class T>
  using BothSides = std::array<T, 2>;
  // kAndClip is added to one of the first four.
  enum RenderMode { kFillText, kStrokeText, kFillAndStrokeText, kInvisibleText, kAndClip, kClipText = 7 };

  // The mirror at one "q". Its records are those of the objects last written, so the same record means that nothing
  // differs; of each only the part named is in force.
  struct Level {
    explicit Level(const GOGraphicsState& initial);

    GMatrix matrix;          // as the objects want it
    GMatrix writtenMatrix;   // as the rounded numbers give it
    std::int32_t moves = 0;  // the number of "cm" since the last clip that have only moved it
    std::int32_t clipCount = 0;
    BothSides<GOStateRef<GOColorState>> colors;
    GOStateRef<GOLineState> line;                  // width, cap, join, miter limit and dash
    GOStateRef<GOTextState> spacing;               // all but font and size
    GOStateRef<GOTextState> font;                  // font and size
    GOStateRef<GOTransparencyState> transparency;  // all but the next two
    GInternedName renderingIntent;
    double smoothness;
    double flatness;
    GOStrokeAdjustment strokeAdjustment;
    RenderMode renderMode;
    // Until these were written once, the stream has them from whoever draws it.
    BothSides<bool> colorUnknown = {true, true};
    bool fontUnknown = true;
    bool renderModeUnknown = true;
    bool spacingUnknown = false;
  };

  // What a form that is being written anew takes over from the writer of the content around it.
  struct Invocation {
    const GOForm* form = nullptr;
    bool colourAllowed = true;
    BothSides<bool> inherits = {};
    bool spacingUnknown = false;
    bool inGlyph = false;
  };

  // GOContentWriter.cpp: levels, matrices, clips, marked content.
  Level& Top() { return levels_.back(); }
  bool SaveState();
  void SaveStateForMatrix();
  void RestoreState();
  template <class F>
  void RestoreWhile(F mustGo) {
    while (levels_.size() > 1 && mustGo(Top())) RestoreState();
  }
  bool TopLevelAddsNothing() const;
  void UnwindForObject(const GOElement& element, BothSides<bool> inherits);
  void WriteMatrixChange(const GMatrix& wanted);
  std::int32_t CountClipsInForce(const GOClippingObject* wanted) const;
  void WriteClipChanges(const GOElement& element);
  void WriteClip(GOClippingObject& clip, const GOElement& element, bool inOwnLevel);
  void EnterLayersOf(const GOClippingObject& clip, const GOElement& element);
  void WriteClipShape(GOClippingObject& clip, bool withMarks);
  void WriteClipPath(const GOClipPath& clip);
  void WriteClipTexts(const std::vector<GSharedObject<GOClippingObject>>& texts, bool withMarks);
  void WriteClipOutlines(const GOClippingObject& clip);
  void WritePathData(const GOPathBase& path);
  // With other marks than its own, if some are given.
  void WriteMarkedContentChanges(const GOMarkable& object, const GSharedObject<GOMarkedContentState>& marks = {});
  void LeaveMarks(const GOElement& next);
  void LeaveFieldValue(const GOMarkable* next);
  void WriteMarkedSequenceChanges(const GSharedObject<GOMarkedContentState>& wanted);
  GSharedObject<GOMarkedContentState> GetMarksAroundTextObject(const GOMarkable& text) const;
  void WriteMarkOperands(const GOMarkOperands& operands);
  GOContentOutput& WriteName(GOResource& resource);

  // GOContentWriterState.cpp: the parameters.
  static const GOColor& GetColor(const GOColorState& record, Side side);
  static RenderMode GetRenderMode(const GOLineState& line);
  static bool IsSameSoftMask(const GOTransparencyState& a, const GOTransparencyState& b);
  bool Inherits(const GOElement& element, Side side, const GOColor& color) const;
  void WriteColorChange(Side side, const GOStateRef<GOColorState>& wanted);
  void WriteColorSpace(Side side, GOColorSpaceResource& space, const GOColorSpaceResource* current);
  void WriteLineStateChanges(const GOStateRef<GOLineState>& wanted);
  void WriteFlatnessChange(const GOLineState& wanted);
  void WriteTextStateChanges(const GOStateRef<GOTextState>& wanted);
  void WriteFontChange(const GOStateRef<GOTextState>& wanted);
  void WriteRenderMode(RenderMode wanted);
  void WriteRenderingIntentChange(const GOTransparencyState& wanted);
  void WriteExtGStateChanges(const GOStateRef<GOTransparencyState>& wanted, GOStrokeAdjustment adjustment,
                             BothSides<bool> inherits);
  int GetNewlyGiven(const GOTransparencyState& current, const GOTransparencyState& wanted) const;
  void WriteTransparencyChanges(const GOTransparencyState& current, const GOTransparencyState& wanted);
  void WriteDeviceChanges(const GOTransparencyState& current, const GOTransparencyState& wanted);
  void WriteSoftMaskPreamble(const GOTransparencyState& wanted, BothSides<bool> inherits);
  void WriteInheritedState(GOForm& form, const GOGraphicsState& state, BothSides<bool> colors);
  GOExtGStateResource& GetPendingExtGState();

  // GOContentWriterObjects.cpp.
  void EnterObject(const GOElement& element, BothSides<bool> inherits);
  void WriteObjectPrologue(const GOElement& element, const GOLineState* line = nullptr, BothSides<bool> inherits = {},
                           const GOStateRef<GOColorState>* fill = nullptr);
  template <class Painted>
  void WritePaintPrologue(const Painted& element);
  bool ReopenTextObject(const GOText& text);
  std::optional<double> ContinueLine(const GOText& text);
  void WriteTextBody(const GOTextBase& text, const GMatrix& textMatrix, std::optional<double> advance = {});
  void WriteImagePrologue(const GOImageInterface& image);
  void WriteInlineImageColorSpace(GOColorSpaceResource& space);
  GOStateRef<GOTransparencyState> GetCompositingOf(const GOForm& form);
  void UpdateForm(GOForm& form, BothSides<bool> inherits);

  static Invocation invocation_;

  GOContentOutput output_;
  GOResourceManager& resources_;
  GOProcStrategyGenerator strategy_;
  GOGeneratorExHandler handler_;

  std::vector<Level> levels_;  // the first is where the content starts, and never changes
  std::vector<std::int32_t> objectStarts_;
  std::int32_t lastSaveEnd_ = -1;  // the length of the output while nothing but marks follows the last "q"
  // The length of the output right behind the last text object, or -1 once something follows that can't stand in one.
  std::int32_t lastTextEnd_ = -1;
  // Of that one, if its letters show through others.
  std::uint64_t textObject_ = 0;
  std::int32_t placeInTextObject_ = 0;
  std::int32_t textClosingLength_ = 0;
  GSharedObject<GOMarkedContentState> marksInText_;
  GSharedObject<GOMarkedContentState> marksAroundText_;  // while such a text is being written
  GMatrix textMatrix_;                                   // the last one written
  std::optional<GMatrix> textLine_;  // where a reader takes the current line to begin, once that is needed
  bool matrixSaveTried_ = false;     // for the object being written
  bool movesOften_ = false;          // so that moves are better off in a level of their own
  bool isPage_ = false;
  bool inGlyph_ = false;

  bool colourAllowed_ = true;
  BothSides<bool> mayInherit_ = {true, true};  // whoever draws the content has set the colours that it inherits
  // Many viewers let cells, glyphs and masks start in the text state of the moment in which they are drawn.
  bool startsWithAnySpacing_ = false;
  GSharedObject<GOExtGStateResource> pendingExtGState_;
  std::optional<GOStateRef<GOTransparencyState>> lastMasked_;  // the state for which a mask was last set
  std::int32_t timesMasked_ = 0;                               // for that one, in a row

  GSharedObject<GOClippingObject> clip_;  // of the last object: each level has its first `clipCount` members
  std::unordered_set<const GOClippingObject*> writtenClips_;
  GSharedObject<GOMarkedContentState> markedContent_;
  std::int32_t compatibilityDepth_ = 0;
  std::size_t levelsAroundValue_ = 0;  // 0 outside the mark of a field's value
};
