/*
 * Gets fonts from the service for one document, records where they went, and in the end pays for
 * them or takes them out again. DownloadFont caches an answer for each format and name;
 * RegisterReplacement ties a downloaded program to the font object that took it over, and Purchase
 * and Revert work from that list. Requests whose failure matters go through Ask, which renews an
 * ended session once. Programs in the document are recognized by their decoded bytes, since copies
 * of a font are separate objects.
 */
#include "font-services/GSkyFontsToolCloud.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/fonts/GFSFNT.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "font-services/GSkyFontsException.h"
#include "font-services/GSkyFontsFindings.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

const GInternedName* const kProgramKeys[] = {&"FontFile"_name, &"FontFile2"_name, &"FontFile3"_name};

// The part of a composite font, or the font itself.
GADict GetProgramHolder(const GADict& font) {
  // A composite font has its descriptor in its descendant, a simple font in its own dictionary.
  const GAObject parts = font.Get("DescendantFonts"_name);
  const GAObject part = parts.Is(kGAArray) ? GAArray::FromObject(parts).GetAt(0) : GAObject();
  return part.Is(kGADict) ? GADict::FromObject(part) : font;
}

// Looks for font programs in all that a save would write, and for what leads to them. Other fixes copy fonts together
// with their programs, so these are known by what they hold.
class ProgramFinder final : public GAVisitor {
 public:
  ProgramFinder(const GADoc& doc, const std::unordered_set<GAObject>& wanted) {
    // Filled before the traversal, as VisitDict compares with it. The empty string stands for a
    // program that is missing or unreadable; once it is erased, such a program matches nothing.
    for (const GAObject& program : wanted) wanted_.insert(GetContent(program));
    wanted_.erase(std::string());
    GADeepProcessingStrategy everything;
    doc.GetTrailer().Traverse(*this, everything);
  }
  bool Found(const GAObject& program) const { return found_.count(GetContent(program)) > 0; }
  bool FoundAny() const { return !found_.empty(); }
  // The fonts with these programs.
  std::vector<GADict> GetFonts() const {
    std::unordered_set<GAObject> descriptors;
    for (const auto& [descriptor, key] : places_) descriptors.insert(descriptor);
    std::vector<GADict> fonts;
    for (const GADict& font : fonts_) {
      // Matched after the traversal, because a font may be visited before its descriptor.
      if (descriptors.count(GetProgramHolder(font).Get("FontDescriptor"_name))) fonts.push_back(font);
    }
    return fonts;
  }
  void RemoveAll() const {
    // Works on the places noted earlier, so no dictionary changes while the document is being
    // walked.
    for (const auto& [descriptor, key] : places_) descriptor.Remove(*key);
  }

 private:
  // Nothing for what is damaged, or no stream.
  static std::string GetContent(const GAObject& program) {
    GBuffer content;
    const auto read = [&] { GAStream::FromObject(program).GetDecodedData(content); };
    return program.Is(kGAStream) && GTry(read) ? content.ToStdString() : std::string();
  }
  void VisitDict(const GADict& dict) override {
    if (GAIsName(dict.Get("Type"_name), "Font"_name)) fonts_.push_back(dict);
    for (const GInternedName* key : kProgramKeys) {
      if (!dict.Contains(*key)) continue;
      std::string content = GetContent(dict.Get(*key));
      if (!wanted_.count(content)) continue;
      places_.emplace_back(dict, key);
      found_.insert(std::move(content));
    }
  }

  std::set<std::string> wanted_, found_;
  std::vector<std::pair<GADict, const GInternedName*>> places_;
  std::vector<GADict> fonts_;
};

// For codes that leave them to a descriptor with other ones.
void WriteMissingWidths(const GADict& font, const GADict& old) {
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  // Once TakeBack restores the old descriptor, a code outside FirstChar to LastChar would get the
  // old MissingWidth. If that is 0 and the present one 500, such a code would shrink from 500 to
  // 0, so all 256 widths are written out. This must happen while the font still has its present
  // descriptor.
  const auto now = factory.GetFontResource<GOSimpleFontResource>(font);
  const auto before = factory.GetFontResource<GOSimpleFontResource>(old);
  if (!now || !before || now->GetMissingWidth() == before->GetMissingWidth()) return;
  const GAArray widths(font.GetDoc(), kGAIndirect);
  for (int code = 0; code <= UINT8_MAX; ++code)
    widths.Append(GANumber(font.GetDoc(), now->GetWidth(static_cast<std::uint8_t>(code))));
  font.Put("FirstChar"_name, GANumber(font.GetDoc(), 0));
  font.Put("LastChar"_name, GANumber(font.GetDoc(), UINT8_MAX));
  font.Put("Widths"_name, widths);
}

