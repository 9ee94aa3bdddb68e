#pragma once

class GADict;
class GANativeObjectFactory;

// A press keeps what it rendered of an XObject with an identifier (ISO 16612-2) and prints it for every other one
// with the same, in later files too. XObjects that draw something else since the document was opened lose theirs, those
// that only hold what changed as well.
void GADropOldXObjectIdentifiers(GANativeObjectFactory& factory);
// The same for an XObject that stays as it is while what it draws changes through others, such as Default color spaces.
void GADropXObjectIdentifier(const GADict& dict);
