#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

// Words that several selectors, checks and fixes of the graphics state use.
namespace GOVStateText {
inline const GText kOn{440962, "on"};
inline const GText kOff{440963, "off"};
inline const GText kChangedOverprintMode{4308533, "Changed the overprint mode to OPM %RequiredOPMState%"};
inline const GText kTextOrLineArt{4309550, "text or line art"};
inline const GText kImage{4309404, "image"};
inline const GText kNoSpacesSelected{492962, "Line %1: No color spaces selected"};

inline const GText& OnOrOff(bool on) { return on ? kOn : kOff; }
}  // namespace GOVStateText