// Whether a fix has changed the widths of a font that stated none, as the standard fonts do.
bool HasNewWidths(const GADict& font, const GADict& old) {
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  const auto now = factory.GetFontResource<GOSimpleFontResource>(font);
  const auto before = factory.GetFontResource<GOSimpleFontResource>(old);
  if (!now || !before || !font.Contains("Widths"_name)) return false;
  for (int i = 0; i <= UINT8_MAX; ++i) {
    const auto code = static_cast<std::uint8_t>(i);
    const double width = before->GetWidth(code);
    // Codes that had no width are skipped, and less than one unit is ignored: 600 to 600.4 is no
    // change, 600 to 601 is one.
    if (width > 0 && std::fabs(now->GetWidth(code) - width) >= 1) return true;
  }
  return false;
}

// All entries of the old dictionary, but these as they are now.
void TakeBack(const GADict& dict, const GADict& old, std::initializer_list<GInternedName> kept) {
  std::vector<std::pair<GInternedName, GAObject>> now;
  // Read before the copy overwrites them. An absent key is kept as a null object, so that an entry
  // which only the old dictionary has is dealt with too.
  for (const GInternedName& key : kept) now.emplace_back(key, dict.Contains(key) ? dict.Get(key) : GAObject());
  GAShallowCloneStrategy strategy;
  GACopyDictEntries(old, dict, strategy);
  for (const auto& [key, value] : now) GOSetFontEntry(dict, key, value);
}

// Texts have been fitted to the widths that the font has now, and their characters are their own: pages of merged
// documents have fonts that are alike but for these.
void BecomeOldFont(const GADict& font, const GADict& old) {
  // The font keeps its DescendantFonts and so goes on pointing at the same descendant object,
  // which is restored by itself. The widths of a composite font are in the descendant, ToUnicode
  // in the font.
  if (const GADict part = GetProgramHolder(font); part != font) {
    TakeBack(part, GetProgramHolder(old), {"W"_name, "DW"_name, "W2"_name, "DW2"_name});
    TakeBack(font, old, {"DescendantFonts"_name, "ToUnicode"_name});
  } else if (old.Contains("Widths"_name) || HasNewWidths(font, old)) {
    WriteMissingWidths(font, old);
    TakeBack(font, old, {"FirstChar"_name, "LastChar"_name, "Widths"_name, "ToUnicode"_name});
  } else {
    // The old font stated no widths and they have not changed, so there are none to keep.
    TakeBack(font, old, {"ToUnicode"_name});
  }
}

GAStream GetProgramStream(const GOFontResource& font) {
  GAStream stream;
  return font.GetFontFile(stream) ? stream : GAStream();
}

// Set on the downloaded program and on the subset embedded from it, so both carry the same mark.
constexpr std::int32_t kUnpaid = GFFont::kOwnOrigin | GFFont::kPurchased | GFFont::kDownloadPending;

// Later fixes of the run ask the program of a font whether they may take its outlines.
GFFont MarkAsUnpaid(const GAStream& subset) {
  GFFont font;
  // A subset that cannot be decoded or parsed is no reason to fail: the replacement is recorded
  // all the same.
  GTry([&] {
    GBuffer data;
    subset.GetDecodedData(data);
    GMemoryInStream stream(data);
    font = GFFont(stream, kUnpaid);
    GOObjectFactory::GetInstance()->RegisterEmbeddedFont(subset, font);
  });
  return font;
}

}  // namespace

void GSkyFontsToolCloud::BeginRun() {
  // Only failures are forgotten. Downloaded programs stay and need no second transfer.
  if (connection_ && connection_->GetStatus() != MonotypeMFS::kSuccess) connection_.reset();
  std::erase_if(answers_, [](const auto& answer) { return answer.second.code != kDownloaded; });
}

std::int32_t GSkyFontsToolCloud::Connect() {
  if (!connection_) {
    connection_ =
        std::make_unique<MonotypeMFS::Connection>(applicationID_.ToUTF8(), token_.ToUTF8(), SkyFontsServiceURL());
    // No job is open yet, so this sends nothing: the reason is stored and goes out when the job
    // starts.
    connection_->UpdateJobPrivateData(MonotypeMFS::kPurchase, "");
  }
  return connection_->GetStatus();
}

