/*
 * Keeps the Info dictionary of a document and its XMP metadata in step. A table tells where each
 * Info key lives in XMP, and reads and writes go through it. Where the sides disagree, their
 * modification dates decide which one wins, and a writer holds that decision until it is done.
 * Setters change both sides and then write the packet; just before that, Reconcile settles what
 * still differs. Save stamps the dates first, so that they are part of what is written.
 */
#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

// The form picks the XMP call for a property. kLanguages reads the first item of the array, but
// writes the default language.
enum class Form { kDate, kLanguages, kOrderedList, kText, kList };

// Where XMP has the entries of the Info dictionary. Some keys have only the XMP side.
struct Row {
  GInternedName key;
  const char* schema;
  const char* prefix;
  const char* property;
  Form form;
};

// The order counts for keys with two rows. Readers stop at the first row that is found, so the
// list of keywords goes before their text, while writers fill both.
const Row kRows[] = {
    {"CreationDate"_name, GOXMPSchema::kBasic, "xmp", "CreateDate", Form::kDate},
    {"Subject"_name, GOXMPSchema::kDublinCore, "dc", "description", Form::kLanguages},
    {"Author"_name, GOXMPSchema::kDublinCore, "dc", "creator", Form::kOrderedList},
    {"Creator"_name, GOXMPSchema::kBasic, "xmp", "CreatorTool", Form::kText},
    {"Keywords"_name, GOXMPSchema::kDublinCore, "dc", "subject", Form::kList},
    {"Keywords"_name, GOXMPSchema::kPDF, "pdf", "Keywords", Form::kText},
    {"Producer"_name, GOXMPSchema::kPDF, "pdf", "Producer", Form::kText},
    {"ModDate"_name, GOXMPSchema::kBasic, "xmp", "ModifyDate", Form::kDate},
    {"Title"_name, GOXMPSchema::kDublinCore, "dc", "title", Form::kLanguages},
    {"Copyright"_name, GOXMPSchema::kPDF, "pdf", "Copyright", Form::kText},
    {"MetadataDate"_name, GOXMPSchema::kBasic, "xmp", "MetadataDate", Form::kDate},
    {"GTS_PDFXVersion"_name, GOXMPSchema::kPDFX, "pdfxid", "GTS_PDFXVersion", Form::kText},
    {"PDFAVersion"_name, GOXMPSchema::kPDFA, "pdfaid", "part", Form::kText},
    {"PDFAConformance"_name, GOXMPSchema::kPDFA, "pdfaid", "conformance", Form::kText},
    {"GTS_PDFVTVersion"_name, GOXMPSchema::kPDFVT, "pdfvtid", "GTS_PDFVTVersion", Form::kText},
    {"GTS_PDFVTModDate"_name, GOXMPSchema::kPDFVT, "pdfvtid", "GTS_PDFVTModDate", Form::kDate},
};

// A single value comes back as a list of one, and only when it was found; otherwise the list is
// empty, whatever it held before.
std::int32_t ReadRow(const GOXMPMetadata& xmp, const Row& row, GTable<GString>& list) {
  list.Clear();
  GString text;
  std::int32_t status;
  switch (row.form) {
    case Form::kOrderedList:
      return xmp.GetSeqItems(row.schema, row.property, list);
    case Form::kList:
      return xmp.GetBagItems(row.schema, row.property, list);
    case Form::kDate:
      status = xmp.GetDate(row.schema, row.property, text);
      break;
    case Form::kLanguages:
      status = xmp.GetFirstArrayItem(row.schema, row.property, text);
      break;
    default:
      status = xmp.GetText(row.schema, row.property, text);
  }
  if (status == TXMPMeta::kFound) list.Append(text);
  return status;
}

