#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "PDFObjectLayer/document/GODestinations.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "PDFObjectLayer/metadata/GOXMPPropertyIterator.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

// Where XMP has the entries of the Info dictionary. Some keys have only the XMP side.
struct Row {
  GInternedName key;
  const char* schema;
  const char* prefix;
  const char* property;
  GODocument::XMPValueKind kind;
};

const Row kRows[] = {
    {"CreationDate"_name, GOXMPSchema::kBasic, "xmp", "CreateDate", GODocument::kXMPDate},
    {"Subject"_name, GOXMPSchema::kDublinCore, "dc", "description", GODocument::kXMPLocalizedText},
    {"Author"_name, GOXMPSchema::kDublinCore, "dc", "creator", GODocument::kXMPOrderedList},
    {"Creator"_name, GOXMPSchema::kBasic, "xmp", "CreatorTool", GODocument::kXMPText},
    {"Keywords"_name, GOXMPSchema::kDublinCore, "dc", "subject", GODocument::kXMPUnorderedList},
    {"Keywords"_name, GOXMPSchema::kPDF, "pdf", "Keywords", GODocument::kXMPText},
    {"Producer"_name, GOXMPSchema::kPDF, "pdf", "Producer", GODocument::kXMPText},
    {"ModDate"_name, GOXMPSchema::kBasic, "xmp", "ModifyDate", GODocument::kXMPDate},
    {"Title"_name, GOXMPSchema::kDublinCore, "dc", "title", GODocument::kXMPLocalizedText},
    {"Copyright"_name, GOXMPSchema::kPDF, "pdf", "Copyright", GODocument::kXMPText},
    {"MetadataDate"_name, GOXMPSchema::kBasic, "xmp", "MetadataDate", GODocument::kXMPDate},
    {"GTS_PDFXVersion"_name, GOXMPSchema::kPDFX, "pdfxid", "GTS_PDFXVersion", GODocument::kXMPText},
    {"PDFAVersion"_name, GOXMPSchema::kPDFA, "pdfaid", "part", GODocument::kXMPText},
    {"PDFAConformance"_name, GOXMPSchema::kPDFA, "pdfaid", "conformance", GODocument::kXMPText},
    {"GTS_PDFVTVersion"_name, GOXMPSchema::kPDFVT, "pdfvtid", "GTS_PDFVTVersion", GODocument::kXMPText},
    {"GTS_PDFVTModDate"_name, GOXMPSchema::kPDFVT, "pdfvtid", "GTS_PDFVTModDate", GODocument::kXMPDate},
};

std::int32_t ReadList(const GOXMPMetadata& xmp, const GInternedName& key, GTable<GString>& list) {
  std::int32_t status = GOXMPMetadata::kAbsent;
  for (const Row& row : kRows) {
    if (row.key != key || status == GOXMPMetadata::kFound) continue;
    status = GODocument::ReadXMPValueList(xmp, row.schema, row.property, row.kind, list);
    // Authors in no order are read, too, but do not count as found.
    if (status == GOXMPMetadata::kBadPath && key == "Author"_name) xmp.GetBagItems(row.schema, row.property, list);
  }
  return status;
}

std::int32_t ReadText(const GOXMPMetadata& xmp, const GInternedName& key, GString& text) {
  std::int32_t status = GOXMPMetadata::kAbsent;
  if (key == "Author"_name) {
    GTable<GString> authors;
    status = ReadList(xmp, key, authors);
    text = GODocument::JoinInfoList(authors);
    return status;
  }
  for (const Row& row : kRows) {
    if (row.key != key || status == GOXMPMetadata::kFound) continue;
    status = GODocument::ReadXMPValue(xmp, row.schema, row.property, row.kind, text);
  }
  return status;
}

void WriteText(GOXMPMetadata& xmp, const GInternedName& key, const GString& text) {
  for (const Row& row : kRows) {
    if (row.key != key) continue;
    GOXMPMetadata::RegisterNamespace(row.schema, row.prefix);
    GODocument::WriteXMPValue(xmp, row.schema, row.property, row.kind, text);
  }
}

