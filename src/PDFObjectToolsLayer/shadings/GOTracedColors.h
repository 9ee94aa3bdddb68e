#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "pdf-core/objects/GADoc.h"

// Gives the colour at a place from 0 to 1.
using GOColorAtPlace = std::function<void(double place, GTable<double>& color)>;

// Between its ends, the colour goes evenly from the first to the last.
struct GOTracedPiece {
  double start, end;
  std::vector<double> first, last;
};

// Pieces that meet from 0 to 1: hard edges stay where they are, and between them straight pieces follow what flows.
// What is narrower than one of `places` equal parts may be missed. `ranges` are those of the colours.
std::vector<GOTracedPiece> GOTraceColors(const GOColorAtPlace& colorAt, std::int32_t places,
                                         const GTable<double>& ranges);

// A new stitching function of inputs from 0 to 1 with these pieces. Those that are the same are one object.
GADict GOCreateTracedFunction(const std::vector<GOTracedPiece>& pieces, const GTable<double>& ranges, const GADoc& doc);
