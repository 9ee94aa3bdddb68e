#include "PDFObjectActions/fixes/fonts/GOVChangeSubstituteFont.h"

#include "PDFObjectActions/fixes/fonts/GOVChangeFont.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectByFontName.h"
#include "PDFObjectActions/selectors/structure/GOVSelectParents.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "pdf-core/settings/GSettingsStore.h"

GOVChangeSubstituteFont::GOVChangeSubstituteFont(const RemapTable& table)
    : GOVClass({.id = 1040, .name = kName, .certify = GOVCertify::kPageContent, .kinds = kGOVAllTexts}), table_(table) {
  Ready();
}

void GOVChangeSubstituteFont::Fields(GOVFields& f) {
  f("RemapTable", table_);
  std::int32_t count = f.IsReading() ? 0 : table_.GetCount(), tag = 2;
  f(1, count);
  if (f.IsWriting()) {
    for (const auto& pair : table_) {
      f.GetTarget().SetBytes(tag++, pair.key);
      f.GetTarget().SetBytes(tag++, pair.value);
    }
  }
  for (; f.IsReading() && count > 0 && f.Has(tag) && f.Has(tag + 1); --count) {
    GBuffer from, to;
    f(tag++, from);
    f(tag++, to);
    table_.Put(from, to);
  }
}

void GOVChangeSubstituteFont::ExpandInto(GOVisitorList& list) const {
  if (table_.IsEmpty()) return;
  GOVScopes scopes(list);
  scopes.Dup();
  for (const auto& pair : table_) {
    GOVChangeFont change(GODecodeFontName(pair.value));
    change.SetMode(GetMode());
    change.SetLevel(GetLevel());
    change.SetFailureMode(GetFailureMode());
    // A text may stand in a pattern or a glyph, and what paints with that takes the changed one.
    scopes.Narrow(GOVSelectByFontName(GODecodeFontName(pair.key)))
        .Add(GOVSelectParentContentObject(/*masked=*/false, /*joined=*/true));
    change.ExpandBelowInto(list);
    // The last step takes these texts out of the selection for the pairs that follow.
    scopes.Pop().Xor();
  }
  scopes.Pop();
}

const GOVRegistration<GOVChangeSubstituteFont> kRegisterChangeSubstituteFont;