void WriteTrapped(GOXMPMetadata& xmp, const GString& text) {
  if (text.IsEmpty()) {
    xmp.DeleteProperty(GOXMPSchema::kPDF, "Trapped");
  } else {
    GOXMPMetadata::RegisterNamespace(GOXMPSchema::kPDF, "pdf");
    xmp.SetText(GOXMPSchema::kPDF, "Trapped", text);
  }
}

// "Unknown" tells no more than no entry does.
bool TellsTrapped(const GString& text) { return text == GString("True") || text == GString("False"); }

bool ParseDate(const GString& text, GDateTime& date) {
  return date.FromPDFString(GBuffer::FromStdString(text.ToUTF8())) != 0;
}

// In the form that PDF has for dates, with a zone only where the text names one. Empty for what is no date.
GString ToPDFDate(const GString& text) {
  constexpr std::size_t kDateLength = 8, kMostDigits = 14;  // the signs in front of a zone follow the day
  GDateTime date;
  if (!ParseDate(text, date)) return GString();
  const std::string given = text.ToUTF8();
  const std::size_t start = given.starts_with("D:") ? 2 : 0;
  const std::size_t end = std::min(given.find_first_not_of("0123456789", start), given.size());
  const std::size_t zone = std::min(given.find_first_of("+-Z", start + kDateLength), given.size());
  if (start > 0 && end - start <= kMostDigits && (end - start) % 2 == 0 && (end == given.size() || end == zone))
    return text;
  GBuffer bytes;
  date.ToPDFString(bytes);
  return GString::FromUTF8(bytes.View().substr(0, zone < given.size() ? bytes.View().size() : kMostDigits + 2));
}

bool AreEqual(const GTable<GString>& a, const GTable<GString>& b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end());
}

GString NameAll(const GTable<GString>& authors) {
  GString text;
  for (const GString& author : authors) text = text.IsEmpty() ? author : text + GString("; ") + author;
  return text;
}

// PDF/A-1 and PDF/X-4 let XMP name only the author that the Info dictionary names.
bool AllowsOneAuthor(const GOXMPMetadata& xmp) {
  GString part;
  xmp.GetText(GOXMPSchema::kPDFA, "part", part);
  return part == GString("1") || xmp.DoesPropertyExist(GOXMPSchema::kPDFX, "GTS_PDFXVersion");
}

bool NamesZone(const GString& date) { return date.ToUTF8().find_first_of("+-Z") != std::string::npos; }

// A date without a zone counts as one in UTC.
bool AreSameMoment(const GString& a, const GString& b) {
  GDateTime first, second;
  return ParseDate(a, first) && ParseDate(b, second) && first == second;
}

// Whether both sides say the same, each in its way: what agrees is left as it was written.
bool DateAgrees(const GOXMPMetadata& xmp, const Row& row, const GString& info) {
  GDateTime ours, theirs;
  bool hasZone = false;
  if (!ParseDate(info, ours) || xmp.GetDateTime(row.schema, row.property, theirs, hasZone) != GOXMPMetadata::kFound) {
    return false;
  }
  if (ours == theirs) return true;
  return (!hasZone || !NamesZone(info)) && ours.ToLocal() == theirs.ToLocal();
}

bool IsWithoutSomeLetters(const GString& value, const GString& text) {
  constexpr int kReplacement = 0xFFFD;
  const GBuffer copy = value.ToUnicodeBuffer(), letters = text.ToUnicodeBuffer();
  if (copy.GetUnitCount() != letters.GetUnitCount()) return false;
  for (std::int32_t i = 0; i < copy.GetUnitCount(); ++i) {
    if (copy.GetUnit(i) != letters.GetUnit(i) && copy.GetUnit(i) != kReplacement) return false;
  }
  return true;
}

GString ReadXMLEscapes(GString text) {
  text.ReplaceAll({{GString("&lt;"), GString("<")},
                   {GString("&gt;"), GString(">")},
                   {GString("&quot;"), GString("\"")},
                   {GString("&apos;"), GString("'")},
                   {GString("&amp;"), GString("&")}});
  return text;
}