template <class Request>
std::int32_t GSkyFontsToolCloud::Ask(Request request) {
  Connect();  // a new run has forgotten a session that failed
  const std::int32_t status = request();
  // There is one renewal at most. The request runs again from its beginning and must reach the
  // session through connection_, since the old object is gone. The new session starts without a
  // job.
  if (status != MonotypeMFS::kNotAuthorized) return status;
  connection_.reset();
  const std::int32_t renewed = Connect();
  return renewed == MonotypeMFS::kSuccess ? request() : renewed;
}

GSkyFontsToolCloud::Wanted GSkyFontsToolCloud::GetWantedProgram(const GOFontResource& font) {
  switch (font.GetFontKind()) {
    case GOFontResource::kTrueType:
      return Wanted::kTrueType;
    case GOFontResource::kType1:
    case GOFontResource::kMultipleMaster:
      return Wanted::kType1;
    case GOFontResource::kType0: {
      // The descendant decides: CIDFontType2 needs TrueType outlines, anything else a CID-keyed
      // Type 1 program.
      const GADict descendant = static_cast<const GOType0FontResource&>(font).GetDescendantFont();
      return GAIsName(descendant.Get("Subtype"_name), "CIDFontType2"_name) ? Wanted::kTrueType : Wanted::kCIDType1;
    }
    default:
      return Wanted::kNothing;
  }
}

bool GSkyFontsToolCloud::IsUsable(const GFFont& program, Wanted wanted) {
  if (wanted == Wanted::kTrueType) return GFFontTrueType::CanHold(program);
  // A program with a character collection is refused for a simple font, and one without it for a
  // composite font. The last branch covers programs of neither format, which isType1 rejects
  // below.
  const bool hasCIDs = GFFontCFF::CanHold(program)     ? GFFontCFF(program).GetCharacterCollection()
                       : GFFontType1::CanHold(program) ? GFFontType1(program).GetCharacterCollection()
                                                       : wanted != Wanted::kCIDType1;
  const bool isType1 = GFFontCFF::CanHold(program) || GFFontType1::CanHold(program);
  return isType1 && hasCIDs == (wanted == Wanted::kCIDType1);
}

std::int32_t GSkyFontsToolCloud::DownloadFont(const GOFontResource& font, GFFont& program) {
  const Wanted wanted = GetWantedProgram(font);
  const std::string name = font.GetDisplayName().ToUTF8();
  // Checked before Connect, so a font that cannot be asked for opens no session.
  if (wanted == Wanted::kNothing || name.empty()) return kSkyFontsNoSuchFont;
  if (const std::int32_t status = Connect(); status != MonotypeMFS::kSuccess) return SkyFontsMapStatus(status);

  // The format is one leading digit, so one name can have several answers: Demo is 0Demo as
  // TrueType and 1Demo as Type 1.
  const std::string key = std::to_string(static_cast<int>(wanted)) + name;
  auto known = answers_.find(key);
  if (known == answers_.end()) {
    known = answers_.emplace(key, Download(name, wanted)).first;
  } else if (known->second.code == kDownloaded) {
    // The job may have been closed, or the session renewed, since the download. The cached program
    // is then entered in the present job; if it is still listed there, no request is made.
    const std::int32_t status = Ask([&] { return connection_->AddFontToJob(known->second.identifier); });
    if (status != MonotypeMFS::kSuccess) return SkyFontsMapStatus(status);
  }
  program = known->second.program;
  return known->second.code;
}

GSkyFontsToolCloud::Answer GSkyFontsToolCloud::Download(const std::string& name, Wanted wanted) {
  using namespace MonotypeMFS;
  const FontFormat format = wanted == Wanted::kTrueType   ? MonotypeMFS::kTrueType
                            : wanted == Wanted::kCIDType1 ? MonotypeMFS::kCIDType1
                                                          : MonotypeMFS::kType1;
  std::vector<std::string> found;
  std::int32_t status = Ask([&] { return connection_->FindFontByName(name, 1, found, format, kNormalized); });
  if (status == kUnsupportedFormat || (status == kSuccess && found.empty())) status = kNoSuchFont;
  std::string data;
  if (status == kSuccess) status = Ask([&] { return connection_->DownloadFont(found[0], data); });
  if (status != kSuccess) return {SkyFontsMapStatus(status), {}, {}};
  try {
    GMemoryInStream stream{GBuffer(data)};
    GFFont program(stream, kUnpaid);
    // Parsing is not enough: the kind has to fit the font, and the data must be whole. A program
    // that fails any of this, or throws while being read, ends at the removal below.
    if (IsUsable(program, wanted) && !GFSFNT(data).IsCutOff()) return {kDownloaded, found[0], program};
  } catch (const GException&) {
  }
  // The download has put the font in the job, so it has to come out again. The result can be
  // ignored, as Pay removes what is not used.
  connection_->RemoveFontFromJob(found[0], kUnusableFont, "");
  return {kSkyFontsNoSuchFont, {}, {}};
}

