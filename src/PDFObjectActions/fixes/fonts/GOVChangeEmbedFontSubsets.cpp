// The half of GOVChangeEmbedFont that collects glyphs and writes subsets.

#include <algorithm>

#include "FontLayer/encodings/GFEncodingSimple.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeEmbedFont.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "font-services/GSkyFontsTool.h"

namespace {

const GText kSubsetNotWritten{4309569, "Failed to subset font %FontName%"};
const GText kDownloadLacksCharacters{4310099, "the font lacks characters of the text"};

// A simple font that has none can't make one before it has the program.
void EnsureDescriptorFor(const GOFontResource& font, const GFFont& program) {
  // Composite fonts and those that have a descriptor are left alone.
  if (!font.IsKind(GOObjectKind::kSimpleFontResource) || !font.GetFontDescriptor().IsNull()) return;
  GOEnsureFontDescriptor(font.GetDictionary(), *static_cast<const GOSimpleFontResource&>(font).GetEncodingFor(program));
}

}  // namespace

bool GOVChangeEmbedFont::FindProgramToSubset(const GOFontResource& font, Plan& plan, GFFont& program) {
  // A substitute is another font's program, so it counts as none here.
  if (font.GetFontSourceKind() != GOFontResource::kSourceSubstitute && font.GetFont(program)) return true;
  // Set in advance for the case without a service, and cleared again when a download succeeds.
  plan.reason = ExplainRefusal(font, GOFontResource::kNotInstalled);
  if (!state_->service) return false;
  // Set before the download, so that Report words a failure as one of the service.
  plan.asksService = true;
  if (const std::int32_t code = state_->service->DownloadFont(font, program); code != GSkyFontsTool::kDownloaded) {
    plan.reason = state_->service->GetErrorText(code);
    return false;
  }
  plan.reason = GString();
  return true;
}

// Documents that were merged have one font thousands of times, and large programs take long.
GOVChangeEmbedFont::Fitted* GOVChangeEmbedFont::FitProgram(const GOFontResource& font, GFFont& program) {
  const auto* const composite = dynamic_cast<const GOType0FontResource*>(&font);
  // Fonts that aren't composite, or whose collection is Identity, are fitted on their own and
  // share no tables.
  if (!composite || composite->GetCompositeEncoding()->IsIdentityCollection()) {
    program = font.FitProgram(program);
    return nullptr;
  }
  const GFEncodingComposite& encoding = *composite->GetCompositeEncoding();
  std::string registry, ordering;
  encoding.GetRegistry(registry);
  encoding.GetOrdering(ordering);
  // Supplement 6 of Adobe's Japan1 gives "Adobe-Japan1-6-" and then the number of the CIDFont
  // type.
  const std::string collection = registry + '-' + ordering + '-' + std::to_string(encoding.GetSupplement()) + '-' +
                                 std::to_string(composite->GetCIDFontType());
  // Compared with the program as it came in, before fitting replaces it. The entries hold the
  // program and CMap whose pointers are compared.
  auto known = std::ranges::find_if(state_->fitted, [&](const Fitted& fitted) {
    return fitted.program.GetImp() == program.GetImp() && fitted.cmap.GetImp() == encoding.GetCMap().GetImp() &&
           fitted.collection == collection;
  });
  if (known == state_->fitted.end()) {
    state_->fitted.push_back({program, encoding.GetCMap(), collection, font.FitProgram(program)});
    known = state_->fitted.end() - 1;
  }
  program = known->result;
  // Points into a vector that grows, so it is good only until the next call adds an entry.
  // PlanSubset is done with it by then.
  return &*known;
}

