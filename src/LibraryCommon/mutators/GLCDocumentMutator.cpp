/*
 * Opens a profile or an action list for the host, tells what is in it and writes it back. Opening
 * reads the file into file_ and refreshes the plain part of info_; closing drops file_ but keeps
 * info_, so GetInfo can answer for a closed document. The costly detail is worked out when first
 * asked for and kept until a save. Saving replaces what the document stands for only after the new
 * file was written.
 */
#include "LibraryCommon/mutators/GLCDocumentMutator.h"

#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/mutators/GPrMutators.h"
#include "LumarinLibrary/include/NLM.h"
#include "MutatorLayer/compile/GpetProfileCompiler.h"
#include "MutatorLayer/compile/GpetProfileEditorTool.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/compile/GpetVariables.h"
#include "MutatorLayer/old/GmtOldProfiles.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

// When the list does not compile, only versionSupported has been found out; the syntax check stays
// false and the variable names stay empty, since both need the compiled tree.
GLCMutatorInfo::Detail ExamineActionList(const GmActionList& list) {
  GLCMutatorInfo::Detail detail;
  detail.versionSupported = list.IsVersionSupported();
  GmtVisitorTree tree;
  detail.compiles = GmtCompileActionList(list, tree) == 0;
  if (!detail.compiles) return detail;
  GOVTable table;
  GmtAddVisitorTreeToTable(tree, table);
  detail.passesSyntaxCheck = GPrHasCorrectSyntax(table);
  GmtGetVisitorTreeVariableNames(tree, detail.variableNames);
  return detail;
}

// For work that may change a profile, or end halfway.
std::unique_ptr<GmAcquiredProfile> CopyProfile(const GmProfile& profile) {
  auto copy = std::make_unique<GmAcquiredProfile>();
  if (!copy->IsValid() || !copy->GetProfile()->CopyFrom(profile)) throw GLCException(NLM_E_MUTATOR_FILE);
  return copy;
}

// The tests run on a copy, so the opened profile stays as it was read. Unlike an action list, a
// profile that fails to compile still has its other fields filled in.
GLCMutatorInfo::Detail ExamineProfile(const GmProfile& original) {
  const auto copy = CopyProfile(original);
  GmProfile& profile = *copy->GetProfile();
  GLCMutatorInfo::Detail detail;
  detail.compiles = GpetTestProfileCompiles(profile, false) != GpetCompiles::kNo;
  detail.versionSupported = GpetCanReadProfile(profile, false);
  detail.passesSyntaxCheck = GpetTestProfileCompiles(profile, true) != GpetCompiles::kNo;
  GpetCollectProfileVariables(profile, detail.variableNames);
  return detail;
}

}  // namespace

void GLCMutatorInfo::Read(const GmMutator& mutator) {
  name = mutator.GetName();
  author = mutator.GetAuthor();
  company = mutator.GetCompany();
  description = mutator.GetDescription();
  mutator.GetLastChanged(lastChanged);
  lockState = !mutator.IsLocked() ? kUnlocked : mutator.GetLockState() == kLockedFully ? kLockedFully : kLocked;
  // Version 2.15 becomes 2015. The product is formed in 64 bits, so that a large major version
  // does not overflow before the cast narrows it.
  version = static_cast<std::int32_t>(std::int64_t{mutator.GetMajorVersion()} * 1000 + mutator.GetMinorVersion());
  kind = mutator.GetMutatorKind() == GmMutator::kProfile ? kGLCProfile : kGLCActionList;
}

void GLCMutatorInfo::ReadDetail(GmMutator& mutator) {
  detail = mutator.GetMutatorKind() == GmMutator::kProfile ? ExamineProfile(static_cast<GmProfile&>(mutator))
                                                           : ExamineActionList(static_cast<GmActionList&>(mutator));
  // A variable used in several places is reported once.
  GTable<GString> unique;
  for (const GString& variable : detail->variableNames) unique.AddUnique(variable);
  detail->variableNames = unique;
}