GString GSkyFontsToolCloud::GetErrorText(std::int32_t code) const { return SkyFontsErrorText(code).ToString(); }

void GSkyFontsToolCloud::RegisterReplacement(const GFFont& program, const GSharedObject<GOFontResource>& replacement,
                                             const GSkyFontsLogContext& context) {
  for (const auto& [key, answer] : answers_) {
    // Matched by the identity of the implementation object, so the program has to share it with
    // the one that DownloadFont gave out. Any other is not recorded.
    if (answer.code == kDownloaded && answer.program.GetImp() == program.GetImp()) {
      std::string name;
      program.GetPostScriptName(name);
      // ABCDEF+Demo becomes Demo, the name by which ReportLoss retracts the finding.
      GBuffer bare = GBuffer::FromStdString(name);
      const GAStream subset = GetProgramStream(*replacement);
      replacements_.push_back({answer.identifier, GString::FromUTF8(GOStripSubsetPrefix(bare).View()), replacement,
                               subset, MarkAsUnpaid(subset), context});
      return;
    }
  }
}

std::set<std::string> GSkyFontsToolCloud::FindUsedFonts() const {
  std::unordered_set<GAObject> programs;
  for (const Replacement& replacement : replacements_) {
    // Both are sought: the subset as it was registered, which may live on in copies, and what the
    // font holds now, in case a later fix has changed it.
    programs.insert(replacement.subset);
    programs.insert(GetProgramStream(*replacement.font));
  }
  const ProgramFinder finder(doc_, std::move(programs));
  std::set<std::string> used;
  for (const Replacement& replacement : replacements_) {
    if (finder.Found(replacement.subset) || finder.Found(GetProgramStream(*replacement.font)))
      used.insert(replacement.identifier);
  }
  return used;
}

std::int32_t GSkyFontsToolCloud::Pay(const std::set<std::string>& used) {
  std::int32_t status = MonotypeMFS::kSuccess;
  // A copy, as RemoveFontFromJob erases from the job's own set. With A and B in the job and B and
  // C used, A is removed, B needs no request, C is added, and the job closes with B and C. After a
  // failure nothing more is sent, so a job with the wrong fonts is not closed.
  const std::set<std::string> listed = connection_->GetJob().fonts;
  for (const std::string& font : listed) {
    if (status == MonotypeMFS::kSuccess && !used.count(font))
      status = connection_->RemoveFontFromJob(font, MonotypeMFS::kUnusedFont, "");
  }
  for (const std::string& font : used) {
    if (status == MonotypeMFS::kSuccess) status = connection_->AddFontToJob(font);
  }
  return status == MonotypeMFS::kSuccess ? connection_->CloseJob() : status;
}

void GSkyFontsToolCloud::Purchase(const std::set<std::string>& used) {
  if (used.empty()) {  // the texts are gone, and nothing is owed
    // The destructor of the connection cancels the open job.
    connection_.reset();
    replacements_.clear();
    return;
  }
  // Pay is repeated as a whole, so that a renewed session lists every used font in its new job. On
  // failure the replacements stay, for another Purchase or a Revert.
  const std::int32_t status = Ask([&] { return Pay(used); });
  if (status != MonotypeMFS::kSuccess) throw GSkyFontsException(SkyFontsMapStatus(status));
  replacements_.clear();
  // Paid for is paid for: this only prepares the next job.
  connection_->UpdateJobPrivateData(MonotypeMFS::kPurchase, "");
}

bool GSkyFontsToolCloud::ShowsUnpurchasedFonts() const {
  return std::any_of(replacements_.begin(), replacements_.end(),
                     [](const Replacement& replacement) { return replacement.context.isShown; });
}

