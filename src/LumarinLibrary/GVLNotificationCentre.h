#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "LumarinLibrary/include/NLM.h"
#include "PDFObjectLayer/core/GOHostCallbacks.h"

// The host's functions: those that answer questions and those that hear of progress. They are called by descending
// priority, equal ones in the order in which they came. A function may register and remove others while it runs.
class GVLNotificationCentre {
 public:
  // Null while the library is not started.
  static GVLNotificationCentre* Instance();
  static void Create();
  static void Destroy();
  GVLNotificationCentre() = default;
  GVLNotificationCentre(const GVLNotificationCentre&) = delete;
  GVLNotificationCentre& operator=(const GVLNotificationCentre&) = delete;
  ~GVLNotificationCentre();

  // Both answer the number by which the function is removed. Removing one that is not there does nothing.
  std::uint32_t RegisterCallback(const NLM_CallbackBlock& block);
  void RemoveCallback(std::uint32_t id);
  std::uint32_t RegisterProgress(const NLM_ProgressBlock& block);
  void RemoveProgress(std::uint32_t id);

  // Every function is asked. True when all agree.
  bool CheckFonts(const GBuffer& name, GOCallbackCheckFonts::FontKind kind);
  bool CheckOPI(const GOOPIFileNames* opi13, const GOOPIFileNames* opi20);
  bool ChangeOPI(const GOOPIFileNames* opi13, const GOOPIFileNames* opi20, GBuffer& new13, GBuffer& new20);
  // True when one wants the work to be cancelled.
  bool ReportProgress(double fraction, std::int32_t page, std::int32_t pageCount, std::int32_t operation);
  // At the end of the host's call: the next operation counts its steps from 0, also when it is of the same kind.
  void EndOperation();

  // What each function has heard of the work under way.
  struct ProgressMark {
    double fraction = 0;
    std::int32_t operation = 0;  // none
  };
  using ProgressMarks = std::map<std::uint32_t, ProgressMark>;  // by the function's number
  // For other work meanwhile, with which the functions begin anew.
  ProgressMarks TakeProgressMarks();
  void GiveBackProgressMarks(const ProgressMarks& marks);

 private:
  struct ProgressFunction {
    NLM_ProgressBlock block;
    ProgressMark last;
    std::int64_t lastTime = 0;
  };

  void InstallHook(std::int32_t kind, bool install);
  // Asks the functions of one kind, with the block of each.
  template <class Ask>
  bool AskAll(std::int32_t kind, Ask ask);

  std::uint32_t nextID_ = 0;
  std::vector<NLM_CallbackBlock> functions_;
  std::vector<ProgressFunction> progressFunctions_;
};
