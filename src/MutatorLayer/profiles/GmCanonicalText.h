#pragma once

class GAObject;
class GBuffer;

// Appends the bytes that stand for an object and all below it, however it is stored: keys in order, streams decoded,
// numbers without their fraction, no separators. Stored digests hang on every byte of this.
void GmWriteCanonicalText(const GAObject& object, GBuffer& out);
