#pragma once

class GOPage;

// Whether some point of a page's plates may hold more ink in total than this, which is at least 0 (1 is one ink at full
// strength), or painting them may fail. "No" is certain, and told without painting: where objects only cover each other
// no point holds more than the richest colour.
bool GOVMayExceedInk(GOPage& page, double ink);
