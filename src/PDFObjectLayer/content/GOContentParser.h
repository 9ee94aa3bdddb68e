#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/content/GOContentLexer.h"
#include "PDFObjectLayer/content/GOOperandStack.h"
#include "PDFObjectLayer/content/GOPathBuilder.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

class GOContent;
class GOContentObject;
class GOInlineImage;
class GOMarkedContentProperty;
class GOResourceManager;

// Reads content streams into the objects of a content: it follows the graphics state, and makes one object for each
// operator that paints. It borrows all it is given, and serves one call of Parse:
//   GOContentParser().Parse(streams, *GetResourceManager(), *content_);
class GOContentParser final : GNonCopyable {
 public:
  GOContentParser();
  ~GOContentParser();

  // The content starts in its owner's initial state. Afterwards it is complete, has its Default spaces, is not
  // modified, and tracks changes. Neither is the document modified. A failure (GOSimpleException 1110000 to 1111006,
  // those of filters and resources, the user's abort) passes on, and leaves the content incomplete with the objects
  // read so far.
  void Parse(const GTable<GAStream>& streams, GOResourceManager& resources, GOContent& content);

  // For the parser of text objects.

  // Strings and numbers are pushed here before it sees their operator.
  GOOperandStack& GetOperands() { return operands_; }
  void CheckOperands(std::size_t numbers, std::size_t strings) const { operands_.Check(numbers, strings); }
  // Valid until the next operator.
  GOGraphicsState& GetCurrentState() { return levels_.back().state; }
  // The rendering mode adds text to the clip.
  bool GetTextClipMode() const { return levels_.back().textClip; }
  // In a Pattern space, until a pattern is named.
  bool FillsNothing() const { return levels_.back().colors[kFilling].paintsNothing; }
  bool StrokesNothing() const { return levels_.back().colors[kStroking].paintsNothing; }
  // Objects are visited as they are added, and gone afterwards.
  bool IsProcessOnce() const { return processOnce_; }
  // Into the content, with the marked content and the compatibility sections that are open. The user may cancel here.
  void AddObject(std::unique_ptr<GOContentObject> object);
  // The marked content alone, for clips.
  void StampMarkedContent(GOContentObject& object);
  // Narrows the clip of the current state.
  void AttachClip(const GSharedObject<GOClippingObject>& clip);
  // Something was painted: a form remembers when that happens in a colour that it has not set itself.
  void NoteColorUse(bool filled, bool stroked);

 private:
  enum Side { kFilling, kStroking, kSideCount };
  // What "q" saves.
  struct Level {
    struct Color {
      bool isPattern = false;
      bool paintsNothing = false;
      GOColorSpaceRef patternSpace = {};  // [/Pattern base]
    };
    GOGraphicsState state;
    std::array<Color, kSideCount> colors = {};
    bool textClip = false;
  };
  struct Sequence {
    GSharedObject<GOMarkedContentState> state;
    bool used = false;
  };
  // A colour operator, and the record that it led to.
  struct RecentColor {
    static constexpr std::size_t kMostComponents = 4;
    Side side;
    const GOColorSpaceResource* space;
    std::size_t count;
    std::array<double, kMostComponents> components;
    GOStateRef<GOColorState> record;
  };

  void ReadTokens();
  // False when it holds what no operator takes.
  bool ReadArray();
  void Execute(GOContentTokenKind token);
  void UnknownOperator();
  void CopySyntaxIssues();
  GInternedName PopName() { return GInternedName(operands_.PopString()); }

  // The graphics state.
  Level CreateInitialLevel() const;
  void Save();
  void Restore();
  void SetLineParameter(GOContentTokenKind token);
  void SetDash();
  void SetTextParameter(GOContentTokenKind token);
  void SetTextRenderMode();
  static const GOColor& GetColor(const GOColorState& record, Side side);
  void SetColor(Side side, const GOColorSpaceRef& space, std::span<const double> components);
  const GOColorSpaceRef& GetDeviceSpace(std::size_t components);
  void SetDeviceColor(Side side, std::size_t components);
  void SetColorSpace(Side side);
  void SetColorComponents(Side side);
  void SetPattern(Side side);
  bool NoteSpaceUse(Side side);

  // Paths.
  void AddSegment(GOContentTokenKind token);
  void SetPaintMode(bool stroked, GOFillMode fill);
  void EndPath(bool stroked, GOFillMode fill);

  // Other objects.
  template <class F>
  void TakeTagWithProperties(F use);
  void BeginSequence(const GSharedObject<GOMarkedContentProperty>& property);
  void EndSequence();
  void ExecuteMark(GOContentTokenKind token);
  void PlaceXObject();
  void PlaceShading();
  void PlacePostScript();
  void PlaceInlineImage();
  void SetGlyphMetrics(bool withBox);
  // An empty handle for a token that begins no value.
  GAObject ParseInlineValue(GOContentTokenKind token, const GADoc& doc, std::int32_t depth);
  // Up to the end marker; false when the content ends first.
  bool ParseInlineDictionary(const GADict& dict, GOContentTokenKind endMarker, std::int32_t depth);
  void ParseInlineArray(const GAArray& array, std::int32_t depth);
  void ParseInlineImageData(GOInlineImage& image);

  GOContent* content_ = nullptr;
  GOResourceManager* resources_ = nullptr;
  GOContentLexer* lexer_ = nullptr;
  bool processOnce_ = false;
  GOOperandStack operands_;
  GADict pendingDictionary_;  // waits for BDC or DP
  bool dictionarySinceOperator_ = false;
  std::optional<GOGraphicsState> initialState_;
  std::vector<Level> levels_;
  std::vector<Sequence> sequences_;  // those that are open
  std::size_t deepSequenceEntries_ = 0;
  std::int32_t compatibilityDepth_ = 0;
  bool inTextObject_ = false;
  GOPathBuilder path_;
  GOFillMode pendingClip_ = kGONoFill;
  std::array<bool, kSideCount> inheritedColorUse_ = {};
  std::array<bool, kSideCount> inheritedSpaceUse_ = {};
  std::int32_t addedSinceYield_ = 0;

  // Records that objects can share.
  std::vector<RecentColor> recentColors_;
  std::size_t nextRecentColor_ = 0;
  std::array<std::optional<GOStateRef<GOLineState>>, 6> paintModes_;  // one line state, in each way of painting
  GOColorSpaceRef deviceGray_, deviceRGB_, deviceCMYK_;
};
