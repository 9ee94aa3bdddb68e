/*
 * Connects the functions that the host registers with the hooks that ask questions and with the
 * progress centre. A question reaches a hook object, goes to the current centre and from there to
 * the functions of its kind, by priority; the hook then answers the opposite of what the centre
 * says. A hook is installed when a function of its kind is registered and taken out with the last
 * one. Progress comes in through its own object and is passed on to those functions whose step or
 * interval has been reached. Hooks and progressor use the current centre without a test for null,
 * which fixes the order in Create and Destroy.
 */
#include "LumarinLibrary/GVLNotificationCentre.h"

#include <algorithm>
#include <ctime>

#include "LibraryCommon/GPrConfigurationManager.h"
#include "LibraryCommon/GPrProgressCenter.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/NLM_Frame.h"

namespace {

std::unique_ptr<GVLNotificationCentre>& CurrentCentre() {
  static auto& centre = *new std::unique_ptr<GVLNotificationCentre>;
  return centre;
}

class GVLProgressor final : public GPrProgressor {
 public:
  bool ReportProgress(double fraction, std::int32_t page, std::int32_t pageCount, std::int32_t stage) override {
    return GVLNotificationCentre::Instance()->ReportProgress(fraction, page, pageCount, stage);
  }
};

class GVLCallbackCheckFonts final : public GOCallbackCheckFonts {
 public:
  bool CheckFont(const GBuffer& name, FontKind kind) override {
    // The centre says true when all functions agree; the hook says true when at least one does
    // not.
    return !GVLNotificationCentre::Instance()->CheckFonts(name, kind);
  }
};

class GVLCallbackCheckOPI final : public GOCallbackCheckOPI {
 public:
  bool CheckOPI(const GOOPIFileNames* opi13, const GOOPIFileNames* opi20) override {
    return !GVLNotificationCentre::Instance()->CheckOPI(opi13, opi20);
  }
};

class GVLCallbackChangeOPI final : public GOCallbackChangeOPI {
 public:
  bool ChangeOPI(const GOOPIFileNames* opi13, const GOOPIFileNames* opi20, GBuffer& new13, GBuffer& new20) override {
    return !GVLNotificationCentre::Instance()->ChangeOPI(opi13, opi20, new13, new20);
  }
};

template <class Callback, class Base>
void SetHook(bool install) {
  Base::Install(install ? std::make_unique<Callback>() : nullptr);
}

// The questions about OPI files add steps to what a configuration does with a document.
void TellConfigurations(std::int32_t kind) {
  if (kind != NLM_CHECK_FONTS) GPrConfigurationManager::Instance()->MarkCallbacksChanged();
}

// A priority that is no number comes last.
template <class Function, class GetPriority>
void InsertByPriority(std::vector<Function>& functions, const Function& function, GetPriority getPriority) {
  const double priority = getPriority(function);
  const auto isLower = [&](const Function& other) { return getPriority(other) < priority; };
  // The new function goes in front of the first lower one, so equal priorities keep their order: a
  // 3 added to 5, 3, 1 lands between the 3 and the 1.
  functions.insert(std::find_if(functions.begin(), functions.end(), isLower), function);
}

// Work on a small page reports hundreds of times, and this clock costs a call of the kernel each: it is read once for
// every tick of the wall clock, which costs none.
std::int64_t GetProcessorMilliseconds() {
  // One pair for each thread, so no lock is needed. The time kept is the processor time of the
  // whole process, so the intervals of progress functions do not advance while all its threads
  // wait.
  thread_local timespec lastTick{}, time{};
  timespec tick{};
  clock_gettime(CLOCK_MONOTONIC_COARSE, &tick);
  if (tick.tv_nsec != lastTick.tv_nsec || tick.tv_sec != lastTick.tv_sec) {
    lastTick = tick;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
  }
  // Whole milliseconds, rounded down: 2 s and 345678901 ns give 2345.
  return time.tv_sec * std::int64_t{1000} + time.tv_nsec / 1000000;
}

// A host that fails in there can't go on, like one that fails while it hears of progress: it cancels the call.
template <class Function, class Question>
std::int32_t AskHost(Function function, Question* question) {
  try {
    return function(question);
  } catch (...) {
    throw GAbortException();
  }
}

// The names of both entries, as the host gets them.
class OPITexts {
 public:
  // The texts are pointers into the entries and not copies, so the entries must outlive this
  // object. An entry that is null counts as absent, which is not the same as one whose names are
  // all empty.
  OPITexts(const GOOPIFileNames* opi13, const GOOPIFileNames* opi20) : has13_(opi13), has20_(opi20) {
    if (opi13) Fill(*opi13, texts13_);
    if (opi20) Fill(*opi20, texts20_);
  }
  std::int32_t GetVersions() const {
    if (has13_) return has20_ ? NLM_OPI_BOTH : NLM_OPI_13;
    return has20_ ? NLM_OPI_20 : NLM_OPI_NONE;
  }
  const NLM_OPINames* Get13() const { return has13_ ? &texts13_ : nullptr; }
  const NLM_OPINames* Get20() const { return has20_ ? &texts20_ : nullptr; }

