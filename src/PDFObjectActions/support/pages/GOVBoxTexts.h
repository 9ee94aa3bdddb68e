#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/text/GText.h"

// The names of the page boxes, by GOPage::PageBoxType. No message for any other number.
namespace GOVBoxTexts {

using Five = GText[5];
inline GText Pick(const Five& texts, std::int32_t box) { return box >= 1 && box <= 5 ? texts[box - 1] : GText(); }

inline const Five kNames = {
    {4309551, "Media box"}, {4309552, "Crop box"}, {4309553, "Art box"}, {4309554, "Trim box"}, {4309555, "Bleed box"}};
inline const Five kWords = {
    {4308605, "media box"}, {4308606, "crop box"}, {4308607, "art box"}, {4308608, "trim box"}, {4308609, "bleed box"}};
inline const Five kLabels = {
    {471007, "media box"}, {471008, "crop box"}, {471009, "art box"}, {471010, "trim box"}, {471011, "bleed box"}};
inline const Five kOldWords = {
    {308605, "media box"}, {308606, "crop box"}, {308607, "art box"}, {308608, "trim box"}, {308609, "bleed box"}};
inline const Five kOldShortWords = {
    {308107, "media"}, {308108, "crop"}, {308109, "art"}, {308110, "trim"}, {308111, "bleed"}};

inline const GText kFailed{4308204, "Failed to change %BoxType%"};

// At the start of a finding, and within one.
inline GText Name(std::int32_t box) { return Pick(kNames, box); }
inline GText Word(std::int32_t box) { return Pick(kWords, box); }
// In descriptions, and in the lines of old reports.
inline GText Label(std::int32_t box) { return Pick(kLabels, box); }
inline GText OldWord(std::int32_t box) { return Pick(kOldWords, box); }
inline GText OldShortWord(std::int32_t box) { return Pick(kOldShortWords, box); }

}  // namespace GOVBoxTexts