GString ReadPDFEscapes(const GString& text) {
  constexpr int kMostDigits = 3;
  const std::string given = text.ToUTF8();
  std::string bytes;
  for (std::size_t i = 0; i < given.size();) {
    int code = 0, digits = 0;
    if (given[i] == '\\' && i + 1 < given.size()) {
      for (++i; digits < kMostDigits && i < given.size() && given[i] >= '0' && given[i] <= '7'; ++digits) {
        code = code * 8 + given[i++] - '0';
      }
    }
    bytes += digits > 0 ? static_cast<char>(code) : given[i++];
  }
  GString read;
  GADecodeTextBytes(read, GBuffer(bytes));
  return read;
}

// Whether XMP has the text of the Info dictionary as some writers spoil it. Ghostscript puts a replacement character
// for dashes, curly quotes and Chinese, and older ones left "\(" and "\374"; LibreOffice escapes twice: "it&apos;s".
bool IsSpoiledCopy(const GString& value, const GString& info) {
  return value != info &&
         (IsWithoutSomeLetters(value, info) || ReadXMLEscapes(value) == info || ReadPDFEscapes(value) == info);
}

const Row& GetRow(const GInternedName& key) {
  return *std::find_if(std::begin(kRows), std::end(kRows), [&](const Row& row) { return row.key == key; });
}

bool HasZone(const GOXMPMetadata& xmp, const GInternedName& key) {
  GDateTime date;
  bool hasZone = false;
  xmp.GetDateTime(GetRow(key).schema, GetRow(key).property, date, hasZone);
  return hasZone;
}

bool Agrees(const GOXMPMetadata& xmp, const GInternedName& key, const GString& info, const GString& value) {
  if (info == value) return true;
  const Row& row = GetRow(key);
  return row.kind == GODocument::kXMPDate && DateAgrees(xmp, row, info);
}

// One pass that brings the Info dictionary and XMP into step. Only what differs is written, and an empty value never
// takes the place of a text.
class Reconciler {
 public:
  struct Rules {
    bool xmpWins;
    bool tolerant;  // a write that fails is left out
    bool complete;  // otherwise entries that only one side has stay so
  };
  Reconciler(GODocument& document, GOXMPMetadata& xmp, const Rules& rules)
      : document_(document), xmp_(xmp), rules_(rules) {}

  // Whether anything was written.
  bool Run(bool keepAllAuthors) {
    for (const GInternedName& key : {"CreationDate"_name, "Subject"_name, "Creator"_name, "Producer"_name,
                                     "ModDate"_name, "Title"_name, "Copyright"_name}) {
      if (!onlyLooks_ || key != "ModDate"_name) SettleEntry(key);
    }
    SettleKeywords();
    SettleAuthors(keepAllAuthors);
    SettleTrapped();
    if (!onlyLooks_ && IsPDFA()) SettleZones();
    if (rules_.complete && !rules_.tolerant) DropEmptyEntries();
    return isChanged_;
  }
  // Other than in the date of the last change. Nothing is written.
  bool FindsContradiction() {
    onlyLooks_ = true;
    return Run(true);
  }

 private:
  bool TakesXMP(const GString& info, const GString& value) const {
    return info.IsEmpty() || (rules_.xmpWins && !value.IsEmpty() && !IsSpoiledCopy(value, info));
  }
  bool IsLeft(const GString& info, const GString& value) const {
    return rules_.complete ? info.IsEmpty() && value.IsEmpty() : info.IsEmpty() || value.IsEmpty();
  }
  bool IsPDFA() const { return xmp_.DoesPropertyExist(GOXMPSchema::kPDFA, "part"); }
  // PDF/A predefines no such properties, so one that is added would lack its description.
  bool IsLeftOutOfPDFA(const GInternedName& key, const GString& value) const {
    return value.IsEmpty() && (key == "Trapped"_name || key == "Copyright"_name) && IsPDFA();
  }
  template <class Write>
  void Attempt(const Write& write) {
    try {
      if (!onlyLooks_) write();
      isChanged_ = true;
    } catch (const GAbortException&) {
      throw;
    } catch (const GException&) {
      if (!rules_.tolerant) throw;
    }
  }