 private:
  static void Fill(const GOOPIFileNames& names, NLM_OPINames& texts) {
    // The host gets null for an empty name, not a text of length 0.
    const auto text = [](const GBuffer& name) { return name.IsEmpty() ? nullptr : name.CStr(); };
    texts = {text(names.file), text(names.otherFile), text(names.dos), text(names.mac), text(names.unixName)};
  }

  bool has13_, has20_;
  NLM_OPINames texts13_{}, texts20_{};
};

}  // namespace

GVLNotificationCentre* GVLNotificationCentre::Instance() { return CurrentCentre().get(); }

void GVLNotificationCentre::Create() {
  CurrentCentre() = std::make_unique<GVLNotificationCentre>();
  // Only now may progress come in, as the progressor calls the centre made above.
  GPrProgressCenter::Instance()->SetHostCallback(std::make_unique<GVLProgressor>());
}

void GVLNotificationCentre::Destroy() {
  // The progressor goes first, since a report after the reset would find no centre.
  GPrProgressCenter::Instance()->SetHostCallback(nullptr);
  CurrentCentre().reset();
}

// Takes out all three hooks, whether installed or not: one that stayed behind would call a centre
// that is gone.
GVLNotificationCentre::~GVLNotificationCentre() {
  for (const std::int32_t kind : {NLM_CHECK_FONTS, NLM_CHECK_OPI, NLM_CHANGE_OPI}) InstallHook(kind, false);
}

void GVLNotificationCentre::InstallHook(std::int32_t kind, bool install) {
  switch (kind) {
    case NLM_CHECK_FONTS:
      return SetHook<GVLCallbackCheckFonts, GOCallbackCheckFonts>(install);
    case NLM_CHECK_OPI:
      return SetHook<GVLCallbackCheckOPI, GOCallbackCheckOPI>(install);
    case NLM_CHANGE_OPI:
      return SetHook<GVLCallbackChangeOPI, GOCallbackChangeOPI>(install);
  }
}

std::uint32_t GVLNotificationCentre::RegisterCallback(const NLM_CallbackBlock& block) {
  constexpr std::int32_t kReserved = 3;
  // Tested ahead of the range, so that this kind gets its own error code and not the general one.
  if (block.kind == kReserved) GLCThrow(NLM_E_NOT_IMPLEMENTED);
  if (block.kind < NLM_CHECK_FONTS || block.kind > NLM_CHANGE_OPI) GLCThrow(NLM_E_CALLBACK_TYPE);
  if (!block.callback.checkFonts) GLCThrow(NLM_E_NO_CALLBACK);
  NLM_CallbackBlock function = block;
  // Both kinds of registration draw from this counter. It starts at 0, so 0 is a valid number and
  // no sign of failure, and it moves on only when the registration has succeeded.
  function.id = nextID_;
  InsertByPriority(functions_, function, [](const NLM_CallbackBlock& other) { return other.priority; });
  InstallHook(block.kind, true);
  TellConfigurations(block.kind);
  return nextID_++;
}

