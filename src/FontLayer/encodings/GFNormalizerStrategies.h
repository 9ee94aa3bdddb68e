#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "FontLayer/encodings/GFCompositeSetup.h"
#include "FontLayer/encodings/GFEncodingNormalizerPDF.h"
#include "FontLayer/encodings/GFToUnicodeWriter.h"

// How the normaliser writes texts with one font when no known encoding can. Every success is pending until Commit or
// Rollback.
class GFEncodingNormalizerPDF_Base {
 public:
  struct Result {
    GBuffer codes;
    GSharedObject<const GFEncoding> encoding;
    bool isChanged = false;
    std::int32_t reason = GFEncodingNormalizerPDF::kNoReason;  // of a failure
  };

  explicit GFEncodingNormalizerPDF_Base(const GFFont& font) : font_(font) {}
  virtual ~GFEncodingNormalizerPDF_Base() = default;

  // True when the codes hold the whole text. Leaves nothing pending when it fails.
  virtual bool Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool embed, Result& result) = 0;
  virtual void Commit() {}
  virtual void Rollback() {}

  // Throws a GFException when there is none.
  const GFFont& GetFont() const;

 private:
  GFFont font_;
};

// For fonts that no PDF can use.
class GFEncodingNormalizerPDF_Failing final : public GFEncodingNormalizerPDF_Base {
 public:
  GFEncodingNormalizerPDF_Failing() : GFEncodingNormalizerPDF_Base(GFFont()) {}
  bool Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool embed, Result& result) override;
};

// One encoding for each direction of writing, which never changes.
class GFEncodingNormalizerPDF_Single final : public GFEncodingNormalizerPDF_Base {
 public:
  GFEncodingNormalizerPDF_Single(const GFFont& font, bool useComposite, GFParsedStreamManager* manager,
                                 const GFCMapNames& cmapNames)
      : GFEncodingNormalizerPDF_Base(font), useComposite_(useComposite), manager_(manager), cmapNames_(cmapNames) {}
  bool Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool embed, Result& result) override;

 private:
  GSharedObject<const GFEncoding> GetEncoding(const GEncoding& sourceEncoding, bool embed);

  struct Entry {
    std::int32_t writingMode;
    bool embed;
    GSharedObject<const GFEncoding> encoding;  // none when it could not be made
  };
  bool useComposite_;
  GFParsedStreamManager* manager_;
  const GFCMapNames& cmapNames_;
  std::vector<Entry> encodings_;
};

// Composite encodings, one for each CMap that texts needed.
class GFEncodingNormalizerPDF_Composite final : public GFEncodingNormalizerPDF_Base {
 public:
  GFEncodingNormalizerPDF_Composite(const GFFont& font, GFParsedStreamManager* manager, const GFCMapNames& cmapNames)
      : GFEncodingNormalizerPDF_Base(font), manager_(manager), cmapNames_(cmapNames) {}
  bool Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool embed, Result& result) override;
  // None when the font cannot be used with that CMap.
  GSharedObject<GFEncodingComposite> GetEncodingForCMap(const GFCMapCID& cmap, bool embed);

 private:
  struct Entry {
    GFCMapCID cmap;
    bool embed;
    GSharedObject<GFEncodingComposite> encoding;
  };
  GFParsedStreamManager* manager_;
  const GFCMapNames& cmapNames_;
  std::vector<Entry> encodings_;
};

// Simple encodings of its own, which get the glyph names of new texts at codes that no accepted text uses. A full one
// is followed by another.
class GFEncodingNormalizerPDF_Simple final : public GFEncodingNormalizerPDF_Base {
 public:
  explicit GFEncodingNormalizerPDF_Simple(const GFFont& font);
  ~GFEncodingNormalizerPDF_Simple() override;
  bool Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool embed, Result& result) override;
  void Commit() override;
  void Rollback() override;

 private:
  struct PrivateEncodingRecord;
  using CodeName = std::pair<std::uint8_t, GBuffer>;

  // The names of the text's glyphs in the font; the reason when some are missing.
  std::int32_t CollectGlyphNames(const GBuffer& text, const GEncoding& sourceEncoding, std::vector<GBuffer>& names);
  // Codes for the names that the record's encoding lacks.
  static bool AssignCodes(const PrivateEncodingRecord& record, const std::vector<GBuffer>& names,
                          std::vector<CodeName>& assignments);
  void SetTarget(PrivateEncodingRecord& record);
  bool Extend(PrivateEncodingRecord& record);
  PrivateEncodingRecord* FindTarget();
  PrivateEncodingRecord& AddRecord();
  bool HasOtherText(const GBuffer& name) const;
  void CheckNamesWithoutMeaning(PrivateEncodingRecord& record);

  std::vector<std::unique_ptr<PrivateEncodingRecord>> records_;  // oldest first
  GFTextsByGlyphName texts_;                                     // as copies of the font told them
  // What is pending.
  PrivateEncodingRecord* target_ = nullptr;
  std::vector<GBuffer> names_;           // of the text's glyphs
  GBuffer codes_;                        // of the text
  std::vector<CodeName> previousNames_;  // the differences of the codes that got other names; empty for none
  bool isToUnicodeAdded_ = false, hasNewTexts_ = false;
  GFCMapUnicode previousToUnicode_;
};

// Simple encodings while they do, composite ones else and for vertical text.
class GFEncodingNormalizerPDF_PreferSToC final : public GFEncodingNormalizerPDF_Base {
 public:
  GFEncodingNormalizerPDF_PreferSToC(const GFFont& font, GFParsedStreamManager* manager, const GFCMapNames& cmapNames)
      : GFEncodingNormalizerPDF_Base(font), simple_(font), composite_(font, manager, cmapNames) {}
  bool Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool embed, Result& result) override;
  void Commit() override;
  void Rollback() override;

 private:
  GFEncodingNormalizerPDF_Base* active_ = nullptr;  // what holds the pending result
  GFEncodingNormalizerPDF_Simple simple_;
  GFEncodingNormalizerPDF_Composite composite_;
};

// A simple encoding for a font that stays outside the PDF, composite ones for an embedded one.
class GFEncodingNormalizerPDF_SUnEmbCEmb final : public GFEncodingNormalizerPDF_Base {
 public:
  GFEncodingNormalizerPDF_SUnEmbCEmb(const GFFont& font, GFParsedStreamManager* manager, const GFCMapNames& cmapNames)
      : GFEncodingNormalizerPDF_Base(font),
        single_(font, false, manager, cmapNames),
        composite_(font, manager, cmapNames) {}
  bool Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool embed, Result& result) override;

 private:
  GFEncodingNormalizerPDF_Single single_;
  GFEncodingNormalizerPDF_Composite composite_;
};
