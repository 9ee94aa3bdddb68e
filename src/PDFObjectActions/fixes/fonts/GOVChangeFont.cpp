#include "PDFObjectActions/fixes/fonts/GOVChangeFont.h"

#include "PDFObjectActions/fixes/fonts/GOVChangeEmbedFont.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"

GOVChangeFont::GOVChangeFont()
    : GOVClass({.id = 1019, .name = kName, .certify = GOVCertify::kPageContent, .kinds = kGOVAllTexts, .version = 2}) {
  Ready();
}

GOVChangeFont::GOVChangeFont(const GString& name) : GOVChangeFont() {
  settings_.mode = kByName;
  settings_.name = name;
  Ready();
}

void GOVChangeFont::Fields(GOVFields& f) {
  if (f.IsReading()) settings_ = Settings();
  f("Mode", 0, settings_.mode);
  f("FontByName_Name", 1, settings_.name);
  f("FontByName_Type", 2, settings_.type);
  f("FontByName_SubType", 3, settings_.outlines);
  f("FontByName_Embed", 4, settings_.embed);
  f("FontResource", settings_.font);
  f("SubsetEmbeddedComposite", 5, settings_.subsetEmbeddedComposite);
  if (f.IsReading() || settings_.mode == kByResource) GOVSettingsCarrier(f, GetVisitorID()).Font(0, settings_.font);
}

GString GOVChangeFont::GetRequiredName() const {
  if (settings_.mode == kByName) return settings_.name;
  return settings_.mode == kByResource && settings_.font ? GOVGetFontName(*settings_.font) : GString();
}

GString GOVChangeFont::GetDescription() const {
  const GString name = GetRequiredName();
  return kDescription.Format(name.IsEmpty() ? GString("...") : name);
}

bool GOVChangeFont::CheckSettings(GString& message) const {
  if (settings_.mode != kByName && settings_.mode != kByResource) return false;
  if (settings_.mode == kByName ? !settings_.name.IsEmpty() : static_cast<bool>(settings_.font)) return true;
  message = kNoFont.ToString();
  return false;
}

GOVChangeEmbedFont GOVChangeFont::MakeSubsetter() {
  GOVChangeEmbedFont subsetter(GOVChangeEmbedFont::kSubset);
  subsetter.SetFailureMode(GrWarningLevel::kIgnore);  // the whole font does as well
  return subsetter;
}

void GOVChangeFont::ExpandInto(GOVisitorList& list) const {
  if (!settings_.subsetEmbeddedComposite) return GOVDefaultChange::ExpandInto(list);
  GOVScopes(list).Dup().AddClone(*this).Add(MakeSubsetter()).Pop();
}

void GOVChangeFont::ExpandBelowInto(GOVisitorList& list) const {
  auto change = std::make_unique<GOVChangeFont>(*this);
  change->SetSelectedBelow();
  list.Append(std::move(change));
  // It goes by the top, from which the change has taken the texts that need no subset.
  if (settings_.subsetEmbeddedComposite) MakeSubsetter().ExpandInto(list);
}

bool GOVChangeFont::FindFont(GFFont& font) const {
  const auto find = [&](FontType unless, Outlines unlessOutlines, GOFontResourceKind kind) {
    return settings_.type != unless && settings_.outlines != unlessOutlines &&
           GOObjectFactory::GetInstance()->FindFontByName(settings_.name, kind, font);
  };
  return find(kComposite, kTrueType, GOFontResourceKind::kType1) ||
         find(kSimple, kTrueType, GOFontResourceKind::kCIDFontType0) ||
         find(kSimple, kPostScript, GOFontResourceKind::kCIDFontType2) ||
         find(kComposite, kPostScript, GOFontResourceKind::kTrueType);
}

std::unique_ptr<GOVFontReplacer> GOVChangeFont::MakeReplacer() const {
  if (settings_.mode == kByResource) return GOVFontReplacer::CreateForFontResource(settings_.font, true, true, false);
  if (settings_.mode != kByName) return nullptr;
  GFFont font;
  if (!FindFont(font)) return std::make_unique<GOVFailingFontReplacer>(kNotCreated.ToString());
  const GOVFontReplacer::Encodings encodings = settings_.type == kSimple      ? GOVFontReplacer::kSimpleOnly
                                               : settings_.type == kComposite ? GOVFontReplacer::kCompositeOnly
                                                                              : GOVFontReplacer::kAnyEncoding;
  return GOVFontReplacer::CreateForFontName(settings_.name, font, settings_.embed, encodings, true, false);
}

bool GOVChangeFont::Replace(GOTextBase& text) {
  GOVFontReplacer* replacer = replacer_->get();
  if (!replacer || !replacer->NeedsReplacement(text)) return false;
  GString remark;
  const bool isReplaced = replacer->ReplaceFont(text, remark);
  const GOVMessage message = isReplaced ? Message(remark.IsEmpty() ? kChangedFont : kChangedWithRemark)
                                        : FailureMessage(remark.IsEmpty() ? kFailed : kFailedForReason);
  File(message, false).Value("ExtraInfo", remark).Value("RequiredFontName", GetRequiredName());
  return isReplaced;
}

GOVEdit::Result GOVChangeFont::ChangeTextBase(GOTextBase& text) {
  const bool isReplaced = Replace(text);
  const bool wantsSubset =
      isReplaced && text.GetFont()->GetFontKind() == GOFontResource::kType0 && text.GetFont()->IsEmbedded();
  if (settings_.subsetEmbeddedComposite && !wantsSubset) text.AsContentObject().InvertSelection();
  return isReplaced ? kChanged : kUnchanged;
}

bool GOVChangeFont::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    entry.AsFixed().PutCounted(kReadout.Format(GOVGetOldFontName(entry)));
  });
}

const GOVRegistration<GOVChangeFont> kRegisterChangeFont;
