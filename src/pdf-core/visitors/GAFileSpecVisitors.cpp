/*
 * Examines the file specifications of a document and fills in missing file names. External streams
 * are judged by the F entry of their dictionary, while the other three visitors share IsFileSpec
 * and tell URLs apart by their FS entry. Only GAVCompleteFileSpecs changes the document.
 */
#include "pdf-core/visitors/GAFileSpecVisitors.h"

#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

bool IsURL(const GADict& fileSpec) { return GAIsName(fileSpec.Get("FS"_name), "URL"_name); }

}  // namespace

bool GAVCheckExternalStreams::HasExternalFile(const GADict& streamDict) {
  const GAObject value = streamDict.Get("F"_name);
  if (value.Is(kGAString)) return true;
  if (!value.Is(kGADict)) return false;
  const GADict fileSpec = GADict::FromObject(value);
  const GAObject type = fileSpec.Get("Type"_name);
  // A missing Type is accepted, a different one is not.
  if (!type.IsNull() && !GAIsName(type, "Filespec"_name)) return false;
  bool hasName = false;
  for (const GInternedName& key : {"DOS"_name, "Mac"_name, "Unix"_name, "F"_name}) {
    const GAObject name = fileSpec.Get(key);
    // One entry of the wrong kind spoils the whole: F as a text passes, but F as a text with a
    // number under Unix does not. A dictionary with none of the four fails as well.
    if (!name.Is(kGANull | kGAString)) return false;
    hasName = hasName || !name.IsNull();
  }
  return hasName;
}

void GAVCheckExternalStreams::VisitStream(const GAStream& stream) {
  if (HasExternalFile(stream.GetDict())) ++count_;
}

bool GAVCheckFileSpecs::IsFileSpec(const GADict& dict) {
  const GAObject type = dict.Get("Type"_name);
  // Many programs forget the type, and an attached file is one all the same.
  return GAIsName(type, "Filespec"_name) || GAIsName(type, "F"_name) ||
         (type.IsNull() && dict.Get("EF"_name).Is(kGADict));
}

void GAVCheckFileSpecs::VisitDict(const GADict& dict) {
  // The mode must equal the kind of the specification, so a URL counts only under kOnlyURLs.
  if (!IsFileSpec(dict) || urlMode_ != (IsURL(dict) ? kOnlyURLs : kNoURLs)) return;
  if (embeddingMode_ == kEmbeddedOrNot || embeddingMode_ == (dict.Contains("EF"_name) ? kEmbedded : kNotEmbedded)) {
    ++count_;
  }
}

void GAVCheckFileSpecKeys::VisitDict(const GADict& dict) {
  // Two is the number of keys looked for, so nothing more can be learned after that.
  if (missingKeys_.GetCount() == 2 || !GAVCheckFileSpecs::IsFileSpec(dict) || IsURL(dict)) return;
  for (const GInternedName& key : {"F"_name, "UF"_name}) {
    if (!dict.Contains(key)) missingKeys_.AddUnique(key.GetText());
  }
}

void GAVCompleteFileSpecs::VisitDict(const GADict& dict) {
  if (!GAVCheckFileSpecs::IsFileSpec(dict) || IsURL(dict)) return;
  const auto complete = [&](const GInternedName& key, const GInternedName& other) {
    GString name;
    if (dict.Contains(key) || !GADictGetText(dict, other, name)) return;
    GADictSetText(dict, key, name);
    hasChanged_ = true;
  };
  // At most one of the two calls copies. If only UF is there, the first fills F and the second
  // finds UF present; if both are missing, neither has a source. An entry that exists is never
  // overwritten.
  complete("F"_name, "UF"_name);
  complete("UF"_name, "F"_name);
}
