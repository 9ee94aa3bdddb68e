/*
 * Adds, removes, lists and fills signature fields. Signing works in two passes, since a signature
 * covers the bytes of the file that contains it: SaveSigned first gives the field a placeholder
 * value, then saves with a finisher that finds the placeholder in the written file and overwrites
 * it with the real byte range and signature. DigSigPatcher holds what both passes share, namely
 * the random marks and the reserved length, so one instance has to serve both. Listeners hear of
 * each stage through signals, and a failed attempt puts the field's former value and the form's
 * flags back unless the signed file is already in place.
 */
#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"

#include <algorithm>
#include <random>
#include <string>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GInStreamDecorators.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "EncryptionLayer/GCryptException.h"
#include "EncryptionLayer/GPKCS12.h"
#include "EncryptionLayer/GPKCS7.h"
#include "PDFObjectLayer/annotations/GOAnnotWidget.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GASavedFile.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

constexpr char kDigest[] = "SHA-256";

GOInteractiveFormManager& GetForms(const GADoc& doc) {
  return *GOObjectFactory::GetInstance()->GetInteractiveFormManager(doc);
}

void Post(GADocSignal signal, const GADict& field, const GAObject& value = GAObject()) {
  GSignal<GADocDigSignatureMessage>::For(signal).Emit({field.GetDoc(), field, value});
}

GBuffer Sign(GInStream& data, const GPKCS12& credential) {
  const GPKCS7 made(data, GBuffer(kDigest), credential.GetPrivateKey(), credential.GetCertificate(),
                    credential.GetFurtherCertificates());
  // An empty encoding counts as a failure here, so callers can rely on getting bytes.
  if (made.GetEncoded().IsEmpty()) throw GCryptException(GCryptException::kEncodingFailed);
  return made.GetEncoded();
}

// Makes the value that a field gets before the file is written, and fills it in afterwards. Its numbers and contents
// are random, which finds them in the file, and as long as what comes in their place.
class DigSigPatcher {
 public:
  // Signatures with one credential differ by a few bytes in length.
  explicit DigSigPatcher(const GPKCS12& credential) {
    GMemoryInStream nothing{GBuffer()};
    // A trial signature over no data shows how much room this credential needs. One of 1000 bytes
    // reserves 1200, one of 1900 reserves 1964. An unusable credential fails here too, before the
    // document is changed.
    contents_.SetLength(std::max(1200, Sign(nothing, credential).GetLength() + 64));
    std::random_device random;
    for (int i = 0; i < 16; ++i) contents_.GetWritable()[i] = static_cast<std::uint8_t>(random());
    std::fill(contents_.GetWritable() + 16, contents_.GetWritable() + contents_.GetLength(), std::uint8_t{0});
    // Fifteen digits are few enough for a double to hold exactly, which MakeSignature needs when
    // it passes the number on, and leave room for offsets of up to fifteen digits.
    number_ = std::uniform_int_distribution<std::int64_t>(100000000000000, 999999999999999)(random);
  }

  GADict MakeSignature(const GADoc& doc) const {
    const GADict signature(doc, kGAIndirect);
    const GAArray range(doc);
    range.Append(GANumber(doc, 0));
    // The leading 0 is final, as the signed data starts with the file. The other three are
    // replaced together by PatchSignature, which searches for the number three times in a row with
    // single spaces between.
    for (int i = 0; i < 3; ++i) range.Append(GANumber(doc, static_cast<double>(number_)));
    signature.Put("ByteRange"_name, range);
    const GAString contents(doc, contents_);
    contents.SetHex(true);
    signature.Put("Contents"_name, contents);
    return signature;
  }

