/*
 * Lets the file registry open, wrap and create profiles and action lists. A shared template checks
 * type and validity and answers null for what it can't serve; its two subclasses fix the file type
 * and fill a new file, profiles with default items and action lists with a first selector. The
 * functions at the end register one client for each type.
 */
#include "MutatorLayer/compile/GpetDBClients.h"

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "BasicFrameworkCoreLayer/streams/GFileKind.h"
#include "MutatorLayer/compile/GmtActionListVisitors.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/files/GfmFactoryRegistry.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

namespace {

template <std::int32_t kType, class File, class Acquired>
class MutatorClient : public GfmFileBaseFactoryClient {
 public:
  std::unique_ptr<GfmFile> OpenFile(const GPathName& path, const GFileTypeRecord* type) const final {
    std::unique_ptr<GfmFile> file;
    // A constructor that throws leaves `file` empty, so the caller gets null, as for a foreign
    // type, a file that is no PDF or one that can't be written.
    GTry([&] {
      if (IsOwn(type) && IsFileOfKind(path, kPDFKind)) file = std::make_unique<File>(path, false);
    });
    return file && file->IsWritable() ? std::move(file) : nullptr;
  }

  std::unique_ptr<GfmAcquiredFile> CreateAcquiredFile(const GPathName& path, const GFileTypeRecord* type) const final {
    auto file = IsOwn(type) ? std::make_unique<Acquired>(path) : nullptr;
    return file && file->IsValid() ? std::move(file) : nullptr;
  }

  std::unique_ptr<GfmAcquiredFile> CreateNewAcquiredFile(const GFileTypeRecord* type) const final {
    auto file = IsOwn(type) ? std::make_unique<Acquired>() : nullptr;
    // Comes before Fill, which dereferences the profile or list inside.
    if (!file || !file->IsValid()) return nullptr;
    Fill(*file);
    return file;
  }

 private:
  static bool IsOwn(const GFileTypeRecord* type) { return type && type->id == kType; }
  virtual void Fill(Acquired& file) const = 0;
};

class GpetDBClient final : public MutatorClient<kGmProfileFileType, GmProfileFile, GmAcquiredProfile> {
  void Fill(GmAcquiredProfile& file) const override { GpetAddDefaultItems(*file.GetProfile()); }
};

class GmtActionDBClient final : public MutatorClient<kGmActionListFileType, GmActionListFile, GmAcquiredActionList> {
  void Fill(GmAcquiredActionList& file) const override {
    // A new list starts with everything selected. The operator can live on the stack, since its
    // settings are written into the list.
    GOVSelectOperator all(GOVSelectOperator::kPushAll);
    GmtWriteVisitorsToActionList({&all}, *file.GetActionList());
  }
};

}  // namespace

void GpetRegisterDBClient() {
  GfmFactoryRegistry::GetInstance().Register(kGmProfileFileType, std::make_unique<GpetDBClient>());
}

void GmtRegisterActionDBClient() {
  GfmFactoryRegistry::GetInstance().Register(kGmActionListFileType, std::make_unique<GmtActionDBClient>());
}