// The entry as a list and as one text.
std::int32_t ReadEntry(const GOXMPMetadata& xmp, const GInternedName& key, GTable<GString>& list, GString& text) {
  std::int32_t status = TXMPMeta::kAbsent;
  for (const Row& row : kRows) {
    if (row.key != key) continue;
    status = ReadRow(xmp, row, list);
    // Authors in no order are read, too, but do not count as found.
    if (status == TXMPMeta::kBadPath && key == "Author"_name) xmp.GetBagItems(row.schema, row.property, list);
    // Asks the list and not the status, because authors read from an unordered array fill the list
    // although the status stays kBadPath. Keywords that were found only as text are split, so that
    // callers get a list either way.
    if (!list.IsEmpty()) {
      const bool isList = row.form == Form::kOrderedList || row.form == Form::kList;
      text = isList ? GODocument::JoinInfoList(list) : list[0];
      if (!isList && key == "Keywords"_name) list = GODocument::SplitInfoList(text);
    }
    if (status == TXMPMeta::kFound) break;
  }
  return status;
}

// Goes on after the first match, so that keywords reach both the list and the text. A key without
// a row writes nothing. Single-valued forms use the text and ignore the list.
void WriteList(GOXMPMetadata& xmp, const GInternedName& key, const GTable<GString>& list, const GString& text) {
  for (const Row& row : kRows) {
    if (row.key != key) continue;
    // The toolkit refuses properties in a namespace that it does not know, so this has to come
    // before the write.
    GOXMPMetadata::RegisterNamespace(row.schema, row.prefix);
    switch (row.form) {
      case Form::kDate:
        xmp.SetDate(row.schema, row.property, text);
        break;
      case Form::kLanguages:
        xmp.SetLangAltDefault(row.schema, row.property, text);
        break;
      case Form::kOrderedList:
        xmp.SetSeqItems(row.schema, row.property, list);
        break;
      case Form::kList:
        xmp.SetBagItems(row.schema, row.property, list);
        break;
      default:
        xmp.SetText(row.schema, row.property, text);
    }
  }
}

void WriteText(GOXMPMetadata& xmp, const GInternedName& key, const GString& text) {
  const bool isList = key == "Author"_name || key == "Keywords"_name;
  WriteList(xmp, key, isList ? GODocument::SplitInfoList(text) : GTable<GString>(), text);
}

void WriteTrapped(GOXMPMetadata& xmp, const GString& text) {
  // Empty stands for a state that is neither trapped nor untrapped, and is stored as no property
  // at all.
  if (text.IsEmpty()) {
    xmp.DeleteProperty(GOXMPSchema::kPDF, "Trapped");
  } else {
    GOXMPMetadata::RegisterNamespace(GOXMPSchema::kPDF, "pdf");
    xmp.SetText(GOXMPSchema::kPDF, "Trapped", text);
  }
}

bool ParseDate(const GString& text, GDateTime& date) {
  return date.FromPDFString(GBuffer::FromStdString(text.ToUTF8())) != 0;
}

bool AreEqual(const GTable<GString>& a, const GTable<GString>& b) {
  // With both ends given, lists of different length are unequal, and two empty ones are equal.
  return std::equal(a.begin(), a.end(), b.begin(), b.end());
}

// Whether both sides say the same, each in its way: what agrees is left as it was written.
bool DateAgrees(const GOXMPMetadata& xmp, const Row& row, const GString& info) {
  GDateTime ours, theirs;
  bool hasZone = false;
  if (!ParseDate(info, ours) || xmp.GetDateTime(row.schema, row.property, theirs, hasZone) != TXMPMeta::kFound) {
    return false;
  }
  // Dates that mean the same moment agree. When a side names no time zone, comparing moments may
  // fail for the same date, so the local forms are compared as well. An Info text without "+", "-"
  // and "Z" counts as having no zone. When both sides name a zone, only the first test can
  // succeed.
  if (ours == theirs) return true;
  return (!hasZone || info.ToUTF8().find_first_of("+-Z") == std::string::npos) && ours.ToLocal() == theirs.ToLocal();
}

