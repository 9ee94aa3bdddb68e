/*
 * Opens and creates documents through the installed GADocFactory and passes their operations on to
 * GADocImp. Around these it stamps dates, builds permission words and matches file positions to
 * revisions.
 */
#include "pdf-core/objects/GADoc.h"

#include <cstdlib>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "pdf-core/filters/GADocFactory.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectFactory.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

GADocFactory& Factory() {
  GADocFactory* factory = GADocFactory::GetInstance();
  if (!factory) throw GAExLowLevel(GACode::kCannotOpen);
  return *factory;
}

// Creates the info dictionary if the document has none.
void PutDate(const GADoc& doc, const GInternedName& key, const GDateTime& date) {
  GBuffer text;
  date.ToPDFString(text);
  doc.GetOrCreateInfo().Put(key, GAString(doc, text));
}

}  // namespace

GADocImp::~GADocImp() = default;

std::uint32_t GADocImp::ComputePermissions(std::int32_t revision, bool print, bool modify, bool copy, bool annotate,
                                           bool fillForms, bool extractForAccessibility, bool assemble,
                                           bool printHighQuality, bool fullAccess) {
  constexpr std::uint32_t kPrint = 1, kPrintHighQuality = 2, kModify = 4, kAnnotate = 8, kFillForms = 16,
                          kAssemble = 32, kExtract = 64, kCopy = 128, kFullAccess = 256;
  // Revision 0 looks at modify alone: all bits, or all but 4 and 32, which is 0xFFFFFFDB.
  if (revision == 0) return modify ? ~0u : ~(kModify | kAssemble);
  std::uint32_t word = fullAccess ? kFullAccess : 0;
  if (revision < 2) return word;
  if (annotate) word |= kAnnotate | kFillForms;
  if (modify) word |= kModify | kAssemble;
  // Revision 2 has no separate flags for the finer rights, so print brings high quality and copy
  // brings extraction: both together give 1 + 2 + 64 + 128 = 195. From 3 on each flag sets its own
  // bit, though annotate and modify still bring theirs from above.
  if (revision == 2) {
    if (print) word |= kPrint | kPrintHighQuality;
    if (copy) word |= kExtract | kCopy;
    return word;
  }
  if (print) word |= kPrint;
  if (printHighQuality) word |= kPrintHighQuality;
  if (fillForms) word |= kFillForms;
  if (assemble) word |= kAssemble;
  if (extractForAccessibility) word |= kExtract;
  if (copy) word |= kCopy;
  return word;
}

GADoc::GADoc(const GPathName& path, const GBuffer& password, bool openForUpdate)
    : GADoc(Factory().OpenDocument(path, password, openForUpdate)) {}

GADoc GADoc::FromObject(const GAObject& object) {
  if (!object.Is(kGADocument)) throw GAExWrongObjectType();
  GADoc doc;
  doc.imp_ = GSharedObject<GAObjectImp>(object.GetImp());
  return doc;
}

GADocImp& GADoc::Imp() const {
  GADocImp* imp = imp_ ? imp_->AsDoc() : nullptr;
  if (!imp) throw GAExWrongObjectType();
  return *imp;
}

void GADoc::Open() {
  if (imp_) {
    Imp().Open();
    return;
  }
  *this = Factory().CreateDocument();
  GDateTime date;
  // A date that the factory's document already carries is kept.
  if (!GetCreationDate(date)) SetCreationDate(GDateTime::Now());
}

std::int32_t GADoc::Save(const GADocSaveParams& params) {
  // The stamp comes before the save so that it gets into the file. The flag belongs to this
  // handle, not to the document, and holds for one save; if Save throws, it stays set for the next
  // try.
  if (!keepModDate_) SetModDate(GDateTime::Now());
  const std::int32_t result = Imp().Save(params);
  keepModDate_ = false;
  return result;
}

void GADoc::SetCreationDate(const GDateTime& date) const { PutDate(*this, "CreationDate"_name, date); }
void GADoc::SetModDate(const GDateTime& date) const { PutDate(*this, "ModDate"_name, date); }

bool GADoc::GetCreationDate(GDateTime& date) const {
  if (!HasInfo()) return false;
  const GAObject value = GetInfo().Get("CreationDate"_name);
  if (!value.Is(kGAString)) return false;
  date.FromPDFString(GAString::FromObject(value).GetBytes());
  return true;
}

std::uint64_t GADoc::GetByteOffset(const GAObject& object) const {
  if (!object.IsIndirect()) return 0;
  return Imp().GetByteOffset(object.GetObjectNumber(), static_cast<std::uint16_t>(object.GetGeneration()));
}

void GADoc::GetRevisionOffsets(std::vector<std::uint64_t>& ends) const {
  try {
    Imp().GetRevisionOffsets(ends);
  } catch (const GAException&) {
    // A failure halfway may have left some ends in the list; callers get all or none.
    ends.clear();
  }
}

std::int32_t GADoc::FindRevision(std::uint64_t position) const {
  std::vector<std::uint64_t> ends;
  GetRevisionOffsets(ends);
  for (std::size_t i = 0; i < ends.size(); ++i) {
    // The smaller is subtracted from the larger because an unsigned difference would wrap. For an
    // end at 1000, position 1006 matches and 1007 doesn't; the first match in the list wins.
    const std::uint64_t distance = ends[i] > position ? ends[i] - position : position - ends[i];
    if (distance < 7) return static_cast<std::int32_t>(i);
  }
  return -1;
}
