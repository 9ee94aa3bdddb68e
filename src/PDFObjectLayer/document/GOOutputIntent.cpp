/*
 * Reads and writes single entries of one output intent dictionary. The setters and removers for
 * everything but the subtype end in Write or Remove, which change the dictionary first and emit
 * the signal after, so a listener already finds the new state in it.
 */
#include "PDFObjectLayer/document/GOOutputIntent.h"

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

bool ReadName(const GADict& dict, const GInternedName& key, GString& text) {
  const GAObject value = dict.Get(key);
  if (!value.Is(kGAName)) return false;
  text = GString(GAName::FromObject(value).GetName().GetText(), GEncoding::GetDefault());
  return true;
}

}  // namespace

bool GOOutputIntent::GetSubtype(GString& text) const {
  // ReadName leaves the text alone when it fails, so what the caller had in it must go first.
  text.Clear();
  return ReadName(dictionary_, "S"_name, text);
}

// The condition may stand there as a text string or as a name; the name is tried only when no text
// is found.
bool GOOutputIntent::GetOutputCondition(GString& text) const {
  return ReadText("OutputCondition"_name, text) || ReadName(dictionary_, "OutputCondition"_name, text);
}

void GOOutputIntent::SetSubtype(const GString& text) {
  dictionary_.Put("S"_name, GAName(dictionary_.GetDoc(), GBuffer(text.ToUTF8())));
}

bool GOOutputIntent::ReadText(const GInternedName& key, GString& text) const {
  return GADictGetText(dictionary_, key, text);
}

void GOOutputIntent::WriteText(const GInternedName& key, const GString& text) {
  Write(key, GAString(dictionary_.GetDoc(), text));
}

void GOOutputIntent::Write(const GInternedName& key, const GAObject& value) {
  dictionary_.Put(key, value);
  DidChange();
}

void GOOutputIntent::Remove(const GInternedName& key) {
  dictionary_.Remove(key);
  DidChange();
}

void GOOutputIntent::DidChange() { GSignal<GOOutputIntent*>::For(kGODidChangeOutputIntent).Emit(this); }