bool Agrees(const GOXMPMetadata& xmp, const GInternedName& key, const GString& info, const GString& value) {
  if (info == value) return true;
  if (key == "Keywords"_name) {
    GString text;
    // Where the packet has the keywords as text, that text alone decides, since it is the direct
    // counterpart of the Info entry. Otherwise the two are compared as lists, so that other
    // separators or spacing need not count as a difference.
    if (xmp.GetText(GOXMPSchema::kPDF, "Keywords", text) == TXMPMeta::kFound) return text == info;
    return !info.IsEmpty() && AreEqual(GODocument::SplitInfoList(info), GODocument::SplitInfoList(value));
  }
  // The result is used without a check, so the key must have a row in the table. Reconcile passes
  // only such keys.
  const Row& row = *std::find_if(std::begin(kRows), std::end(kRows), [&](const Row& row) { return row.key == key; });
  return row.form == Form::kDate && DateAgrees(xmp, row, info);
}

}  // namespace

class GODocument::MetadataObserver final : public GObserver {
 public:
  explicit MetadataObserver(GODocument& document) : document_(document) {}
  void UpdateWithMessage(GSubject& subject, std::int32_t message) override {
    // The cast holds because the observer is attached only to metadata objects, in GetXMPMetadata.
    document_.OnSubjectMessage(static_cast<GOXMPMetadata&>(subject), message);
  }

 private:
  GODocument& document_;
};

// Who writes decides first which side is the newer one: the dates that it writes itself must not count.
class GODocument::HeldMetadataState {
 public:
  // Only the outermost holder decides anew; those inside it find the flag set and keep its
  // decision. SetInfoEntry, for example, holds the state, then WriteXMPMetadata and Reconcile hold
  // it again, and all three work with the same winner.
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
    // The dates may have changed by now, so the next one to ask compares them again.
    if (!wasHeld_) document_.metadataState_ = MetadataState::kUnknown;
  }

 private:
  GODocument& document_;
  bool wasHeld_;
};

GODocument::MetadataState GODocument::GetMetadataState() {
  if (metadataState_ == MetadataState::kUnknown) {
    // Without a packet there is nothing to compare, and the Info dictionary wins.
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
    // Preset to an old date, so that a text which sets nothing still gives something to compare.
    date.SetNoon(1, 1, 1980, true);
    ParseDate(text, date);
    return date;
  };
  GString stored = GetXMPInfoEntry("MetadataDate"_name);
  if (stored.IsEmpty()) stored = GetXMPInfoEntry("ModDate"_name);
  // Info must be strictly newer. An Info date of 2 March against an XMP date of 1 March gives
  // kInfoWins; equal dates give kXMPWins.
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
  // Loads again when the catalog points to another stream than the one the object came from. Null
  // on both sides is no change and has its own test, as the comparison is not relied on for it.
  if (!(xmp->GetSource() == stored) && !(xmp->GetSource().IsNull() && stored.IsNull())) xmp->LoadFromDocument(doc_);
  // An object with no stored packet and not a single property counts as no metadata, unless the
  // caller wants to create some.
  if (!create && stored.IsNull() && !TXMPIterator(*xmp->GetMeta(), "", TXMPIterator::kAllNodes).Next()) return nullptr;
  if (!metadataObserver_) metadataObserver_ = std::make_shared<MetadataObserver>(*this);
  xmp->Attach(*metadataObserver_);
  return xmp;
}

void GODocument::WriteXMPMetadata() {
  // Held over the whole call, because the reconciling may write dates, and these would change the
  // winner halfway.
  const HeldMetadataState held(*this);
  GOXMPMetadata* xmp = GetXMPMetadata(false);
  if (!xmp) return;
  // Before other documents over the same file hear of it.
  OnSubjectMessage(*xmp, GOXMPMetadata::kWillSerialize);
  xmp->SaveToDocument(doc_);
}