  void SettleEntry(const GInternedName& key) {
    GString value;
    ReadText(xmp_, key, value);
    const bool isDate = key == "CreationDate"_name || key == "ModDate"_name;
    const GString info = isDate && rules_.complete ? MendDate(key) : document_.GetInfoEntry(key);
    if (IsLeft(info, value) || IsLeftOutOfPDFA(key, value)) return;
    const bool agree = Agrees(xmp_, key, info, value);
    if (agree && (!rules_.complete || info == value || AreSameMoment(info, value))) return;
    // Of two dates that agree the one with a zone tells more.
    const bool takesXMP = agree ? !NamesZone(info) : TakesXMP(info, value);
    Attempt([&] {
      if (takesXMP) return document_.WriteInfoEntry(key, value);
      WriteText(xmp_, key, info);
      if (!isDate) ComposeInfo(key, info);
    });
  }

  // Validators of PDF/A want the zone on both sides or on none, and take that of Macs, "Z00'00'", for none.
  void SettleZones() {
    for (const GInternedName& key : {"CreationDate"_name, "ModDate"_name}) {
      const GString info = document_.GetInfoEntry(key);
      GString value;
      if (info.IsEmpty() || ReadText(xmp_, key, value) != GOXMPMetadata::kFound) continue;
      const bool tellsZone = NamesZone(info) && info.ToUTF8().find("Z0") == std::string::npos;
      if (tellsZone == HasZone(xmp_, key) || !Agrees(xmp_, key, info, value)) continue;
      Attempt([&] { return tellsZone ? WriteText(xmp_, key, info) : document_.WriteInfoEntry(key, value); });
    }
  }

  // Validators read dates only as PDF writes them. What is none has no counterpart in XMP, and goes where both sides
  // have to agree.
  GString MendDate(const GInternedName& key) {
    const GString info = document_.GetInfoEntry(key), mended = ToPDFDate(info);
    if (mended == info || (mended.IsEmpty() && rules_.tolerant)) return info;
    Attempt([&] {
      if (!mended.IsEmpty()) return document_.WriteInfoEntry(key, mended);
      document_.GetGADocRef().GetInfo().Remove(key);
    });
    return mended;
  }

  // XMP gets texts as they are read: composed. In the Info dictionary letters and accents may stand apart, as Macs have
  // them, and validators compare both to the letter.
  void ComposeInfo(const GInternedName& key, const GString& info) { document_.WriteInfoEntry(key, info); }

  // XMP has them twice: as a list, and as a text, which is the one that has to equal that of the Info dictionary.
  void SettleKeywords() {
    const GString info = document_.GetInfoEntry("Keywords"_name);
    GString text, joined;
    xmp_.GetText(GOXMPSchema::kPDF, "Keywords", text);
    GODocument::ReadXMPValue(xmp_, GOXMPSchema::kDublinCore, "subject", GODocument::kXMPUnorderedList, joined);
    const auto isListed = [&](const GString& keywords) {
      return AreEqual(GODocument::SplitInfoList(keywords), GODocument::SplitInfoList(joined));
    };
    GString value = joined.IsEmpty() || isListed(text) ? text : joined;
    if (IsLeft(info, value)) return;
    const bool agree = !info.IsEmpty() && (text.IsEmpty() ? isListed(info) : text == info);
    if (agree && !rules_.complete) return;
    if (agree || !TakesXMP(info, value)) value = info;

    if (!(value == info)) Attempt([&] { document_.WriteInfoEntry("Keywords"_name, value); });
    if (!(value == text) && (rules_.complete || !text.IsEmpty())) {
      Attempt([&] {
        xmp_.SetText(GOXMPSchema::kPDF, "Keywords", value);
        if (value == info) ComposeInfo("Keywords"_name, info);
      });
    }
    if (!isListed(value) && (joined.IsEmpty() ? rules_.complete : !agree)) {
      Attempt([&] { xmp_.SetBagItems(GOXMPSchema::kDublinCore, "subject", GODocument::SplitInfoList(value)); });
    }
  }

