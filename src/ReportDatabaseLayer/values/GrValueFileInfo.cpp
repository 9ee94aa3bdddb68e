/*
 * Moves the facts of a file between memory and one flat dictionary. ReadFrom and WriteTo mirror
 * each other key by key, and GrFileFacts handles its identity and info entries itself, so a new
 * fact needs the same key on both sides. Only the relative path lives outside the facts: it is
 * stored with them but has no part in equality or hash.
 */
#include "ReportDatabaseLayer/values/GrValueFileInfo.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValueVisitor.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GrValueFileInfo::GrValueFileInfo(const GODocument& document, const GRangeSet& pages)
    : GrValueFileInfo(document.GetGADocRefConst(), pages) {}

void GrValueFileInfo::ReadFrom(const GAObject& stored) {
  const GADict dict = GADict::FromObject(stored);
  // False unless the lookup succeeds and the entry is true, so a flag that is absent reads as not
  // set.
  const auto getBool = [&](const GInternedName& key) {
    bool value = false;
    return GADictGetBool(dict, key, value) && value;
  };
  facts_.ReadInfoEntries(dict);
  facts_.ReadIdentity(dict);
  facts_.pageCount = GrFileFacts::ReadInteger(dict, "NumberOfPages"_name, 0);
  relativePath_ = GrFileFacts::ReadTextEntry(dict, "RelativeDIPath"_name);
  facts_.creationDate = GrFileFacts::ReadTextEntry(dict, "CreationDate"_name);
  facts_.modificationDate = GrFileFacts::ReadTextEntry(dict, "ModDate"_name);
  facts_.wasRepaired = getBool("WasRepairedOnOpen"_name);
  facts_.isLinearized = getBool("IsLinearized"_name);
  facts_.leftToRight = getBool("LeftToRightReading"_name);
  facts_.hasJobTicket = getBool("HasJobTicket"_name);
  facts_.encryption = GrFileFacts::ReadInteger(dict, "Encryption"_name, 0);
  facts_.permissions = GrFileFacts::ReadInteger(dict, "Permissions"_name, 0);
  facts_.trapInfo = static_cast<GrFileFacts::TrapInfo>(GrFileFacts::ReadInteger(dict, "PrinergyTrapped"_name, 0));
  // Three states do not fit a boolean, so the entry is a string. Whatever is neither "false" nor
  // "true", an empty buffer included, reads as kSomeThumbnails.
  GBuffer thumbnails;
  GADictGetBytes(dict, "HasThumbnails"_name, thumbnails);
  facts_.thumbnails = thumbnails.View() == "false"  ? GrFileFacts::kNoThumbnails
                      : thumbnails.View() == "true" ? GrFileFacts::kAllThumbnails
                                                    : GrFileFacts::kSomeThumbnails;
}

GAObject GrValueFileInfo::WriteTo(const GADoc& doc) const {
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(kType), kGAIndirect);
  dict.Put("NumberOfPages"_name, GANumber(doc, facts_.pageCount));
  facts_.WriteIdentity(dict);
  GrFileFacts::WriteTextEntry(dict, "CreationDate"_name, facts_.creationDate);
  GrFileFacts::WriteTextEntry(dict, "ModDate"_name, facts_.modificationDate);
  facts_.WriteInfoEntries(dict);
  GrFileFacts::WriteTextEntry(dict, "RelativeDIPath"_name, relativePath_);
  dict.Put("WasRepairedOnOpen"_name, GABool(doc, facts_.wasRepaired));
  dict.Put("IsLinearized"_name, GABool(doc, facts_.isLinearized));
  // "latent" stands for kSomeThumbnails; ReadFrom gets back to that state because it matches
  // neither of the other two words.
  const GBuffer thumbnails(facts_.thumbnails == GrFileFacts::kNoThumbnails    ? "false"
                           : facts_.thumbnails == GrFileFacts::kAllThumbnails ? "true"
                                                                              : "latent");
  dict.Put("HasThumbnails"_name, GAString(doc, thumbnails));
  dict.Put("LeftToRightReading"_name, GABool(doc, facts_.leftToRight));
  dict.Put("HasJobTicket"_name, GABool(doc, facts_.hasJobTicket));
  dict.Put("Encryption"_name, GANumber(doc, facts_.encryption));
  dict.Put("Permissions"_name, GANumber(doc, facts_.permissions));
  dict.Put("PrinergyTrapped"_name, GANumber(doc, facts_.trapInfo));
  return dict;
}

void GrValueFileInfo::Accept(GrValueVisitor& visitor) const { visitor.VisitFileInfo(*this); }

// Two facts are enough here: files that differ elsewhere may share a hash, and HasContentOf tells
// them apart. The relative path must stay out, or equal values could hash differently. SetDIPath
// changes the result, so the path has to be set before the hash is used for a lookup.
std::uint32_t GrValueFileInfo::Hash() const { return facts_.secondID.Hash() ^ facts_.path.Hash(); }
