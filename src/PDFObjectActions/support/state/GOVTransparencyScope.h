#pragma once

class GOVFields;

// Settings: transparency of all objects, or only of those that also overprint or have a spot colour.
struct GOVTransparencyScope {
  GOVTransparencyScope(bool fillOverprints, bool strokeOverprints, bool hasSpotColor)
      : fill(fillOverprints), stroke(strokeOverprints), spot(hasSpotColor), all(!HasCondition()) {}

  bool HasCondition() const { return fill || stroke || spot; }
  bool IsComplete() const { return all || HasCondition(); }
  // Settings of version 1 have no tag for `all`, which then follows from the others; `needsAll` asks for the tag.
  void Fields(GOVFields& f, bool needsAll);

  bool fill, stroke, spot, all;
};