// Prepares a copy of the font with the whole program, and the subsetter that collects glyphs for
// it. The subset itself is written at the end of the document. Each return before the last line
// leaves the plan a failure.
void GOVChangeEmbedFont::PlanSubset(const GSharedObject<GOFontResource>& font, Plan& plan) {
  if (GOVHasLostCMap(*font)) {  // the subset would have no glyph
    plan.reason = kGOVCMapNotFound.ToString();
    return;
  }
  GFFont found;
  if (!FindProgramToSubset(*font, plan, found)) return;
  // Taken before fitting may replace `found`, because the service is later told of the program as
  // it gave it.
  const GFFont downloaded = plan.asksService ? found : GFFont();
  Fitted* fitted = nullptr;
  if (!font->IsEmbedded()) {
    fitted = FitProgram(*font, found);
    NameStandIn(found, plan);
  }
  // Subsets of such programs are bare, and readers show none of a bare one in a CIDFontType2.
  if (font->GetFontKind() == GOFontResource::kType0 && GOVGetBaseFontKind(*font) == GOFontResource::kTrueType &&
      GFFontOTFCFF::CanHold(found))
    return;
  // Looked up after fitting, so fonts that share a fitted program also share one subsetter and, in
  // the end, one subset.
  Program& program = GetProgram(found);
  if (!program.subsetter)
    program.subsetter =
        std::make_unique<GFSubsetter>(found, GOEncodeFontName(GOVGetProgramName(*font)).ToStdString(), &state_->tags);
  // A subsetter with errors stays in the entry, and later fonts with this program fail with the
  // same reason.
  if (const GFReport& report = program.subsetter->GetReport(); report.HasErrors()) {
    plan.reason = report.GetLastError().ToString();
    return;
  }

  const GSharedObject<GOFontResource> copy = GOVCopyFontFor(*font, found);
  if (!font->IsEmbedded() || plan.asksService) {
    if (plan.asksService) EnsureDescriptorFor(*copy, found);
    // The cast holds because FitProgram returns an entry only for Type 0 fonts.
    auto* const composite = fitted ? static_cast<GOType0FontResource*>(copy.Get()) : nullptr;
    if (composite) composite->ReuseProgramTables(fitted->tables);
    copy->EmbedFont(found, program.whole);
    // Read back so that the next font with this program can be given the stream that this one
    // wrote.
    copy->GetFontFile(program.whole);
    if (composite) fitted->tables = composite->GetProgramTables();
  }
  if (plan.asksService) {
    if (const auto* const simple = dynamic_cast<const GOSimpleFontResource*>(font.Get())) {
      plan.downloaded = simple->GetEncodingFor(found);
    } else {
      // A clone, since setting the program on the font's own encoding would change the original.
      plan.downloaded = font->GetEncoding()->Clone();
      plan.downloaded->SetFont(found);
    }
    std::string own;
    downloaded.GetPostScriptName(own);
    GBuffer name = GBuffer::FromStdString(own);
    // Drops a subset prefix: "ABCDEF+Name" is reported as "Name".
    plan.standIn = GString::FromUTF8(GOStripSubsetPrefix(name).View());
  }
  // The mark tells other fixes that the font will become a subset, and EndRun that it hasn't yet.
  copy->SetMarked(true);
  state_->subsets.push_back({font, copy, &program, downloaded});
  plan.replacement = copy;
  plan.subsetOf = &program;
  plan.outcome = Plan::kReplace;
}

bool GOVChangeEmbedFont::AddTextGlyphs(const GOTextBase& text, const Plan& plan, GString& reason) {
  GFReport report;
  const auto add = [&] {
    const GSharedObject<GFEncoding> encoding = plan.replacement->GetEncoding();
    for (std::int32_t i = 0; i < text.GetStringCount() && !report.HasErrors(); ++i)
      plan.subsetOf->subsetter->AddGlyph(GBuffer(text.GetString(i)), *encoding, report);
  };
  // Checked before the first glyph is added, so a text that is refused adds nothing to the subset.
  if (plan.downloaded && GOVLacksCharacters(text, *plan.downloaded)) {
    reason = kDownloadLacksCharacters.ToString();
    return false;
  }
  if (!GOTryFontStep(add, reason)) return false;
  // The step can run through and still leave errors in the report, so both are asked.
  if (report.HasErrors()) reason = report.GetLastError().ToString();
  return !report.HasErrors();
}

void GOVChangeEmbedFont::WriteSubset(const Subset& subset) {
  GOFontResource& font = *subset.replacement;
  Program& program = *subset.program;
  // The first font of a program comes with an empty name and stream; those after it get what the
  // first one left below.
  if (!font.ApplySubset(*program.subsetter, program.subsetName, program.subset)) {
    GiveUp(subset);
    Failure(kSubsetNotWritten).Value("FontName", GOVGetFontName(*subset.original));
    return;
  }
  font.SetMarked(false);
  if (!program.subset.IsValid()) {
    program.subsetName = font.GetFontName(false);
    font.GetFontFile(program.subset);
  }
  // The service may be null when nothing was downloaded, so only downloaded fonts get to it.
  if (!subset.downloaded.IsEmpty())
    state_->service->RegisterReplacement(
        subset.downloaded, subset.replacement,
        {GetVisitorID(), kDownloaded, subset.original, state_->shown.count(font.GetDictionary()) > 0});
  // A list that the font had is that of the whole program.
  const GADict descriptor = font.GetFontDescriptorDict();
  if (writeGlyphSets_ || descriptor.Contains("CharSet"_name) || descriptor.Contains("CIDSet"_name))
    font.OnSubset(*program.subsetter);
  // Comes last, when the entries of the font have changed.
  font.ResetCaches();
}

// The font keeps the whole program, unless that would have to be paid for.
void GOVChangeEmbedFont::GiveUp(const Subset& subset) {
  subset.replacement->SetMarked(false);
  if (!subset.downloaded.IsEmpty()) subset.replacement->Unembed();
}

void GOVChangeEmbedFont::EndVisitDocument(GODocument&) {
  for (const Subset& subset : state_->subsets) {
    // Guarded one by one. A font still marked afterwards is given up in EndRun.
    Guard([&] { WriteSubset(subset); });
  }
}

void GOVChangeEmbedFont::EndRun() {
  for (const Subset& subset : state_->subsets) {
    if (subset.replacement->IsMarked()) GiveUp(subset);  // the run was cut short
  }
  // Only after the loop, which needs the subsets held in this state.
  state_.Reset();
}
