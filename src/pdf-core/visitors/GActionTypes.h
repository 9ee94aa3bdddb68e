#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// The kinds of PDF action by number. Stored settings hold these numbers.
enum GActionType : std::int32_t {
  kGActionUnknown = 0,  // every name that is not in the table
  kGActionGoTo = 1,
  kGActionGoToR = 2,
  kGActionLaunch = 3,
  kGActionThread = 4,
  kGActionURI = 5,
  kGActionSound = 6,
  kGActionMovie = 7,
  kGActionHide = 8,
  kGActionSubmitForm = 9,
  kGActionResetForm = 10,
  kGActionImportData = 11,
  kGActionJavaScript = 12,
  kGActionNamed = 13,  // those that are none of the next four
  kGActionNextPage = 14,
  kGActionPrevPage = 15,
  kGActionFirstPage = 16,
  kGActionLastPage = 17,
  kGActionSetOCGState = 18,
  kGActionRendition = 19,
  kGActionTrans = 20,
  kGActionGoTo3DView = 21,
  kGActionSetState = 22,
  kGActionNOP = 23,
  kGActionGoToE = 24,
};
constexpr std::int32_t kGActionTypeCount = 25;

// The name that PDF files have for one of these numbers.
const GBuffer& GActionTypeName(std::int32_t type);
std::int32_t GActionTypeFromName(const GBuffer& name);
