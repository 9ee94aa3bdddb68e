#pragma once

#include <optional>
#include <vector>

#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectActions/selectors/standards/GOVSelectByPDFVersion.h"
#include "PDFObjectActions/support/metadata/GOVMetadataSource.h"
#include "PDFObjectLayer/document/GODocument.h"

// What items of documents share with the settings of old profiles, as functions of plain values.

// The versions that are reported. Both numbers are as they are stored: the version is an index from PDF 1.2 on, or the
// viewer that goes with it, and unknown ones count as the last.
struct GpetVersionCondition {
  bool byPDF;
  std::int32_t comparison, version;
  void AppendCheck(GpetList& list) const;
  void AppendSelector(GpetList& list) const;
};
// `version` is such an index; for an unknown one there is no fix.
void GpetSetPDFVersion(GpetList& list, const GpetVersionCondition& first,
                       const std::optional<GpetVersionCondition>& second, std::int32_t version);

// The first keeps what is encoded in ASCII as the second asks for it.
void GpetCompressStreams(GpetList& list, GpetEncoding encoding, bool ignoreUncompressed);
void GpetCheckEncoding(GpetList& list, bool mustBeASCII);
void GpetSetEncoding(GpetList& list, bool toASCII);

// For documents in one of these states.
void GpetSetTrappedState(GpetList& list, const std::vector<GODocument::TrappedState>& reported,
                         GODocument::TrappedState state);

// Documents whose entry contains a text, or does not.
struct GpetInfoRule {
  GOVMetadataSource::InfoType entry;
  bool contains;
  GString text;
  void AppendCheck(GpetList& list) const;
  void AppendFix(GpetList& list, const GString& newText) const;
};
void GpetSetMissingProducer(GpetList& list);
