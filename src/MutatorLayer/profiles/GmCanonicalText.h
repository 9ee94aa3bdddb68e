#pragma once

class GAObject;
class GBuffer;

enum class GmNumbers { kWhole, kWithFraction };

// Appends the bytes that stand for an object and all below it, however it is stored: keys in order, streams decoded,
// numbers without their fraction, no separators. Stored digests hang on every byte of this. Numbers with their fraction
// are for comparing what is at hand.
void GmWriteCanonicalText(const GAObject& object, GBuffer& out, GmNumbers numbers = GmNumbers::kWhole);
