#pragma once

// Sound functions from one input to one output, both from 0 to 1, for everything that evaluates functions: a spot
// colour must be checked as it prints.
struct ValidFunction {
  const char* entries;  // beside Domain and Range
  const char* data;     // null for a dictionary
};

inline constexpr ValidFunction kValidFunctions[] = {
    {"/FunctionType 0 /Size [5] /BitsPerSample 8 /Filter /ASCIIHexDecode", "FF 20 C0 00 80>"},
    {"/FunctionType 0 /Size [3] /BitsPerSample 12 /Encode [2 0] /Filter /ASCIIHexDecode", "123 FED 400 0>"},
    {"/FunctionType 0 /Size [4] /BitsPerSample 2 /Decode [0.9 0.1] /Filter /ASCIIHexDecode", "1E>"},
    {"/FunctionType 0 /Size [2] /BitsPerSample 32 /Filter /ASCIIHexDecode", "FFFFFFFF 20000000>"},
    {"/FunctionType 2 /N 1", nullptr},
    {"/FunctionType 2 /N 2.2 /C0 [1] /C1 [0.2]", nullptr},
    {"/FunctionType 2 /N 0.5 /C0 [-0.2] /C1 [1.3]", nullptr},
    {"/FunctionType 3 /Bounds [0.25 0.5] /Encode [0 1 1 0 0.2 0.8] /Functions [<< /FunctionType 2 /Domain [0 1] /N 1 "
     ">> "
     "<< /FunctionType 2 /Domain [0 1] /N 2 /C1 [0.5] >> << /FunctionType 2 /Domain [0 1] /N 1 /C0 [1] /C1 [0] >>]",
     nullptr},
    // The last part has no width.
    {"/FunctionType 3 /Bounds [1] /Encode [0 1 0.25 1] /Functions [<< /FunctionType 2 /Domain [0 1] /N 1 >> "
     "<< /FunctionType 2 /Domain [0 1] /N 1 /C0 [0.8] /C1 [0] >>]",
     nullptr},
    {"/FunctionType 4", "{ 360 mul sin 1 add 2 div }"},
    {"/FunctionType 4", "{ dup 0.5 lt { 2 mul sqrt } { 1 exch sub 2 exp } ifelse }"},
    {"/FunctionType 4", "{ 0.505 sub -0.3 atan 360 div }"},
    {"/FunctionType 4", "{ 9.9 mul cvi 3 mod 1 2 3 1 roll exch pop add 5 div % a comment\n}"},
    {"/FunctionType 4", "{ 1 add dup ln exch log 2 copy gt { exch } if 1 index add add }"},
};
