/*
 * Replaces an embedded OpenType file by the bare font program inside it, in a copy of the font
 * that the text then gets. ChangeTextBase asks state_ for the font's plan; MakePlan lets
 * FindObstacle judge the program first and then makes the copy. Bare streams are kept by their old
 * file, so that fonts which share a file share the new one too.
 */
#include "PDFObjectActions/fixes/fonts/GOVChangeStripOpenType.h"

#include "FontLayer/subsetting/GFCFFByCID.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"

GOVChangeStripOpenType::GOVChangeStripOpenType()
    : GOVClass({.id = 4700, .name = kName, .finding = kFinding, .certify = GOVCertify::kFont, .kinds = kGOVAllTexts}) {}

// Bare, a program has to be of the very kind that the font's dictionary names.
GText GOVChangeStripOpenType::FindObstacle(const GOFontResource& font, const GFFont& program) {
  const bool wantsTrueType = GOVGetBaseFontKind(font) == GOFontResource::kTrueType;
  if (GFFontTrueType::CanHold(program)) return font.IsMarked() ? kBeingSubset : wantsTrueType ? GText() : kFailed;
  if (!GFFontOTFCFF::CanHold(program)) return font.IsMarked() ? kFailed : kUnreadable;
  const bool isComposite = font.GetFontKind() == GOFontResource::kType0;
  const bool isCIDKeyed = GFFontOTFCFF(program).GetCharacterCollection();
  if (isComposite && !isCIDKeyed && wantsTrueType) return kNotCIDKeyed;
  // A simple font has no CIDs by which it could address a CID-keyed program.
  if (!isComposite && isCIDKeyed) return kFailed;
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

  const bool isComposite = font.GetFontKind() == GOFontResource::kType0;
  const bool lacksCIDs =
      isComposite && GFFontOTFCFF::CanHold(program) && !GFFontOTFCFF(program).GetCharacterCollection();
  // The plan starts as a failure and stays one if the step below doesn't get to its end, where the
  // plan is replaced whole.
  Plan plan{lacksCIDs ? kNotCIDKeyed : kUnreadable};
  GOTryFontStep([&] {
    // Index 0 is for simple fonts and 1 for composite ones, since GOCreateFontFile is told which
    // of the two it writes for. If no stream could be made, the entry stays invalid and the next
    // font with this file tries again.
    GAStream& bare = state_->files[isComposite][file];
    if (!bare.IsValid()) {
      if (lacksCIDs) {
        program = GFNumberGlyphsByCID(*static_cast<const GOType0FontResource&>(font).GetCompositeEncoding());
      }
      bare = GOCreateFontFile(file.GetDoc(), program, false, isComposite).stream;
    }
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
  // The plan is shared, but the failure is reported for every text that uses the font.
  if (plan.failure) Failure(plan.failure).Value("FontName", GOVGetFontName(*font));
  if (!plan.stripped) return kUnchanged;
  text.SetFont(plan.stripped);
  Finding().Value("FontName", GOVGetFontName(*font));
  return kChanged;
}

const GOVRegistration<GOVChangeStripOpenType> kRegisterChangeStripOpenType;