  // The Info dictionary names the first one, or all. Where XMP may list only one, both sides name all in one text.
  void SettleAuthors(bool keepList) {
    GTable<GString> stored;
    const bool isOrdered = ReadList(xmp_, "Author"_name, stored) == GOXMPMetadata::kFound;
    GTable<GString> authors = stored;
    const GString info = document_.GetInfoEntry("Author"_name);
    const GString first = authors.IsEmpty() ? GString() : authors[0];
    const bool namesAll = authors.GetCount() > 1 && AreEqual(GODocument::SplitInfoList(info), authors);
    const bool agree = first == info || namesAll;
    const bool isLeft = IsLeft(info, first) || (info.IsEmpty() && authors.GetCount() > 1 && AllowsOneAuthor(xmp_));
    if (!keepList && authors.GetCount() > 1 && (agree || TakesXMP(info, first))) {
      authors = {namesAll ? info : NameAll(stored)};
      Attempt([&] { document_.WriteInfoEntry("Author"_name, authors[0]); });
    } else if (!agree && !isLeft) {
      if (TakesXMP(info, first)) {
        Attempt([&] { document_.WriteInfoEntry("Author"_name, first); });
      } else {
        authors = {info};
        Attempt([&] { ComposeInfo("Author"_name, info); });
      }
    }
    if (!AreEqual(authors, stored) || (rules_.complete && !isOrdered && !authors.IsEmpty())) {
      Attempt([&] { xmp_.SetSeqItems(GOXMPSchema::kDublinCore, "creator", authors); });
    }
  }

  // They tell nothing, but validators miss their counterparts in XMP. That of the keywords is the text, not the list.
  void DropEmptyEntries() {
    for (const Row& row : kRows) {
      GString info, value;
      if (row.kind == GODocument::kXMPUnorderedList) continue;
      if (!document_.ReadInfoEntry(row.key, info) || !info.IsEmpty()) continue;
      if (GODocument::ReadXMPValue(xmp_, row.schema, row.property, row.kind, value) != GOXMPMetadata::kAbsent) continue;
      Attempt([&] { document_.GetGADocRef().GetInfo().Remove(row.key); });
    }
  }

  void SettleTrapped() {
    GString value, info;
    xmp_.GetText(GOXMPSchema::kPDF, "Trapped", value);
    document_.ReadInfoTrapped(info);
    if (IsLeft(info, value) || value == info || IsLeftOutOfPDFA("Trapped"_name, value)) return;
    const bool isToldByXMP = TellsTrapped(value);
    const bool takesXMP = isToldByXMP != TellsTrapped(info) ? isToldByXMP : TakesXMP(info, value);
    Attempt([&] { takesXMP ? document_.WriteInfoTrapped(value) : WriteTrapped(xmp_, info); });
  }

  GODocument& document_;
  GOXMPMetadata& xmp_;
  Rules rules_;
  bool onlyLooks_ = false;
  bool isChanged_ = false;
};

}  // namespace

class GODocument::MetadataObserver final : public GObserver {
 public:
  explicit MetadataObserver(GODocument& document) : document_(document) {}
  void UpdateWithMessage(GSubject& subject, std::int32_t message) override {
    document_.OnSubjectMessage(static_cast<GOXMPMetadata&>(subject), message);
  }

 private:
  GODocument& document_;
};

// Who writes decides first which side is the newer one: the dates that it writes itself must not count.
class GODocument::HeldMetadataState {
 public:
  explicit HeldMetadataState(GODocument& document) : document_(document), wasHeld_(document.holdsMetadataState_) {
    if (!wasHeld_) {
      document_.metadataState_ = MetadataState::kUnknown;
      document_.GetMetadataState();
    }
    document_.holdsMetadataState_ = true;
  }
  HeldMetadataState(const HeldMetadataState&) = delete;
  HeldMetadataState& operator=(const HeldMetadataState&) = delete;
  ~HeldMetadataState() {
    document_.holdsMetadataState_ = wasHeld_;
    if (!wasHeld_) document_.metadataState_ = MetadataState::kUnknown;
  }