void GVLNotificationCentre::RemoveCallback(std::uint32_t id) {
  const auto found = std::find_if(functions_.begin(), functions_.end(),
                                  [&](const NLM_CallbackBlock& block) { return block.id == id; });
  if (found == functions_.end()) return;
  // Copied because the erase below makes the iterator invalid.
  const std::int32_t kind = found->kind;
  functions_.erase(found);
  // The hook serves all functions of its kind, so it has to stay while one of them is left.
  const bool isLast = std::none_of(functions_.begin(), functions_.end(),
                                   [&](const NLM_CallbackBlock& block) { return block.kind == kind; });
  if (!isLast) return;
  InstallHook(kind, false);
  TellConfigurations(kind);
}

// Goes through a copy of the list, since a function that registers or removes others changes
// functions_ during the loop. Before each call the number is looked up in the real list: one that
// was removed meanwhile is skipped, and one that was added is first asked at the next question. A
// refusal does not end the loop, so the later functions are still asked. With no function of the
// kind the answer is true.
template <class Ask>
bool GVLNotificationCentre::AskAll(std::int32_t kind, Ask ask) {
  const GVLHostCall call;
  bool agree = true;
  const std::vector<NLM_CallbackBlock> functions = functions_;  // each may register and remove functions
  for (const NLM_CallbackBlock& function : functions) {
    const auto isSame = [&](const NLM_CallbackBlock& other) { return other.id == function.id; };
    if (function.kind != kind || std::none_of(functions_.begin(), functions_.end(), isSame)) continue;
    if (!ask(function)) agree = false;
  }
  return agree;
}

bool GVLNotificationCentre::CheckFonts(const GBuffer& name, GOCallbackCheckFonts::FontKind kind) {
  return AskAll(NLM_CHECK_FONTS, [&](const NLM_CallbackBlock& function) {
    // Made anew for each function, so what one writes does not reach the next.
    GBuffer copy = GBuffer::FromData(name.GetData(), name.GetLength());  // the host may write into it
    const NLM_Text text = {sizeof text, reinterpret_cast<char*>(copy.GetWritable()), copy.GetLength()};
    // The kind is added as an offset, which relies on FontKind counting from 0 in the order of the
    // host's font types.
    const NLM_FontQuestion question = {function.id, &text, std::int32_t{NLM_FONT_TYPE1} + kind, function.userData};
    return AskHost(function.callback.checkFonts, &question) != 0;
  });
}

bool GVLNotificationCentre::CheckOPI(const GOOPIFileNames* opi13, const GOOPIFileNames* opi20) {
  const OPITexts texts(opi13, opi20);
  return AskAll(NLM_CHECK_OPI, [&](const NLM_CallbackBlock& function) {
    const NLM_OPIQuestion question = {function.id, texts.GetVersions(), texts.Get13(), texts.Get20(),
                                      function.userData};
    return AskHost(function.callback.checkOPI, &question) != 0;
  });
}

// Each function sees the names as they were at the start, not what an earlier one put in their
// place. When several give a new name for the same entry, the last one asked wins, which is the
// one of lowest priority. A function that answers 0 has its names ignored and makes the whole
// answer false, but names taken from others stay in new13 and new20.
bool GVLNotificationCentre::ChangeOPI(const GOOPIFileNames* opi13, const GOOPIFileNames* opi20, GBuffer& new13,
                                      GBuffer& new20) {
  const OPITexts texts(opi13, opi20);
  return AskAll(NLM_CHANGE_OPI, [&](const NLM_CallbackBlock& function) {
    NLM_OPIChange change = {0, texts.GetVersions(), texts.Get13(), texts.Get20(), nullptr, nullptr, 0};
    if (AskHost(function.callback.changeOPI, &change) == 0) return false;
    if (change.new13) new13 = GBuffer(change.new13);
    if (change.new20) new20 = GBuffer(change.new20);
    return true;
  });
}

