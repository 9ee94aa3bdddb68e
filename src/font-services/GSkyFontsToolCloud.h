#pragma once

#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "FontLayer/fonts/GFFont.h"
#include "font-services/GSkyFontsTool.h"
#include "font-services/client/MFSConnection.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAStream.h"

class GLngMessage;
class GrReportDatabase;

// The account at the font service by which one document gets its fonts: it connects when the first one is wanted. What
// the document uses is paid for when it is saved; until then it can be taken back. Everything else is never paid for.
class GSkyFontsToolCloud final : public GSkyFontsTool {
 public:
  GSkyFontsToolCloud(const GADoc& doc, const GString& token, const GString& applicationID)
      : doc_(doc), token_(token), applicationID_(applicationID) {}

  // What failed before is tried again.
  void BeginRun();

  std::int32_t DownloadFont(const GOFontResource& font, GFFont& program) override;
  GString GetErrorText(std::int32_t code) const override;
  void RegisterReplacement(const GFFont& program, const GSharedObject<GOFontResource>& replacement,
                           const GSkyFontsLogContext& context) override;

  bool HasUnpurchasedFonts() const { return !replacements_.empty(); }
  // The downloaded fonts that the document would be saved with, by the service's identifiers.
  std::set<std::string> FindUsedFonts() const;
  // Pays for these, and gives the others back. Throws a GSkyFontsException when it could not; all is then as before.
  void Purchase(const std::set<std::string>& used);
  // Whether the pages show any of them: not only what a scan says.
  bool ShowsUnpurchasedFonts() const;
  // Gives the document its old fonts back. In the database, where there is one, the fonts then failed for this reason.
  // Throws a GSkyFontsException when one stays.
  void Revert(GODocument& document, GrReportDatabase* database, const GLngMessage& reason);

 private:
  struct Answer {
    std::int32_t code = 0;
    std::string identifier;
    GFFont program;
  };
  struct Replacement {
    std::string identifier;
    GString name;  // of the program
    GSharedObject<GOFontResource> font;
    GAStream subset;
    GFFont marked;  // the subset; it must not be read anew without its mark
    GSkyFontsLogContext context;
  };
  enum class Wanted { kTrueType, kType1, kCIDType1, kNothing };

  static Wanted GetWantedProgram(const GOFontResource& font);
  static bool IsUsable(const GFFont& program, Wanted wanted);
  Answer Download(const std::string& name, Wanted wanted);
  std::int32_t Connect();
  // What the request answers; in a new session where the old one has ended.
  template <class Request>
  std::int32_t Ask(Request request);
  std::int32_t Pay(const std::set<std::string>& used);
  static const Replacement* FindOriginal(const std::vector<const Replacement*>& fonts, const GADict& copy);
  void ReportLoss(GrReportDatabase& database, const GLngMessage& reason) const;

  GADoc doc_;
  GString token_, applicationID_;
  std::unique_ptr<MonotypeMFS::Connection> connection_;
  std::unordered_map<std::string, Answer> answers_;  // by format and name
  std::vector<Replacement> replacements_;
};