 private:
  GODocument& document_;
  bool wasHeld_;
};

GODocument::MetadataState GODocument::GetMetadataState() {
  if (metadataState_ == MetadataState::kUnknown) {
    if (GetXMPSnapshot()) {
      UpdateMetadataSyncState();
    } else {
      metadataState_ = MetadataState::kInfoWins;
    }
  }
  return metadataState_;
}

void GODocument::UpdateMetadataSyncState() {
  const auto read = [](const GString& text) {
    GDateTime date;
    date.SetNoon(1, 1, 1980, true);
    ParseDate(text, date);
    return date;
  };
  GString stored = GetXMPInfoEntry("MetadataDate"_name);
  if (stored.IsEmpty()) stored = GetXMPInfoEntry("ModDate"_name);
  const bool isInfoNewer = read(GetInfoEntry("ModDate"_name)).Compare(read(stored)) > 0;
  metadataState_ = isInfoNewer ? MetadataState::kInfoWins : MetadataState::kXMPWins;
}

// The editable object.

GOXMPMetadata* GODocument::GetXMPMetadata(bool create) {
  GOObjectFactory* factory = GOObjectFactory::GetInstance();
  if (!factory) return nullptr;
  GOXMPMetadata* xmp = factory->GetXMPMetadata(doc_, create ? GOXMPAccess::kLoadOrEmpty : GOXMPAccess::kLoad);
  if (!xmp) return nullptr;
  // Others may have repaired, replaced or removed the packet.
  const GAObject stored = doc_.GetRoot().Get("Metadata"_name);
  if (!(xmp->GetSource() == stored) && !(xmp->GetSource().IsNull() && stored.IsNull())) xmp->LoadFromDocument(doc_);
  if (!create && stored.IsNull() && !GOXMPPropertyIterator(*xmp).Next()) return nullptr;
  if (!metadataObserver_) metadataObserver_ = std::make_shared<MetadataObserver>(*this);
  xmp->Attach(*metadataObserver_);
  return xmp;
}

void GODocument::WriteXMPMetadata() {
  const HeldMetadataState held(*this);
  GOXMPMetadata* xmp = GetXMPMetadata(false);
  if (!xmp) return;
  // Before other documents over the same file hear of it.
  OnSubjectMessage(*xmp, GOXMPMetadata::kWillSerialize);
  xmp->SaveToDocument(doc_);
}

bool GODocument::OnSubjectMessage(GOXMPMetadata& subject, std::int32_t message) {
  GOObjectFactory* factory = GOObjectFactory::GetInstance();
  if (!factory || factory->GetXMPMetadata(doc_, GOXMPAccess::kCachedOnly) != &subject) return false;
  if (message != GOXMPMetadata::kWillSerialize || !subject.IsWellFormed()) return true;
  WriteText(subject, "MetadataDate"_name, GString());
  // A new packet says all that the Info dictionary does; one that was there stays as it is where nothing contradicts.
  return Reconcile(subject, true, true, !GetXMPSnapshot());
}

// What XMP says.

std::int32_t GODocument::ReadXMPInfoEntry(const GInternedName& key, GString& value) {
  const GOXMPMetadata* xmp = GetXMPSnapshot();
  return xmp ? ReadText(*xmp, key, value) : GOXMPMetadata::kAbsent;
}

std::int32_t GODocument::ReadXMPInfoEntryList(const GInternedName& key, GTable<GString>& list) {
  const GOXMPMetadata* xmp = GetXMPSnapshot();
  return xmp ? ReadList(*xmp, key, list) : GOXMPMetadata::kAbsent;
}

GString GODocument::GetXMPInfoEntry(const GInternedName& key) {
  GString value;
  ReadXMPInfoEntry(key, value);
  return value;
}

void GODocument::SetXMPInfoEntry(const GInternedName& key, const GString& value) {
  if (GOXMPMetadata* xmp = GetXMPMetadata(true)) WriteText(*xmp, key, value);
}

