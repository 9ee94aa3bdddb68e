#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

class GODocument;

// The viewer preferences that name a page box. Their English names are their keys.
inline const GText kGOVAreaPreferences[] = {
    {4309971, "ViewArea"}, {4309972, "ViewClip"}, {4309973, "PrintArea"}, {4309974, "PrintClip"}};

bool GOVHasAnyBleedBox(GODocument& document);