bool GODocument::OnSubjectMessage(GOXMPMetadata& subject, std::int32_t message) {
  GOObjectFactory* factory = GOObjectFactory::GetInstance();
  // The message may come from the metadata of another document; only the object that the factory
  // has cached for this one is acted on.
  if (!factory || factory->GetXMPMetadata(doc_, GOXMPAccess::kCachedOnly) != &subject) return false;
  // True here means that the message was meant for this document, not that anything was changed.
  // Metadata that are not well formed are left untouched.
  if (message != GOXMPMetadata::kWillSerialize || !subject.IsWellFormed()) return true;
  WriteText(subject, "MetadataDate"_name, GString());
  // A new packet says all that the Info dictionary does; one that was there stays as it is where nothing contradicts.
  return Reconcile(subject, true, true, !GetXMPSnapshot());
}

// What XMP says.

std::int32_t GODocument::ReadXMPInfoEntry(const GInternedName& key, GString& value) {
  const GOXMPMetadata* xmp = GetXMPSnapshot();
  GTable<GString> list;
  // kAbsent also stands for a document without a packet, and then the value stays as the caller
  // passed it.
  return xmp ? ReadEntry(*xmp, key, list, value) : TXMPMeta::kAbsent;
}

std::int32_t GODocument::ReadXMPInfoEntryList(const GInternedName& key, GTable<GString>& list) {
  const GOXMPMetadata* xmp = GetXMPSnapshot();
  GString text;
  return xmp ? ReadEntry(*xmp, key, list, text) : TXMPMeta::kAbsent;
}

GString GODocument::GetXMPInfoEntry(const GInternedName& key) {
  GString value;
  ReadXMPInfoEntry(key, value);
  return value;
}

void GODocument::SetXMPInfoEntry(const GInternedName& key, const GString& value) {
  // Changes only the object in memory, which is created if need be. It reaches the document with
  // the next WriteXMPMetadata, so callers have to end with that.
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
  const std::int32_t status = ReadXMPInfoEntry(key, value);
  if (GetMetadataState() == MetadataState::kXMPWins && status == TXMPMeta::kFound) return value;
  // XMP is also the fallback when Info has no entry, even if its value was read without counting
  // as found.
  if (!ReadInfoEntry(key, info)) return value;
  if (key == "Author"_name && status != TXMPMeta::kAbsent) {
    // The Info dictionary names only the first one.
    GTable<GString> authors;
    ReadXMPInfoEntryList(key, authors);
    // With authors A and B in XMP and only A in Info, the sides agree and the full XMP text is
    // returned, even when Info wins. With C in Info, C is returned.
    if (!authors.IsEmpty() && authors[0] == info) return value;
  }
  return info;
}

void GODocument::SetInfoEntry(const GInternedName& key, const GString& value) {
  // Comes before any change, so that a refusal leaves both sides as they were.
  CheckPermission(kGOMayModify);
  const HeldMetadataState held(*this);
  SetXMPInfoEntry(key, value);
  const GTable<GString> authors = key == "Author"_name ? SplitInfoList(value) : GTable<GString>();
  // XMP has got all the authors, Info gets the first. Reconcile accepts this pair as equal, so the
  // write below does not undo it.
  WriteInfoEntry(key, authors.IsEmpty() ? value : authors[0]);
  WriteXMPMetadata();
}

bool GODocument::RemoveInfoEntry(const GInternedName& key) {
  const HeldMetadataState held(*this);
  bool isRemoved = false;
  if (GOXMPMetadata* xmp = GetXMPMetadata(false)) {
    // No stop at the first match: keywords have two properties, and both must go.
    for (const Row& row : kRows) {
      if (row.key != key || !xmp->DoesPropertyExist(row.schema, row.property)) continue;
      isRemoved |= xmp->DeleteProperty(row.schema, row.property);
    }
  }
  // The entry has to leave both sides. Left on one, it would be copied back to the other by the
  // next SynchronizeMetadata.
  if (doc_.HasInfo() && doc_.GetInfo().Contains(key)) {
    doc_.GetInfo().Remove(key);
    isRemoved = true;
  }
  if (isRemoved) WriteXMPMetadata();
  return isRemoved;
}

