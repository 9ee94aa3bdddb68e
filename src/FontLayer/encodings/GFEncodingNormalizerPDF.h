#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "FontLayer/encodings/GFCompositeSetup.h"
#include "FontLayer/encodings/GFEncoding.h"

class GFEncodingNormalizerPDF_Base;
class GFEncodingSimple;

// Base of what writes text with given fonts into a PDF. For a text and a font it finds the character codes and an
// encoding that a font dictionary can carry: one that is in use already where possible, else one that is extended or
// made. What comes out goes to OnNormalized, which may refuse it: then nothing was changed.
class GFEncodingNormalizerPDF : public GNonCopyable {
 public:
  enum Mode : std::int32_t { kAutomatic, kSimpleOnly, kCompositeOnly };
  enum FailureReason : std::int32_t { kNoReason, kTextUnreadable, kNotInFont };

  // The manager finds the CMaps; it must outlive the object.
  GFEncodingNormalizerPDF(std::int32_t mode, GFParsedStreamManager* manager);
  virtual ~GFEncodingNormalizerPDF();

  // Ends in exactly one call of OnNormalized or OnNormalizeFailed, unless an exception comes out. `embed` says that the
  // font program will go into the PDF; the source's encoding joins the known ones unless that is to be skipped.
  void Normalize(const GBuffer& text, const GSharedObject<const GEncoding>& sourceEncoding, const GFFont& font,
                 bool embed, bool skipRegistration);
  void NormalizeString(const GString& text, const GFFont& font, bool embed);
  // Makes an encoding known that the PDF uses already.
  void RegisterEncoding(const GSharedObject<const GEncoding>& encoding);
  // 0 for a source that has none.
  static std::int32_t GetTextWritingMode(const GEncoding& sourceEncoding);

 protected:
  // `isChanged` means that an encoding which may be in use got more glyph names or a ToUnicode CMap and has to be
  // written again. False refuses the result.
  virtual bool OnNormalized(const GBuffer& codes, const GSharedObject<const GFEncoding>& encoding, bool isChanged);
  virtual void OnNormalizeFailed() {}
  // Forgets all encodings.
  virtual void Reset();
  // Valid in OnNormalizeFailed.
  std::int32_t GetFailureReason() const { return failureReason_; }

  std::int32_t postScriptMode_, trueTypeMode_;
  bool reusesBuiltIn_ = true;  // encodings on a font's own one
  GFCMapNames cmapNames_;

 private:
  struct KnownEncodings {
    GFFont font;
    bool embed;
    std::vector<GSharedObject<const GFEncoding>> encodings;
  };
  struct FontStrategy {
    GFFont font;
    std::unique_ptr<GFEncodingNormalizerPDF_Base> strategy;
  };

  void ClassifyEncoding(const GFEncoding& encoding, bool& isUsable, bool& isUsableEmbedded) const;
  void ClassifySimple(const GFEncodingSimple& encoding, bool& isUsable, bool& isUsableEmbedded) const;
  std::vector<GSharedObject<const GFEncoding>>& GetKnownEncodings(const GFFont& font, bool embed);
  GFEncodingNormalizerPDF_Base& GetStrategy(const GFFont& font);
  std::unique_ptr<GFEncodingNormalizerPDF_Base> CreateStrategy(const GFFont& font);

  GFParsedStreamManager* manager_;
  std::int32_t failureReason_ = kNoReason;
  std::vector<KnownEncodings> known_;
  std::vector<FontStrategy> strategies_;
};
