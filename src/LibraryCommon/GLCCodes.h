#pragma once

#include <cstdint>

#include "LibraryCommon/GLCException.h"

// The result codes of configurations, mutators and runs, for the layer that can't see the public header.
namespace GLCCode {
constexpr std::int32_t kOK = 0;
constexpr std::int32_t kNoDescription = 1;  // only a text, for codes that reports have none for
constexpr std::int32_t kLayoutNotRead = 1103;
constexpr std::int32_t kWrongArgument = 2201;
constexpr std::int32_t kNoConfiguration = 2215;
constexpr std::int32_t kNotSaved = 2220;
constexpr std::int32_t kNoFile = 3003;
constexpr std::int32_t kNotOpen = 3006;
constexpr std::int32_t kCouldNotSave = 3014;
constexpr std::int32_t kFontsNotRemoved = 3034;
constexpr std::int32_t kInvalidActionList = 3201;
constexpr std::int32_t kInvalidMutator = 3203;
constexpr std::int32_t kInvalidProfile = 3204;
constexpr std::int32_t kNotUnderstood = 3208;
constexpr std::int32_t kNoReport = 3402;
constexpr std::int32_t kNoEmbeddedReport = 3403;
constexpr std::int32_t kNoSuchError = 3404;
constexpr std::int32_t kNoSuchObject = 3410;
constexpr std::int32_t kNotInOldReports = 3411;
constexpr std::int32_t kNoSuchSignOff = 3412;
constexpr std::int32_t kSignOffNotAllowed = 3414;
constexpr std::int32_t kInvalidVariableSet = 3501;
constexpr std::int32_t kNoVariableSet = 3502;
constexpr std::int32_t kMissingVariables = 3503;
constexpr std::int32_t kVariableFailed = 3504;
constexpr std::int32_t kAlreadyProcessing = 3601;
constexpr std::int32_t kWrongPages = 3602;
constexpr std::int32_t kNoActions = 3603;
constexpr std::int32_t kSyntaxErrors = 3604;
constexpr std::int32_t kNothingToProcess = 3605;
constexpr std::int32_t kUnknownProfileVersion = 3606;
constexpr std::int32_t kInterrupted = 3607;
constexpr std::int32_t kNoFontFolder = 3608;
constexpr std::int32_t kInvalidColors = 3609;
constexpr std::int32_t kSessionIndex = 5003;
constexpr std::int32_t kEditLogIndex = 5004;
constexpr std::int32_t kNoVeltrace = 5005;
constexpr std::int32_t kVeltrace = 8012;
}  // namespace GLCCode
