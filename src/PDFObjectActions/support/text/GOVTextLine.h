#pragma once

#include <vector>

class GOText;

// The texts that lie beside or upon one another on a baseline, this one among them, in the order of their content.
// Browsers write each letter of a line by itself, and other programs each word in bold.
std::vector<GOText*> GOVGetTextLine(GOText& text);