std::uint32_t GVLNotificationCentre::RegisterProgress(const NLM_ProgressBlock& block) {
  if (!block.callback) GLCThrow(NLM_E_NO_CALLBACK);
  // The marks start at 0, also lastTime. With an interval of 100 and 2345 ms of processor time
  // already used, the very first report is due.
  ProgressFunction function{block, {}};
  function.block.id = nextID_;
  InsertByPriority(progressFunctions_, function, [](const ProgressFunction& other) { return other.block.priority; });
  return nextID_++;
}

void GVLNotificationCentre::RemoveProgress(std::uint32_t id) {
  std::erase_if(progressFunctions_, [&](const ProgressFunction& function) { return function.block.id == id; });
}

bool GVLNotificationCentre::ReportProgress(double fraction, std::int32_t page, std::int32_t pageCount,
                                           std::int32_t operation) {
  if (progressFunctions_.empty()) return false;
  const std::int64_t time = GetProcessorMilliseconds();
  // Between two pages it says "finish", but the work goes on.
  const std::int32_t counted = operation == NLM_OPERATION_FINISH && page == 0 ? +NLM_OPERATION_PAGES : operation;
  // The blocks that are due are collected first and called afterwards, because a call may change
  // progressFunctions_ and would make the reference in this loop invalid.
  std::vector<NLM_ProgressBlock> due;  // each may register and remove functions
  for (ProgressFunction& function : progressFunctions_) {
    // Another operation counts its fraction from 0 again. lastTime stays, so an interval runs on
    // across operations.
    if (counted != function.last.operation) function.last = {0, counted};
    const NLM_ProgressBlock& block = function.block;
    // Either condition is enough, and a step or interval of 0 or less switches its own off; with
    // both off the function is not called. With a step of 0.25 and a last report at 0.5, 0.7 is
    // not due but 0.75 is.
    const bool isDue = (block.step > 0 && fraction - function.last.fraction >= block.step) ||
                       (block.interval > 0 && time - function.lastTime >= block.interval);
    if (!isDue) continue;
    // Both marks move, whichever condition was met, so a report due by time also puts off the next
    // one by step.
    function.lastTime = time;
    function.last.fraction = fraction;
    due.push_back(block);
  }
  bool cancel = false;
  for (const NLM_ProgressBlock& block : due) {
    const auto isSame = [&](const ProgressFunction& other) { return other.block.id == block.id; };
    if (std::none_of(progressFunctions_.begin(), progressFunctions_.end(), isSame)) continue;
    const GVLHostCall call;
    // The host gets the operation as it was reported; the counted one serves only for the marks.
    const NLM_Progress progress = {block.id, operation, page, pageCount, block.userData};
    // Only the value 1 cancels. The other functions that are due still hear of this report.
    if (block.callback(fraction, &progress) == 1) cancel = true;
  }
  return cancel;
}

void GVLNotificationCentre::EndOperation() {
  for (ProgressFunction& function : progressFunctions_) function.last.fraction = 0;
}

GVLNotificationCentre::ProgressMarks GVLNotificationCentre::TakeProgressMarks() {
  ProgressMarks marks;
  // Kept by number and not by position, because functions may come and go before the marks are
  // given back.
  for (const ProgressFunction& function : progressFunctions_) marks.emplace(function.block.id, function.last);
  // An empty map sets every function back to the default mark.
  GiveBackProgressMarks({});
  return marks;
}

void GVLNotificationCentre::GiveBackProgressMarks(const ProgressMarks& marks) {
  for (ProgressFunction& function : progressFunctions_) {
    const auto found = marks.find(function.block.id);
    // A function registered in the meantime has no entry and begins anew; marks of functions that
    // were removed are dropped.
    function.last = found == marks.end() ? ProgressMark() : found->second;
  }
}