void GODocument::SetXMPTrapped(const GString& text) {
  if (GOXMPMetadata* xmp = GetXMPMetadata(true)) WriteTrapped(*xmp, text);
}

bool GODocument::IsPDFVT() {
  const std::string version = GetXMPInfoEntry("GTS_PDFVTVersion"_name).ToUTF8();
  return version == "PDF/VT-1" || version == "PDF/VT-2";
}

// Both sides.

GString GODocument::GetMergedInfoEntry(const GInternedName& key) {
  GString value, info;
  GTable<GString> authors;
  const std::int32_t status = ReadXMPInfoEntry(key, value);
  if (key == "Author"_name) ReadXMPInfoEntryList(key, authors);
  const bool hasInfo = ReadInfoEntry(key, info);
  const bool xmpHolds = GetMetadataState() == MetadataState::kXMPWins && status == GOXMPMetadata::kFound;
  const GString& copy = authors.GetCount() == 1 ? authors[0] : value;
  if (!hasInfo || (xmpHolds && !IsSpoiledCopy(copy, info))) return value;
  // The Info dictionary names only the first one.
  return !authors.IsEmpty() && authors[0] == info ? value : info;
}

void GODocument::SetInfoEntry(const GInternedName& key, const GString& value) {
  CheckPermission(kGOMayModify);
  const HeldMetadataState held(*this);
  GTable<GString> authors = key == "Author"_name ? SplitInfoList(value) : GTable<GString>();
  const GOXMPMetadata* xmp = authors.GetCount() > 1 ? GetXMPMetadata(false) : nullptr;
  if (xmp && AllowsOneAuthor(*xmp)) authors = {NameAll(authors)};
  SetXMPInfoEntry(key, authors.IsEmpty() ? value : JoinInfoList(authors));
  WriteInfoEntry(key, authors.IsEmpty() ? value : authors[0]);
  SyncInfoAndXMP(true, true);
  WriteXMPMetadata();
}

bool GODocument::RemoveInfoEntry(const GInternedName& key) {
  const HeldMetadataState held(*this);
  bool isRemoved = false;
  if (GOXMPMetadata* xmp = GetXMPMetadata(false)) {
    for (const Row& row : kRows) {
      if (row.key != key || !xmp->DoesPropertyExist(row.schema, row.property)) continue;
      isRemoved |= xmp->DeleteProperty(row.schema, row.property);
    }
  }
  if (doc_.HasInfo() && doc_.GetInfo().Contains(key)) {
    doc_.GetInfo().Remove(key);
    isRemoved = true;
  }
  if (!isRemoved) return false;
  if (GOXMPMetadata* xmp = GetXMPMetadata(false)) Reconcile(*xmp, true, true, true);
  WriteXMPMetadata();
  return true;
}

void GODocument::SetTrapped(TrappedState state) {
  CheckPermission(kGOMayModify);
  const HeldMetadataState held(*this);
  const GString text(state == kTrapped ? "True" : state == kNotTrapped ? "False" : "");
  SetXMPTrapped(text);
  WriteInfoTrapped(text);
  SyncInfoAndXMP(true, true);
  WriteXMPMetadata();
}

bool GODocument::SyncInfoAndXMP(bool tolerant, bool keepAllAuthors) {
  const HeldMetadataState held(*this);
  GOXMPMetadata* xmp = GetXMPMetadata(true);
  return xmp && Reconcile(*xmp, tolerant, keepAllAuthors, true);
}

bool GODocument::SynchronizeMetadata(bool keepAllAuthors) {
  const HeldMetadataState held(*this);
  const bool isChanged = SyncInfoAndXMP(false, keepAllAuthors);
  if (isChanged) WriteXMPMetadata();
  return isChanged;
}

bool GODocument::Reconcile(GOXMPMetadata& xmp, bool tolerant, bool keepAllAuthors, bool complete) {
  if (!xmp.IsWellFormed()) return false;
  const HeldMetadataState held(*this);
  return Reconciler(*this, xmp, {metadataState_ == MetadataState::kXMPWins, tolerant, complete}).Run(keepAllAuthors);
}