  // Signs all of the file but the contents. Its length stays, so no offset in it changes.
  void PatchSignature(const GASavedFile& saved, const GAObject& value, const GPKCS12& credential) const {
    const std::shared_ptr<GFileBase>& file = saved.GetFile();
    const std::int64_t start = saved.GetByteOffset(value);
    if (start < 0) ThrowNoRoom();
    GBuffer digits;
    HexEncodeBuffer(contents_, digits);
    // The gap runs from "<" to just past ">", hence the 2. With 1200 reserved bytes there are 2400
    // digits, so a gap at 1000 ends at 3402, and a file of 5000 bytes has 1598 left after it.
    const std::int64_t gap = Find(*file, start, "<" + digits.ToStdString() + ">");
    const std::int64_t gapEnd = gap + digits.GetLength() + 2;
    const std::int64_t rest = file->GetLength() - gapEnd;
    const std::string number = std::to_string(number_);
    std::string range = std::to_string(gap) + " " + std::to_string(gapEnd) + " " + std::to_string(rest);
    // Blanks fill the range up to the width of the three placeholders, 3 * 15 + 2 = 47 characters.
    // "1000 3402 1598" takes 14 of them and gets 33 blanks.
    range.resize(3 * number.size() + 2, ' ');
    file->WriteAt(Find(*file, start, number + " " + number + " " + number), range.data(),
                  static_cast<std::int64_t>(range.size()));

    // The range lies within the signed bytes, so it must be in the file before these are read. The
    // two parts leave out the gap, brackets included.
    const GFileInStream whole(file);
    std::vector<GInStreamRef> parts;
    parts.emplace_back(std::make_unique<GPartialInStream>(whole, 0, gap));
    parts.emplace_back(std::make_unique<GPartialInStream>(whole, gapEnd, rest));
    GInStreamConnector data(std::move(parts));
    GBuffer signature = Sign(data, credential);
    if (signature.GetLength() > contents_.GetLength()) ThrowNoRoom();
    HexEncodeBuffer(signature, digits);
    std::string text(digits.View());
    // Unused room is filled with zero digits up to the reserved length, which overwrites every
    // digit of the placeholder. Writing at gap + 1 keeps the "<", and the ">" stays where it was.
    text.resize(2 * static_cast<std::size_t>(contents_.GetLength()), '0');
    file->WriteAt(gap + 1, text.data(), static_cast<std::int64_t>(text.size()));
  }

 private:
  [[noreturn]] static void ThrowNoRoom() {
    throw GCustomException(GException::kGeneral, GString("The saved file has no place for the signature"));
  }

  static std::int64_t Find(const GFileBase& file, std::int64_t start, const std::string& text) {
    const std::int64_t length = static_cast<std::int64_t>(text.size());
    std::string block(std::max<std::size_t>(1 << 16, 2 * text.size()), '\0');
    for (;;) {
      const std::int64_t have = file.ReadAt(start, block.data(), static_cast<std::int64_t>(block.size()));
      if (have < length) ThrowNoRoom();
      const std::size_t found = std::string_view(block.data(), static_cast<std::size_t>(have)).find(text);
      if (found != std::string_view::npos) return start + static_cast<std::int64_t>(found);
      // The next block starts so that a match cut off by the end of this one is seen whole. For a
      // text of 47 characters, a full block of 65536 advances by 65490, and the last 46 bytes are
      // read again. Near the end of the file, fewer bytes remain than the text has, which ends the
      // search with an exception.
      start += have - length + 1;
    }
  }

  GBuffer contents_;
  std::int64_t number_;
};

// Gives the field a value that the save is to fill.
void PrepareSignature(const GADict& field, const GPKCS12& credential, const DigSigPatcher& patcher) {
  const GADoc doc = field.GetDoc();
  if (const GAObject former = field.Get("V"_name); former.Is(kGADict)) {
    // The first signal goes out while the field still has its old value, the second once it is
    // gone; both carry that value, as listeners can't read it from the field afterwards.
    Post(kGAWillRemoveSignature, field, former);
    field.Remove("V"_name);
    Post(kGADidRemoveSignature, field, former);
  }
  Post(kGAWillSign, field);

  const GADict signature = patcher.MakeSignature(doc);
  signature.Put("Name"_name, GAString(doc, credential.GetCertificate().GetSubjectInfo().commonName));
  signature.Put("Type"_name, GAName(doc, "Sig"_name));
  signature.Put("SubFilter"_name, GAName(doc, "adbe.pkcs7.detached"_name));
  signature.Put("Filter"_name, GAName(doc, "Adobe.PPKLite"_name));
  GBuffer now;
  GDateTime::Now().ToPDFString(now);
  signature.Put("M"_name, GAString(doc, now));
  field.Put("V"_name, signature);
}

bool FieldHasPartialName(const GAObject& field, const GString& name) {
  if (!field.Is(kGADict)) return false;
  const GAObject own = GADict::FromObject(field).Get("T"_name);
  return own.Is(kGAString) && GAString::FromObject(own).GetText() == name;
}

bool RemoveWidgets(GOPage& page, const GADict& field) {
  if (page.GetAnnotationCount() == 0) return false;
  bool isRemoved = false;
  for (GTableIterator annotation(page.GetAnnotations(), true); annotation.Next();) {
    const GSharedObject<GOAnnotation> candidate = annotation.Get();
    const GADict& dict = candidate->GetDictionary();
    if (candidate->GetKind() != GOAnnotation::kWidget) continue;
    // The field may be its own widget or have widgets as direct kids. The removal stands on the
    // right of |=, so it also runs once an earlier widget has set the flag.
    if (dict == field || dict.Get("Parent"_name) == field) isRemoved |= page.RemoveAnnotation(*candidate);
  }
  return isRemoved;
}