void GODocument::SetTrapped(TrappedState state) {
  CheckPermission(kGOMayModify);
  const HeldMetadataState held(*this);
  // Other states give an empty text, which removes the XMP property.
  const GString text(state == kTrapped ? "True" : state == kNotTrapped ? "False" : "");
  SetXMPTrapped(text);
  WriteInfoTrapped(text);
  WriteXMPMetadata();
}

bool GODocument::SyncInfoAndXMP(bool tolerant, bool keepAllAuthors) {
  const HeldMetadataState held(*this);
  GOXMPMetadata* xmp = GetXMPMetadata(true);
  // Fills gaps on both sides, but only in memory as far as XMP goes; SynchronizeMetadata is the
  // one that also writes the packet.
  return xmp && Reconcile(*xmp, tolerant, keepAllAuthors, true);
}

bool GODocument::SynchronizeMetadata(bool keepAllAuthors) {
  // Held here as well, so that the reconciling inside WriteXMPMetadata uses the same winner as the
  // first one.
  const HeldMetadataState held(*this);
  const bool isChanged = SyncInfoAndXMP(false, keepAllAuthors);
  if (isChanged) WriteXMPMetadata();
  return isChanged;
}

// An empty value never takes the place of a text.
bool GODocument::Reconcile(GOXMPMetadata& xmp, bool tolerant, bool keepAllAuthors, bool complete) {
  if (!xmp.IsWellFormed()) return false;
  const HeldMetadataState held(*this);
  // Can be read directly, since the holder above has made sure that it is decided.
  const bool xmpWins = metadataState_ == MetadataState::kXMPWins;
  const auto takesXMP = [&](const GString& info, const GString& value) {
    // An empty Info entry takes the XMP value whoever wins. Otherwise XMP must win and have a
    // text: with "A" in Info and nothing in XMP, "A" goes to XMP even under kXMPWins.
    return info.IsEmpty() || (xmpWins && !value.IsEmpty());
  };
  const auto isLeft = [&](const GString& info, const GString& value) {
    // Unless the sides are to be completed, an entry that only one of them has is no contradiction
    // and stays that way.
    return !complete && (info.IsEmpty() || value.IsEmpty());
  };
  bool isChanged = false;
  const auto attempt = [&](auto&& write) {
    try {
      write();
      isChanged = true;
    } catch (const GAbortException&) {
      // Caught ahead of the general case, so that an abort gets through even when failures are
      // tolerated.
      throw;
    } catch (const GException&) {
      if (!tolerant) throw;
    }
  };

  // Author and Trapped are missing here because they follow their own rules below.
  for (const GInternedName& key : {"CreationDate"_name, "Subject"_name, "Creator"_name, "Keywords"_name,
                                   "Producer"_name, "ModDate"_name, "Title"_name, "Copyright"_name}) {
    GTable<GString> list;
    GString value;
    ReadEntry(xmp, key, list, value);
    const GString info = GetInfoEntry(key);
    if (isLeft(info, value) || Agrees(xmp, key, info, value)) continue;
    if (!takesXMP(info, value)) {
      attempt([&] { WriteText(xmp, key, info); });
      continue;
    }
    if (key == "Keywords"_name) {
      // The text beside the list may write the same list in another way.
      GString text;
      if (xmp.GetText(GOXMPSchema::kPDF, "Keywords", text) == TXMPMeta::kFound) {
        // If the text holds the same list as the value, its wording goes to Info unchanged. If
        // not, the text is replaced by the joined list, so that the packet does not contradict
        // itself.
        if (AreEqual(SplitInfoList(text), SplitInfoList(value))) {
          value = text;
        } else {
          attempt([&] { xmp.SetText(GOXMPSchema::kPDF, "Keywords", value); });
        }
      }
    }
    attempt([&] { WriteInfoEntry(key, value); });
  }

  GTable<GString> authors;
  GString joined;
  ReadEntry(xmp, "Author"_name, authors, joined);
  const GString author = GetInfoEntry("Author"_name);
  // Cutting is a change of its own: it is done even if the first author already agrees with Info.
  const bool isCut = !keepAllAuthors && authors.GetCount() > 1;
  if (isCut) authors.SetCount(1);
  const GString first = authors.IsEmpty() ? GString() : authors[0];
  // Without a cut, the sides agree when Info names the first author or the whole list. For A and B
  // in XMP, both "A" and a text that splits into A and B are left alone.
  if (isCut || (!isLeft(author, first) && !(first == author) && !AreEqual(SplitInfoList(author), authors))) {
    const bool takesFirst = takesXMP(author, first);
    const GString& value = takesFirst ? first : author;
    // A cut list must be written back even when its own first author wins. With A and B in XMP and
    // A in Info, XMP becomes A and Info is not touched; with C in Info and Info winning, XMP
    // becomes C.
    if (isCut || !takesFirst) attempt([&] { WriteList(xmp, "Author"_name, {value}, value); });
    if (takesFirst && !(first == author)) attempt([&] { WriteInfoEntry("Author"_name, value); });
  }

  GString trapped, infoTrapped;
  xmp.GetText(GOXMPSchema::kPDF, "Trapped", trapped);
  ReadInfoTrapped(infoTrapped);
  // The same rules as for the other entries, but on texts alone, since this one has no row in the
  // table.
  if (!isLeft(infoTrapped, trapped) && !(trapped == infoTrapped)) {
    if (takesXMP(infoTrapped, trapped)) {
      attempt([&] { WriteInfoTrapped(trapped); });
    } else {
      attempt([&] { WriteTrapped(xmp, infoTrapped); });
    }
  }
  return isChanged;
}

