#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/core/GOHostCallbacks.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"

class GODocument;

inline const GText kGSkyFontsNotDownloaded{4310093,
                                           "Could not download font %[]FontName% from Monotype Baseline platform: "
                                           "%Reason%"};

// What the report said about a font that was downloaded, for taking it back.
struct GSkyFontsLogContext {
  std::int32_t visitorID;
  std::int32_t message;
  GSharedObject<GOFontResource> oldFont;
  bool isShown;  // by a text that is painted
};

// The font service as one document's fixes see it.
class GSkyFontsTool {
 public:
  static constexpr std::int32_t kDownloaded = 0;

  virtual ~GSkyFontsTool() = default;
  // A program for the font; or the service's code for why there is none.
  virtual std::int32_t DownloadFont(const GOFontResource& font, GFFont& program) = 0;
  virtual GString GetErrorText(std::int32_t code) const = 0;
  // The replacement now holds a subset of the program, which is to be paid for.
  virtual void RegisterReplacement(const GFFont& program, const GSharedObject<GOFontResource>& replacement,
                                   const GSkyFontsLogContext& context) = 0;
};

// Hands out the tools, and owns them. While none is installed, fonts are looked for on this machine alone.
class GSkyFontsToolSource : public GOHostCallback<GSkyFontsToolSource> {
 public:
  // Null when the service is not set up.
  virtual GSkyFontsTool* GetTool(GODocument& document, bool create) = 0;
};