GLCDocumentMutator::GLCDocumentMutator(const GPathName& path, std::uint32_t kind)
    : GLCDocument(path), isProfile_(kind == kGLCProfile) {
  // Opened once and closed again, so that a bad file fails in the constructor and info_ is filled
  // from the start.
  Open();
  Close();
}

GLCDocumentMutator::~GLCDocumentMutator() = default;

void GLCDocumentMutator::Load() {
  std::unique_ptr<GfmAcquiredFile> file;
  if (isProfile_) {
    file = std::make_unique<GmAcquiredProfile>(GetPath());
  } else {
    file = std::make_unique<GmAcquiredActionList>(GetPath());
  }
  if (!file->IsValid()) {
    // Gives no result, so it matters only by throwing: a file that can't be read or copied can
    // then report its own error instead of 3203.
    GPrRequireCopy(GetPath());
    throw GLCException(NLM_E_MUTATOR_FILE);
  }
  file_ = std::move(file);
  info_.Read(GetMutator());
}

void GLCDocumentMutator::Unload() { file_.reset(); }

GmMutator& GLCDocumentMutator::GetMutator() {
  if (!file_) throw GLCException(NLM_E_NOT_OPEN);
  if (!file_->IsValid()) Load();  // a save that failed could not read it again
  return static_cast<GmMutator&>(*file_->GetFileProperties());
}

GmProfile& GLCDocumentMutator::GetProfile() {
  if (!isProfile_) throw GLCException(NLM_E_PROFILE);
  return static_cast<GmProfile&>(GetMutator());
}

const GLCMutatorInfo& GLCDocumentMutator::GetInfo(bool quick) {
  // Detail that is already there is returned even without `quick`, and the file is not opened
  // again.
  if (quick || info_.detail) return info_;
  Open();
  try {
    info_.ReadDetail(GetMutator());
  } catch (...) {
    // The opening above must be undone on failure too, or the document would stay open.
    Close();
    throw;
  }
  Close();
  return info_;
}

void GLCDocumentMutator::SaveAs(const GPathName& path) {
  const WorkScope work(*this);
  // Called for its checks alone: it throws when the document is not open, and loads the file again
  // when file_ is no longer valid, before file_ is used below.
  GetMutator();
  file_->SetSourcePath(path);
  if (!(isProfile_ ? SaveProfile(path) : file_->SaveToSource())) throw GLCException(NLM_E_SAVE);
  // Comes after the write, so that a failed save leaves the document with its old path.
  SetPath(path);
  info_.Read(GetMutator());
  // The detail described the content before the save; the next full GetInfo works it out afresh.
  info_.detail.reset();
}

// A later major version is refused, the current one is written from file_ itself, and an earlier
// one is upgraded in a copy first.
bool GLCDocumentMutator::SaveProfile(const GPathName& path) {
  const std::int32_t major = GetProfile().GetMajorVersion();
  if (major > kGpetMajorVersion) throw GLCException(NLM_E_PROFILE_VERSION);
  if (major == kGpetMajorVersion) return GpetProfileEditorTool(static_cast<GmAcquiredProfile&>(*file_)).CommitItems();
  auto upgraded = CopyProfile(GetProfile());
  upgraded->SetSourcePath(path);
  GmProfile& profile = *upgraded->GetProfile();
  // One that can't run as it is would lose what it can't run for.
  if (!GmtIsOldProfileConvertible(profile, false) || !GpetUpgradeProfileToVersion3(profile))
    throw GLCException(NLM_E_ACTION_LIST_UNKNOWN);
  if (!GpetProfileEditorTool(*upgraded).CommitItems()) return false;
  // Only a written upgrade takes the place of the loaded profile; after a failure above, file_
  // still holds the old content. References taken from GetProfile before this end here.
  file_ = std::move(upgraded);
  return true;
}
