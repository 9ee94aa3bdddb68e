#pragma once

#include <cstdint>
#include <functional>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "pdf-core/objects/GADoc.h"

// Gives the colour at a place from 0 to 1.
using GOColorAtPlace = std::function<void(double place, GTable<double>& color)>;

// A new stitching function of inputs from 0 to 1 with these colours: hard edges stay where they are, and between them
// straight pieces follow what flows. Pieces that are the same are one object. `ranges` are those of the colours.
// What is narrower than one of `places` equal parts may be missed.
GADict GOCreateTracedFunction(const GOColorAtPlace& colorAt, std::int32_t places, const GTable<double>& ranges,
                              const GADoc& doc);
