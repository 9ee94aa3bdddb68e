#pragma once

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

class GBin2TextStream;
class GText2BinStream;

// A map of texts as a block of a settings or cache file, its entries in slot order:
//
//   #BEGINDICT
//   "key" "value"
//   #ENDDICT
//
// Every kind of line break in a text comes back as the line end of the process.
void GWriteDictText(const GDict<GString, GString>& map, GText2BinStream& writer);
// False when no whole block is there; the map then holds the entries before the fault. Any word that begins with "#"
// ends a block.
bool GReadDictText(GDict<GString, GString>& map, GBin2TextStream& reader);