// With them goes a form that was made for signatures alone.
void RemoveSignatureFlags(const GADoc& doc) {
  const GADict form = GOCachedFieldDict::GetAcroForm(doc);
  if (!form.IsValid()) return;
  if (!GetForms(doc).GetFields(GOSignatureField::GetFieldTypeName(), GOInteractiveFormManager::kAll).empty()) return;
  form.Remove("SigFlags"_name);
  const GAArray fields = GOCachedFieldDict::GetFieldsArray(doc);
  const bool hasFields = fields.IsValid() && fields.GetCount() > 0;
  // "SigFlags" is already gone, so a form with nothing else has one entry if it has an empty
  // "Fields" array, and none without it. Any further entry, such as "DA", keeps the form.
  if (!hasFields && form.GetCount() == (fields.IsValid() ? 1 : 0)) doc.GetRoot().Remove("AcroForm"_name);
}

}  // namespace

void GODigitalSignatureSupport::AddSignatureField(const GADoc& doc, const GString& name, std::int32_t pageIndex,
                                                  const GRect& rect, const GAObject& appearance) {
  GODocument document(doc, false);
  const GSharedObject<GOPage> page = document.GetPage(pageIndex);
  // The page and the permission are asked for before anything is added, so an exception from
  // either leaves the form without a new field.
  document.CheckPermission(kGOMayModify);
  GOInteractiveFormManager& forms = GetForms(doc);
  const auto field = GMakeShared<GOSignatureField>(doc, GSharedObject<GOInteractiveFormField>(), name);
  forms.AddField(field);
  const auto widget = GMakeShared<GOAnnotWidget>(doc, rect);
  if (!appearance.IsNull()) widget->GetDictionary().Put("AP"_name, appearance);
  widget->SetFlags(GOAnnotation::kPrint);
  widget->SetField(field, true);
  page->AddAnnotation(widget);
  Post(kGADidAddSignatureField, field->GetDict());
}

void GODigitalSignatureSupport::RemoveSignatureField(const GADoc& doc, const GString& name) {
  const GAArray fields = GOCachedFieldDict::GetFieldsArray(doc);
  if (!fields.IsValid()) return;
  GADict field;
  GAArrayIterator elements(fields, true);
  // Looks at the entries of the form's own list and stops at the first match; kids further down
  // aren't searched. Without a match, the method ends before the permission check and sends no
  // signal.
  for (GAObject element; !field.IsValid() && elements.Next(element);) {
    if (FieldHasPartialName(element, name)) field = GADict::FromObject(element);
  }
  if (!field.IsValid()) return;

  GODocument document(doc, false);
  document.CheckPermission(kGOMayModify);
  // A field that is its own widget says where that is, which spares a look at all pages.
  const GAObject own = field.Contains("Kids"_name) ? GAObject() : field.Get("P"_name);
  const std::int32_t known = own.Is(kGADict) ? document.GetPageIndexOfPage(GADict::FromObject(own)) : -1;
  if (known < 0 || !RemoveWidgets(*document.GetPage(known), field)) {
    // Used when the field names no page or that page had no widget of it. It goes through all
    // pages without stopping at a hit, because the kids of one field may be on several.
    for (std::int32_t i = document.GetPageCount(); i-- > 0;) RemoveWidgets(*document.GetPage(i), field);
  }
  GetForms(doc).RemoveFields({field});
  // Has to follow RemoveFields, as it asks the form whether signature fields are left.
  RemoveSignatureFlags(doc);
  Post(kGADidRemoveSignatureField, field);
}

