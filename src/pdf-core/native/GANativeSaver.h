#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/native/GANativeWriter.h"
#include "pdf-core/native/GASaveInfo.h"

class GALinearizationPlan;
class GAPreparedObjects;
struct GASaveTraits;
struct GALinearLayout;

// One row of the cross-reference that a save writes. Lists of them hold what is there, by number: a file may number its
// objects as wildly as it likes.
struct GAXRefEntry {
  std::uint32_t number = 0;
  bool isInUse = false;
  bool isCompressed = false;
  std::uint32_t generation = 65535;  // or index in the object stream
  std::int64_t value = 0;            // offset, next free number, or number of the object stream
};

// Writes a document, or the update that is to stand behind it: plans which objects go out and under which numbers,
// writes them in the order of the plan, then says where they are.
class GANativeSaver {
 public:
  // `start` is the position that the first byte will have, counted from the header.
  GANativeSaver(GANativeObjectFactory& factory, GOutStream& out, std::int64_t start, const GADocSaveParams& params);
  ~GANativeSaver();
  // Tells what became of the objects.
  GASaveInfo WriteDocument();

 private:
  // Planning.
  void GatherSaveInfo();
  void GatherFrom(std::vector<GAObjRef>& stack, bool mayCompress);
  void GatherChanges();
  void CheckPagesAreReadable();
  void CheckNoPagesStay();
  void MakeOutlinesIndirect();
  void DropEditableSource();
  void DropUsageRights();
  bool TryLinearized();
  void GatherCutOffStream();
  void AddRecord(const GAObjRef& ref, const GASaveTraits& traits, bool mayCompress);
  bool HasObjectStreams() const;
  void DeclareObjectStreams();
  void AssignObjectNumbers();
  void FollowMergedObjects();

  // Objects.
  void WriteHeader();
  void WriteObjects();
  void WriteObject(const GAObjRef& ref, GASaveRecord& record);
  std::uint32_t DrawStreamNumber();
  void PackObject(const GAObjRef& ref, GASaveRecord& record);
  void WriteBody(const GAObjRef& ref, GANativeWriter& writer, bool isPacked);
  void WriteObjectStream();
  // A stream of the file's own with these plain data.
  void WriteNewStream(GANativeWriter& writer, std::uint32_t number, const GADict& dict, const GBuffer& data);
  std::int64_t GetPosition() const { return start_ + writer_.GetCount(); }

  // GANativeSaverXRef.cpp
  void BuildXRefEntries(std::vector<GAXRefEntry>& entries);
  void WriteXRefTable(GANativeWriter& writer, const std::vector<GAXRefEntry>& entries);
  void WriteTrailer(GANativeWriter& writer, std::int64_t startXRef, std::int64_t previous, std::int64_t size);
  void WriteXRefStream(std::vector<GAXRefEntry>& entries, std::int64_t startXRef, std::int64_t previous);
  void WriteXRef();

  // GANativeSaverLinear.cpp
  void WriteLinearized(GALinearizationPlan& plan);
  void NumberLinearized(const GALinearLayout& layout);

  GANativeObjectFactory& factory_;
  GAXRef& xref_;
  const GADocSaveParams& params_;
  const bool incremental_;
  const std::int64_t start_;
  GASaveInfo plan_;
  GANativeWriter writer_;
  std::unique_ptr<GAPreparedObjects> prepared_;  // where objects are only carried over
  std::vector<GAObjRef> uncompressed_;           // whatever their records say so far
  bool losesObjects_ = false;
  std::uint32_t highestMissing_ = 0;  // number that something refers to

  // The object stream that is being filled.
  struct Packer;
  std::unique_ptr<Packer> packer_;
  std::deque<std::uint32_t> streamNumbers_;  // kept for the next ones
};
