#include "PDFObjectActions/fixes/fonts/GOVChangeStripOpenType.h"

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"

GOVChangeStripOpenType::GOVChangeStripOpenType()
    : GOVClass({.id = 4700, .name = kName, .finding = kFinding, .certify = GOVCertify::kFont, .kinds = kGOVAllTexts}) {}

// Bare, a program has to be of the very kind that the font's dictionary names.
GText GOVChangeStripOpenType::FindObstacle(const GOFontResource& font, const GFFont& program) {
  const bool wantsTrueType = GOVGetBaseFontKind(font) == GOFontResource::kTrueType;
  if (GFFontTrueType::CanHold(program)) return font.IsMarked() ? kBeingSubset : wantsTrueType ? GText() : kFailed;
  if (!GFFontOTFCFF::CanHold(program)) return font.IsMarked() ? kFailed : kUnreadable;
  const bool isComposite = font.GetFontKind() == GOFontResource::kType0;
  if (GFFontOTFCFF(program).GetCharacterCollection() != isComposite) return isComposite ? kNotCIDKeyed : kFailed;
  if (!program.IsEmbeddingAllowed(kGOUseSubsetForEditing)) return kForbidden;
  return wantsTrueType ? kFailed : GText();
}

GOVChangeStripOpenType::Plan GOVChangeStripOpenType::MakePlan(const GOFontResource& font) {
  if (!font.IsEmbeddedOpenType()) return {};
  GFFont program;
  GAStream file;
  if (!font.GetFontFile(file) || !font.GetFont(program)) return {kUnreadable};
  if (font.IsMarked() && GFFontOTFCFF::CanHold(program)) return {};  // its subset will be bare
  if (const GText obstacle = FindObstacle(font, program)) return {obstacle};

  Plan plan{kUnreadable};
  GOTryFontStep([&] {
    const bool isComposite = font.GetFontKind() == GOFontResource::kType0;
    GAStream& bare = state_->files[file];
    if (!bare.IsValid()) bare = GOCreateFontFile(file.GetDoc(), program, false, isComposite).stream;
    const GSharedObject<GOFontResource> copy = GOVCopyFont(font);
    copy->SetFontFile(bare);
    plan = {.stripped = copy};
  });
  return plan;
}

GOVEdit::Result GOVChangeStripOpenType::ChangeTextBase(GOTextBase& text) {
  const GSharedObject<GOFontResource> font = text.GetFont();
  if (!font) return kUnchanged;
  const Plan& plan = state_->plans.Get(*font, [&] { return MakePlan(*font); });
  if (plan.failure) Failure(plan.failure).Value("FontName", GOVGetFontName(*font));
  if (!plan.stripped) return kUnchanged;
  text.SetFont(plan.stripped);
  Finding().Value("FontName", GOVGetFontName(*font));
  return kChanged;
}

const GOVRegistration<GOVChangeStripOpenType> kRegisterChangeStripOpenType;