// Saving.

// False when the document has no metadata to stamp, and the writer stamps alone.
bool GODocument::StampDates(bool isPDFVT) {
  const GOXMPMetadata* xmp = GetXMPMetadata(false);
  if (!xmp || !xmp->IsWellFormed()) return false;
  const HeldMetadataState held(*this);
  GBuffer now;
  GDateTime::Now().ToPDFString(now);
  const GString text = GString::FromUTF8(now.View());
  try {
    // Must come first: it changes only the object in memory, and SetInfoEntry then writes the
    // packet with both dates in it.
    if (isPDFVT) SetXMPInfoEntry("GTS_PDFVTModDate"_name, text);
    SetInfoEntry("ModDate"_name, text);
  } catch (const GOSimpleException& exception) {
    // Metadata that the toolkit can't write stay as they were: a date is no reason to refuse a save.
    constexpr std::int32_t kHarmless[] = {GOCode::kMayNotModify, GOCode::kMayNotAnnotate, GOCode::kXMPFailure,
                                          GOCode::kXMPBadValue, GOCode::kXMPSerialize};
    // Any other failure stops the save. After one of these the function still returns true, so the
    // writer does not stamp either.
    if (std::ranges::find(kHarmless, exception.GetCode()) == std::end(kHarmless)) throw;
  }
  return true;
}

void GODocument::Save(const GADocSaveParams& params) {
  GSignal<GPair<GODocument*, const GADocSaveParams*>>::For(kGOWillSaveDocument).Emit({this, &params});
  GSignal<GODocument*>::For(kGOWillChangeDocument).Emit(this);
  const bool isPDFVT = IsPDFVT();
  if (isPDFVT) UpdateDocumentParts();
  doc_.SetKeepModDate(StampDates(isPDFVT));
  ResetCaches(true);
  // Moved out before use, so that the parameters serve this one save and a later one is not signed
  // by them, even if this one throws.
  if (const std::shared_ptr<GODocSignParams> signParams = std::move(signParams_)) {
    GODigitalSignatureSupport::SaveSigned(doc_, params, *signParams);
  } else {
    doc_.Save(params);
  }
  GSignal<GODocument*>::For(kGODidChangeDocument).Emit(this);
}