std::vector<GSharedObject<GOSignatureField>> GODigitalSignatureSupport::GetSignedFields(const GADoc& doc) {
  struct Place {
    GADict dict;
    bool isSignature;  // by its own type or that of a field above it
    GSharedObject<GOInteractiveFormField> above;
  };
  std::vector<GSharedObject<GOSignatureField>> found;
  std::vector<Place> waiting;
  std::unordered_set<GAObject> met;
  // So that they come off the end of the list in their order.
  const auto enter = [&](const GAArray& list, bool isSignature, const GSharedObject<GOInteractiveFormField>& above) {
    for (std::int32_t i = list.IsValid() ? list.GetCount() : 0; i-- > 0;) {
      if (const auto dict = GAFind<GADict>(list, i)) waiting.push_back({*dict, isSignature, above});
    }
  };
  const GAArray listed = GOCachedFieldDict::GetFieldsArray(doc);
  if (listed.IsValid()) {
    // pdfsig leaves the field in which it signs out of some forms: only the page has it.
    const std::shared_ptr<GOPageTree> pages = GOPageTree::For(doc);
    // These widgets go in first and so come off the stack last. A field that the form lists as
    // well is then reached through the form, with the field above it, and its second entry is
    // dropped.
    for (std::int32_t i = 0;; ++i) {
      const GADict page = pages->GetPage(i);
      if (!page.IsValid()) break;
      const auto annotations = GAFind<GAArray>(page, "Annots"_name);
      for (std::int32_t j = 0; annotations && j < annotations->GetCount(); ++j) {
        const auto widget = GAFind<GADict>(*annotations, j);
        const auto type = widget ? GAFind<GAName>(*widget, "FT"_name) : std::nullopt;
        if (type && type->Equals(GOSignatureField::GetFieldTypeName())) waiting.push_back({*widget, true, {}});
      }
    }
  }
  enter(listed, false, {});
  while (!waiting.empty()) {
    auto [dict, isSignature, above] = std::move(waiting.back());
    waiting.pop_back();
    // Drops repeated entries, and also ends the walk when "Kids" lead back to a field above.
    if (!met.insert(dict).second) continue;
    if (const auto type = GAFind<GAName>(dict, "FT"_name)) {
      // A type of its own overrides the inherited one, for this field and those below.
      isSignature = type->Equals(GOSignatureField::GetFieldTypeName());
    }
    // Made for unsigned fields as well, since their kids need it as the field above them.
    const auto field = GMakeShared<GOSignatureField>(dict, above);
    if (isSignature && !dict.Get("V"_name).IsNull()) {
      found.push_back(field);
    } else if (const auto kids = GAFind<GAArray>(dict, "Kids"_name)) {
      enter(*kids, isSignature, field);
    }
  }
  return found;
}

void GODigitalSignatureSupport::SaveSigned(GADoc& doc, const GADocSaveParams& params, const GODocSignParams& sign) {
  GADict field;  // once it has the new value
  GAObject formerValue;
  const std::int32_t formerFlags = GOInteractiveFormManager::GetSigFlags(doc);
  bool isSigned = false;
  const auto isInPlace = [&] { return isSigned && !doc.IsModified(); };  // the new file
  // Until field is set nothing has been changed, so there is nothing to restore or report.
  const auto giveUp = [&] {
    if (!field.IsValid()) return;
    if (!isInPlace()) {
      field.Put("V"_name, formerValue);
      GOInteractiveFormManager::SetSigFlags(doc, formerFlags);
    }
    GSignal<GADocDigSignatureMessage>::For(kGASigningFailed).Emit({doc, field, GAObject()});
  };
  try {
    const auto found = GetForms(doc).FindSignatureField(sign.GetFieldName());
    if (!found) throw GLngException(GOCode::kSignatureFieldMissing, sign.GetFieldName());
    GPathName file;
    GBuffer passPhrase;
    sign.GetCredential(file, passPhrase);
    // A file or pass phrase that doesn't work throws here, with the document still untouched.
    const GPKCS12 credential(file, passPhrase);
    const DigSigPatcher patcher(credential);
    formerValue = found->GetDict().Get("V"_name);
    // Set only after the former value is kept and before the first change, so giveUp can restore
    // the field even when PrepareSignature stops halfway.
    field = found->GetDict();
    PrepareSignature(field, credential, patcher);
    GOInteractiveFormManager::SetSigFlags(doc, formerFlags | GOInteractiveFormManager::kAppendOnly);
    // The finisher goes into a copy, so the plain save at the end, which uses params, doesn't try
    // to sign.
    GADocSaveParams signing = params;
    signing.SetFinisher([&](const GASavedFile& saved) {
      patcher.PatchSignature(saved, field.Get("V"_name), credential);
      isSigned = true;
    });
    doc.Save(signing);
    // Asks found for the dictionary again, because the save replaces the document's objects and
    // field may refer to an old one.
    Post(kGADidSign, found->GetDict(), found->GetDict().Get("V"_name));
    return;
  } catch (const GAbortException&) {
    // An abort ends the whole save: unlike other failures, it isn't followed by an unsigned one.
    giveUp();
    throw;
  } catch (const GException& exception) {
    // Asked before giveUp, whose signal can reach listeners that modify the document and so change
    // the answer.
    const bool isSaved = isInPlace();
    giveUp();
    if (isSaved) return;  // with its signature: whoever needs the document next hears why it can't be read
    if (sign.IsRequired()) throw;
    sign.LogError(exception.GetText());
  }
  // Reached when signing failed but isn't required: the error is logged, the former value is back,
  // and the document is saved without the new signature.
  doc.Save(params);
}
