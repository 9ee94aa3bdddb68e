/*
 * Lays the changes of a session over the table of the file: lookups try the maps of deleted,
 * created and stored objects before they ask the base. TakeFreeObject gives out a number and notes
 * its generation, an ObjectWriter collects the text, and its Flush puts that in the store, where
 * OpenObjectData finds it again. ReturnFreeObject clears these traces and may keep the number for
 * reuse. fileHighest_ divides the numbers the file may know from those added above it.
 */
#include "pdf-core/native/GANativeXRefUpdate.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/objects/GAExceptions.h"

// Gathers the text of one object and stores it with Flush.
class GANativeXRefUpdate::ObjectWriter final : public GOutStream {
 public:
  ObjectWriter(GANativeXRefUpdate& owner, const GAObjRef& ref) : owner_(owner), ref_(ref) {}
  // Writes over a text from a position on, up to its end.
  ObjectWriter(GANativeXRefUpdate& owner, const GAObjRef& ref, GBuffer text, std::int32_t position)
      : owner_(owner), ref_(ref), text_(std::move(text)), position_(position), isPatch_(true) {}
  std::int32_t WriteBytes(const void* data, std::int32_t count) override {
    if (isPatch_) {
      // A patch is cut at the end of the text, whose length so stays the same; the count returned
      // may be less than asked for.
      count = std::min(count, text_.GetLength() - position_);
      std::copy_n(static_cast<const std::uint8_t*>(data), count, text_.GetWritable() + position_);
    } else {
      text_.Append(data, count);
    }
    position_ += count;
    return count;
  }
  // Until this runs, stored_ keeps what it had; afterwards the new text takes the place of an
  // earlier one.
  void Flush() override { owner_.stored_[ref_] = owner_.store_.Store(text_); }
  std::int64_t GetPosition() const override { return position_; }

 private:
  GANativeXRefUpdate& owner_;
  GAObjRef ref_;
  GBuffer text_;
  std::int32_t position_ = 0;
  bool isPatch_ = false;
};

GANativeXRefUpdate::GANativeXRefUpdate(std::unique_ptr<GAXRefOriginal> base) : base_(std::move(base)) {
  TakeBaseAgain();
}

void GANativeXRefUpdate::TakeBaseAgain() { fileHighest_ = highestNumber_ = base_->GetHighestObjectNumber(); }

GAObjRef GANativeXRefUpdate::GetReferenceInUse(std::uint32_t number) const {
  const auto created = created_.find(number);
  if (created != created_.end()) return {number, created->second};
  const GAObjRef ref = base_->GetReferenceInUse(number);
  return freed_.count(ref) ? GAObjRef::None() : ref;
}

std::int64_t GANativeXRefUpdate::GetObjectOffset(const GAObjRef& ref) const {
  return IsCreated(ref) ? 0 : base_->GetObjectOffset(ref);
}

std::unique_ptr<GInStream> GANativeXRefUpdate::OpenObjectData(const GAObjRef& ref, bool& needsDecryption) {
  needsDecryption = false;
  if (freed_.count(ref)) return nullptr;
  const auto found = stored_.find(ref);
  if (found != stored_.end()) return found->second->Open();
  // A created object has no text in the file, so without a stored one there is nothing to open.
  if (IsCreated(ref)) return nullptr;
  return base_->OpenObjectData(ref, needsDecryption);
}

std::unique_ptr<GOutStream> GANativeXRefUpdate::OpenObjectWriter(const GAObjRef& ref) {
  if (ref.GetNumber() <= fileHighest_) changed_.emplace(ref, 0);
  return std::make_unique<ObjectWriter>(*this, ref);
}

std::unique_ptr<GOutStream> GANativeXRefUpdate::OpenPatchStream(const GAObjRef& ref, const GBuffer& key) {
  const auto found = stored_.find(ref);
  if (found == stored_.end()) return nullptr;
  GBuffer text;
  ReadFully(*found->second->Open(), text, static_cast<std::int32_t>(found->second->GetLength()));
  const std::size_t slash = text.View().find('/' + key.ToStdString());
  if (slash == std::string_view::npos) return nullptr;
  // Writing starts behind the slash: in "<</Length 10>>" the slash stands at 2, so the patch
  // begins at 3.
  return std::make_unique<ObjectWriter>(*this, ref, std::move(text), static_cast<std::int32_t>(slash + 1));
}

GAObjRef GANativeXRefUpdate::TakeFreeObject() {
  GAObjRef ref = base_->TakeFreeObject();
  if (ref.GetNumber() == 0) {
    if (!freedInOrder_.empty()) {
      ref = *freedInOrder_.begin();
      freedInOrder_.erase(freedInOrder_.begin());
      // Each entry of freedInOrder_ has one in freed_, so the find succeeds. A number that existed
      // in the file comes back with the next generation, 7 0 as 7 1; another keeps its generation.
      const auto freed = freed_.find(ref);
      const bool existed = freed->second;
      freed_.erase(freed);
      if (existed) ++ref.generation;
    } else {
      // The highest number stands for trailers; a file that leaves no room below it can be saved, not added to.
      if (highestNumber_ + 2 > GAObjRef::kNumberMask) throw GAExLowLevelNative(GACode::kReadOnlyCreate);
      ref = {++highestNumber_, 0};
    }
  }
  ref.word = ref.GetNumber() | GAObjRef::kChanged | GAObjRef::kNew;
  created_[ref.GetNumber()] = ref.generation;
  return ref;
}

bool GANativeXRefUpdate::ReturnFreeObject(const GAObjRef& ref) {
  if (!base_->ReturnFreeObject(ref)) {
    const GAObjRef plain{ref.GetNumber(), ref.generation};
    freed_[plain] = ref.GetNumber() <= fileHighest_ && base_->HasInUseEntry(ref);
    // From generation 65534 on the number stays deleted and is not queued for reuse, so raising it
    // can't pass 65534.
    if (ref.generation < 65534) freedInOrder_.insert(plain);
  }
  changed_.erase(ref);
  if (IsCreated(ref)) created_.erase(ref.GetNumber());
  stored_.erase(ref);
  // Deleted numbers at the top are given back. With 10 the highest of the file and 11 and 12
  // created, deleting 11 leaves the highest at 12; deleting 12 then removes both and it is 10
  // again. Generation 0 suffices, as numbers above the file start with it and keep it on reuse.
  for (GAObjRef last{highestNumber_, 0}; highestNumber_ > fileHighest_ && freed_.erase(last);
       last.word = highestNumber_) {
    freedInOrder_.erase(last);
    --highestNumber_;
  }
  return true;
}

bool GANativeXRefUpdate::IsObjectInUse(const GAObjRef& ref) const {
  if (freed_.count(ref)) return false;
  return changed_.count(ref) || GAXRef::IsObjectInUse(ref);
}

void GANativeXRefUpdate::GetFreeObjects(std::vector<GAObjRef>& free) const {
  base_->GetFreeObjects(free);
  free.insert(free.end(), freedInOrder_.begin(), freedInOrder_.end());
}

bool GANativeXRefUpdate::IsObjectCompressed(const GAObjRef& ref) const {
  return !IsNewOrChanged(ref) && base_->IsObjectCompressed(ref);
}

bool GANativeXRefUpdate::IsFromXRefStream(const GAObjRef& ref) const {
  return !IsNewOrChanged(ref) && base_->IsFromXRefStream(ref);
}
