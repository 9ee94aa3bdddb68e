/*
 * Translates plain settings for whole documents into checks, selectors and fixes on a GpetList. A
 * fix applies to what the selectors before it have picked, so selectors are appended first, are
 * joined by Or where there are several, and the fix comes last. Settings that would leave a fix
 * without a valid target or selector add nothing. The version condition and the info rule serve
 * both sides, so that a check and its fix start from the same values.
 */
#include "MutatorLayer/itemcore/GpetDocumentSteps.h"

#include "PDFObjectActions/checks/document/GOVCheckDocDataFormat.h"
#include "PDFObjectActions/checks/metadata/GOVCheckInfoString.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFVersion.h"
#include "PDFObjectActions/fixes/document/GOVChangeDocumentEncoding.h"
#include "PDFObjectActions/fixes/document/GOVCompressStreams.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeDocumentInfo.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeTrappedFlag.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFVersion.h"
#include "PDFObjectActions/selectors/metadata/GOVSelectByDocInfo.h"
#include "PDFObjectActions/selectors/metadata/GOVSelectByTrappedFlag.h"

namespace {

// The count is the length of both version tables below. Index 0 is PDF 1.2, so adding 2 to an
// index gives the minor version.
constexpr std::int32_t kVersionCount = 6, kFirstMinorVersion = 2;

GOVSelectByPDFVersion::Version GetReferenceVersion(const GpetVersionCondition& condition) {
  using S = GOVSelectByPDFVersion;
  constexpr S::Version kPDFVersions[kVersionCount] = {S::kPDF12, S::kPDF13, S::kPDF14, S::kPDF15, S::kPDF16, S::kPDF17};
  constexpr S::Version kViewers[kVersionCount] = {S::kAcrobat3, S::kAcrobat4, S::kAcrobat5,
                                                  S::kAcrobat6, S::kAcrobat7, S::kAcrobat8};
  const bool isKnown = condition.version >= 0 && condition.version < kVersionCount;
  // An unknown index falls back to the last entry: 9 gives kPDF17 or kAcrobat8.
  return (condition.byPDF ? kPDFVersions : kViewers)[isKnown ? condition.version : kVersionCount - 1];
}

GComparatorBase::Operator GetReportedRelation(const GpetVersionCondition& condition) {
  using Compare = GComparatorBase;
  // The order is that of GpetComparison, since the stored number is the index. An unknown one
  // counts as GreaterOrEqual.
  constexpr Compare::Operator kRelations[] = {Compare::Less,     Compare::LessOrEqual, Compare::Equal,
                                              Compare::NotEqual, Compare::Greater,     Compare::GreaterOrEqual};
  const bool isKnown = condition.comparison >= 0 && condition.comparison < std::ssize(kRelations);
  return isKnown ? kRelations[condition.comparison] : Compare::GreaterOrEqual;
}

}  // namespace

// The check gets the opposite of the reported relation, the selector below the relation itself. To
// report versions less than PDF 1.4, comparison 0 and version 2, this passes GreaterOrEqual and
// the selector Less.
void GpetVersionCondition::AppendCheck(GpetList& list) const {
  list.Check<GOVCheckPDFVersion>(GetReferenceVersion(*this),
                                 GComparatorBase::NegateOperator(GetReportedRelation(*this)));
}

void GpetVersionCondition::AppendSelector(GpetList& list) const {
  list.Select<GOVSelectByPDFVersion>(GetReferenceVersion(*this), GetReportedRelation(*this));
}

void GpetSetPDFVersion(GpetList& list, const GpetVersionCondition& first,
                       const std::optional<GpetVersionCondition>& second, std::int32_t version) {
  // This has to come before the selectors, or they would stay on the list without a fix of their
  // own.
  if (version < 0 || version >= kVersionCount) return;
  first.AppendSelector(list);
  if (second) {
    second->AppendSelector(list);
    // Joins the two selectors just added, so a document that meets either condition is changed.
    list.Or();
  }
  // Index 2 becomes 1 and 4, that is PDF 1.4.
  list.Fix<GOVChangePDFVersion>(1, version + kFirstMinorVersion);
}

// Binary turns all three ASCII switches off and kASCII turns them all on. Any other encoding keeps
// existing ASCII and converts hex to ASCII85, but does not encode anew.
void GpetCompressStreams(GpetList& list, GpetEncoding encoding, bool ignoreUncompressed) {
  list.Fix<GOVCompressStreams>(/*keepASCII=*/encoding != GpetEncoding::kBinary,
                               /*encodeASCII=*/encoding == GpetEncoding::kASCII,
                               /*hexToASCII85=*/encoding != GpetEncoding::kBinary, ignoreUncompressed);
}

void GpetCheckEncoding(GpetList& list, bool mustBeASCII) {
  using Formats = GOVSelectByDocDataFormat;
  list.Check<GOVCheckDocDataFormat>(mustBeASCII ? Formats::kASCII : Formats::kBinary);
}

void GpetSetEncoding(GpetList& list, bool toASCII) {
  using Formats = GOVSelectByDocDataFormat;
  // Selects the format opposite to the wanted one, so that documents already in it are left alone.
  list.Select<Formats>(toASCII ? Formats::kBinary : Formats::kASCII);
  list.Fix<GOVChangeDocumentEncoding>(toASCII ? GOVChangeDocumentEncoding::kApplyASCII
                                              : GOVChangeDocumentEncoding::kRemoveASCII);
}

void GpetSetTrappedState(GpetList& list, const std::vector<GODocument::TrappedState>& reported,
                         GODocument::TrappedState state) {
  // Without a state there would be no selector to restrict the fix.
  if (reported.empty()) return;
  for (std::size_t i = 0; i < reported.size(); ++i) {
    list.Select<GOVSelectByTrappedFlag>(reported[i]);
    // Each Or joins the new selector with the result so far, so the first has none: three states
    // give select, select, Or, select, Or.
    if (i > 0) list.Or();
  }
  list.Fix<GOVChangeTrappedFlag>(state, /*onlyIfUnknown=*/false);
}

void GpetInfoRule::AppendCheck(GpetList& list) const {
  using C = GOVCheckInfoString;
  list.Check<C>(entry, contains ? C::kContains : C::kDoesNotContain, /*matchCase=*/false, text);
}

void GpetInfoRule::AppendFix(GpetList& list, const GString& newText) const {
  list.Select<GOVSelectByDocInfo>(entry, contains ? GOVTextCompare::kContains : GOVTextCompare::kDoesNotContain, text);
  // The selector takes the entry itself but the fix takes its index. The result of FindEntry is
  // used directly, so `entry` must be one that it knows.
  list.Fix<GOVChangeDocumentInfo>(GOVMetadataSource::FindEntry(entry)->index, /*remove=*/false, newText);
}

void GpetSetMissingProducer(GpetList& list) {
  // Only an empty producer is selected, so a name that is present is not overwritten.
  list.Select<GOVSelectByDocInfo>(GOVMetadataSource::kProducer, GOVTextCompare::kIsEmpty);
  list.Fix<GOVChangeDocumentInfo>(GOVMetadataSource::kProducerIndex, /*remove=*/false, GString("Unknown"));
}