// Saving.

// False when the writer is to stamp alone, since only the Info dictionary is there. A document without any metadata
// gets none for the date: with one side alone the two would differ.
bool GODocument::StampDates(bool isPDFVT) {
  GOXMPMetadata* xmp = GetXMPMetadata(false);
  if (!xmp || !xmp->IsWellFormed()) return !doc_.HasInfo();
  const HeldMetadataState held(*this);
  GBuffer now;
  GDateTime::Now().ToPDFString(now);
  const GString text = GString::FromUTF8(now.View());
  try {
    CheckPermission(kGOMayModify);
    // A save alone settles no contradiction, and dates in the packet would make its outdated side the newer one.
    const GOXMPMetadata* stored = GetXMPSnapshot();
    if (metadataState_ == MetadataState::kInfoWins && stored && xmp->HasSameContent(*stored) &&
        Reconciler(*this, *xmp, {}).FindsContradiction()) {
      return false;
    }
    if (isPDFVT) WriteText(*xmp, "GTS_PDFVTModDate"_name, text);
    WriteText(*xmp, "ModDate"_name, text);
    WriteText(*xmp, "MetadataDate"_name, text);
    WriteInfoEntry("ModDate"_name, text);
    if (!xmp->SaveDatesToDocument(doc_)) WriteXMPMetadata();
  } catch (const GOSimpleException& exception) {
    // Metadata that the toolkit can't write stay as they were: a date is no reason to refuse a save.
    constexpr std::int32_t kHarmless[] = {GOCode::kMayNotModify, GOCode::kMayNotAnnotate, GOCode::kXMPFailure,
                                          GOCode::kXMPBadValue, GOCode::kXMPSerialize};
    if (std::ranges::find(kHarmless, exception.GetCode()) == std::end(kHarmless)) throw;
  }
  return true;
}

namespace {

// The signatures of others would not hold in a file that is written anew.
bool MayKeepFile(const GADoc& doc, const GADocSaveParams& params) {
  if (!params.IsPlain() || doc.IsModified()) return false;
  // Only a table that is a stream leads to object streams.
  const std::int32_t given = doc.GetRoot().IsInXRefStream() ? 0 : kGAWithoutObjectStreams;
  if ((doc.GetIntSetting() & ~given) != 0) return false;
  const bool isSigned =
      doc.GetRoot().Contains("Perms"_name) ||
      (GOInteractiveFormManager::GetSigFlags(doc) & GOInteractiveFormManager::kSignaturesExist) != 0 ||
      !GODigitalSignatureSupport::GetSignedFields(doc).empty();  // some programs leave the flag out
  return isSigned && !doc.WasRepaired();
}

// Whoever changes the metadata may leave it to the save to write them.
bool IsWritten(const GOXMPMetadata* metadata, const GOXMPMetadata* stored) {
  return !metadata || !metadata->IsWellFormed() || (stored && metadata->HasSameContent(*stored));
}

}  // namespace

void GODocument::Save(const GADocSaveParams& given) {
  GADocSaveParams params = given;
  GSignal<GPair<GODocument*, const GADocSaveParams*>>::For(kGOWillSaveDocument).Emit({this, &params});
  GSignal<GODocument*>::For(kGOWillChangeDocument).Emit(this);
  destinations_->Settle(*this, *pageTree_);
  pageTree_->DropUnusedResources();
  const bool isPDFVT = IsPDFVT();
  if (isPDFVT) UpdateDocumentParts();
  params.SetKeepBytes(!signParams_ && MayKeepFile(doc_, params) && IsWritten(GetXMPMetadata(false), GetXMPSnapshot()));
  doc_.SetKeepModDate(params.KeepsBytes() || StampDates(isPDFVT));
  ResetCaches(true);
  if (const std::shared_ptr<GODocSignParams> signParams = std::move(signParams_)) {
    GODigitalSignatureSupport::SaveSigned(doc_, params, *signParams);
  } else {
    doc_.Save(params);
  }
  GSignal<GODocument*>::For(kGODidChangeDocument).Emit(this);
}
