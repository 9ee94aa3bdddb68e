/*
 * Stacks font file managers into levels and gives for each level a stream manager that searches
 * the level's own files and, where the level has a base, also the manager of that lower level. One
 * process-wide stack is made and dropped by the steps of a module object, which the start and stop
 * calls drive.
 */
#include "PDFObjectLayer/fonts/GOFontStateStack.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GModuleStart.h"

namespace {

std::unique_ptr<GOFontStateStack>& FontModuleState() {
  static auto& state = *new std::unique_ptr<GOFontStateStack>;  // a host may stop the library after exit began
  return state;
}

constexpr GModuleStart::Step kFontModuleSteps[] = {
    {[] { FontModuleState() = std::make_unique<GOFontStateStack>(); }, [] { FontModuleState().reset(); }}};
constinit GModuleStart fontModuleStart(kFontModuleSteps);

}  // namespace

GFParsedStreamManager* GOFontStateStack::GetStreamManager(std::int32_t level) {
  return HasLevel(level) ? levels_[level].manager.Get() : &noStreams_;
}

GFFileManager* GOFontStateStack::GetFileManager(std::int32_t level) {
  return HasLevel(level) ? levels_[level].files : &noFiles_;
}

void GOFontStateStack::Push(std::unique_ptr<GFFileManager> files, bool independent) {
  PushAt(std::move(files), independent ? -1 : GetHeight() - 1);
}

void GOFontStateStack::PushAt(std::unique_ptr<GFFileManager> files, std::int32_t baseLevel) {
  // The raw pointer has to be taken before the move below leaves files null.
  Level level{{}, files.get()};
  level.manager = GMakeShared<GFParsedStreamManagerFiles>(std::move(files));
  // On an empty stack this gives -1, so the new level stands alone; with three levels a base of 7
  // becomes 2.
  baseLevel = std::min(baseLevel, GetHeight() - 1);
  if (baseLevel >= 0)
    level.manager = GMakeShared<GFParsedStreamManagerCombined>(level.manager, levels_[baseLevel].manager);
  levels_.push_back(std::move(level));
}

void GOFontStateStack::Pop() {
  if (!levels_.empty()) levels_.pop_back();
}

void GOFontModule::Initialize() { fontModuleStart.Start(); }
void GOFontModule::Terminate() { fontModuleStart.Stop(); }

GOFontStateStack* GOGetFontModuleState() { return FontModuleState().get(); }