// By its name and encoding.
const GSkyFontsToolCloud::Replacement* GSkyFontsToolCloud::FindOriginal(const std::vector<const Replacement*>& fonts,
                                                                        const GADict& copy) {
  const Replacement* original = nullptr;
  for (const Replacement* const replacement : fonts) {
    const GADict font = replacement->font->GetDictionary();
    const auto isSame = [&](const GInternedName& key) { return font.Get(key).IsEquivalent(copy.Get(key)); };
    if (!isSame("Subtype"_name) || !isSame("BaseFont"_name)) continue;
    // An equal encoding decides at once; otherwise the first font with the same Subtype and
    // BaseFont serves. Null means that there is none.
    if (isSame("Encoding"_name)) return replacement;
    if (!original) original = replacement;
  }
  return original;
}

// The fonts may have come in an earlier run, whose report the host has read.
void GSkyFontsToolCloud::ReportLoss(GrReportDatabase& database, const GLngMessage& reason) const {
  std::map<std::pair<std::int32_t, std::string>, bool> isRetracted;
  std::map<std::string, const Replacement*> others;  // by the name of the old font
  for (const Replacement& replacement : replacements_) {
    const GSkyFontsLogContext& context = replacement.context;
    // Each pair of visitor and name is retracted once, however many replacements share it; the
    // later ones reuse the result.
    const auto [told, isNew] = isRetracted.try_emplace({context.visitorID, replacement.name.ToUTF8()});
    if (isNew) told->second = GSkyFontsRetractFinding(database, doc_, context, replacement.name, reason);
    if (!told->second) others.try_emplace(context.oldFont->GetFontName(true).ToUTF8(), &replacement);
  }
  // Spares the walk through the document when there is nothing left to report.
  if (others.empty()) return;
  const std::set<std::string> used = FindUsedFonts();
  std::uint32_t number = 0;
  for (const auto& [name, replacement] : others) {
    // A font that is no longer in the document is no loss. Numbers run from 1 without gaps, as
    // only reported fonts take one.
    if (used.count(replacement->identifier))
      GSkyFontsReportLoss(database, doc_, replacement->context, ++number, reason);
  }
}

void GSkyFontsToolCloud::Revert(GODocument& document, GrReportDatabase* database, const GLngMessage& reason) {
  try {
    // The report comes first: ReportLoss looks for downloaded programs that are still in the
    // document.
    if (database) ReportLoss(*database, reason);
    std::unordered_set<GAObject> programs;
    for (const Replacement& replacement : replacements_) {
      programs.insert(replacement.subset);
      programs.insert(GetProgramStream(*replacement.font));
    }
    programs.erase(GAObject());
    // Other fixes may have made copies of the fonts meanwhile. Merged documents have one font thousands of times.
    std::unordered_set<GAObject> own;
    std::vector<const Replacement*> distinct;
    for (const Replacement& replacement : replacements_) {
      const GADict font = replacement.font->GetDictionary();
      own.insert(font);
      // Keeps one replacement for each Subtype, BaseFont and Encoding: a thousand alike give one
      // entry, which keeps the search for each copy short. FindOriginal may settle for another
      // encoding, so that is compared again.
      const Replacement* const known = FindOriginal(distinct, font);
      if (!known || !known->font->GetDictionary().Get("Encoding"_name).IsEquivalent(font.Get("Encoding"_name)))
        distinct.push_back(&replacement);
    }
    // Copies go before the registered fonts: FindOriginal compares them with the dictionaries of
    // the replacements, which the next loop turns back into the old fonts.
    for (const GADict& copy : ProgramFinder(doc_, programs).GetFonts()) {
      if (own.count(copy)) continue;
      if (const Replacement* const original = FindOriginal(distinct, copy))
        BecomeOldFont(copy, original->context.oldFont->GetDictionary());
    }
    for (const Replacement& replacement : replacements_) {
      // The texts keep the object, which becomes the old font again, so no content needs to be written anew.
      BecomeOldFont(replacement.font->GetDictionary(), replacement.context.oldFont->GetDictionary());
      replacement.font->ResetCaches();
    }
    // Whatever still holds a program loses that entry. A finder remembers what it saw before the
    // removal, so a new one has to check the result; if nothing was left, the second walk is
    // skipped.
    const ProgramFinder rest(doc_, programs);
    rest.RemoveAll();
    if (rest.FoundAny() && ProgramFinder(doc_, programs).FoundAny()) throw GSkyFontsException(kSkyFontsNotRemoved);
    replacements_.clear();
    document.ResetCaches(true);
  } catch (const GSkyFontsException&) {
    throw;
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {
    // The handlers above come first so that an abort, or a code already chosen, is not turned into
    // this one.
    throw GSkyFontsException(kSkyFontsNotRemoved);
  }
  answers_.clear();
  connection_.reset();  // where the answer to a purchase was lost, its job has ended, and would lend no more fonts
}
