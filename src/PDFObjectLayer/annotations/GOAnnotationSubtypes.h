#pragma once

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"

// What single kinds of annotations have beside the entries of all. Where an entry is missing or unusable, getters
// answer what viewers show then. Points are as stored, in user space.

// Lets the object factory make annotations of all these classes.
void GORegisterAnnotationSubtypes();
// The number of the message of which GOAnnotation::GetKindDisplayName answers the text.
std::int32_t GOGetAnnotationKindMessage(const GBuffer& subtype);

class GOAnnotText final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  GBuffer GetIconName() const { return GetNameEntry("Name"_name, "Note"); }
  void SetIconName(const GBuffer& name) { SetNameEntry("Name"_name, name); }
  bool IsOpen() const;
  void SetOpen(bool open);
};

class GOAnnotPopup final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  bool IsOpen() const;
  void SetOpen(bool open);
};

class GOAnnotFileAttachment final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  GBuffer GetIconName() const { return GetNameEntry("Name"_name, "PushPin"); }
  void SetIconName(const GBuffer& name) { SetNameEntry("Name"_name, name); }
};

class GOAnnotSound final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  GBuffer GetIconName() const { return GetNameEntry("Name"_name, "Speaker"); }
  void SetIconName(const GBuffer& name) { SetNameEntry("Name"_name, name); }
};

class GOAnnotStamp final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  GBuffer GetIconName() const { return GetNameEntry("Name"_name, "Draft"); }
  void SetIconName(const GBuffer& name) { SetNameEntry("Name"_name, name); }
};

class GOAnnotMovie final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  // Whether a click plays it.
  bool GetActivation() const;
  void SetActivation(bool active);
};

class GOAnnotFreeText final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  // Operators that set font and colour.
  bool GetDefaultAppearance(GBuffer& operators) const;
  void SetDefaultAppearance(const GBuffer& operators);
  std::int32_t GetQuadding() const;  // 0 left, 1 centred, 2 right
  void SetQuadding(std::int32_t quadding);
};

class GOAnnotLink final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  GBuffer GetHighlightMode() const { return GetNameEntry("H"_name, "I"); }
  void SetHighlightMode(const GBuffer& mode) { SetNameEntry("H"_name, mode); }
  // Bits, so that selectors can ask for several.
  enum ExternalLinkType : std::int32_t { kInternal = 0, kOtherDocument = 1, kLaunch = 2, kURI = 4 };
  ExternalLinkType GetExternalLinkType() const;
};

// Highlighted, underlined or struck out text.
class GOAnnotMarkup final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  // The corners of the quadrilaterals in one row.
  void GetQuadPointList(GTable<GPoint>& points) const;
  void SetQuadPointList(const GTable<GPoint>& points);
};

class GOAnnotSquareCircle final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  bool GetInteriorColor(GOColor& color) const { return GetColorEntry("IC"_name, color); }
  void SetInteriorColor(const GOColor& color) { SetColorEntry("IC"_name, color); }
};

class GOAnnotInk final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  void GetInkList(GTable<GPathData>& strokes) const;
};

// Lines of one or more pieces: their ends may have arrows, circles and the like.
class GOAnnotWithLineEndings : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  // "None" where there is none; whether the annotation tells both.
  bool GetLineEndings(GBuffer& start, GBuffer& end) const;
  void SetLineEndings(const GBuffer& start, const GBuffer& end);
  bool GetInteriorColor(GOColor& color) const { return GetColorEntry("IC"_name, color); }
  void SetInteriorColor(const GOColor& color) { SetColorEntry("IC"_name, color); }
};

class GOAnnotLine final : public GOAnnotWithLineEndings {
 public:
  using GOAnnotWithLineEndings::GOAnnotWithLineEndings;
  void GetLine(GPoint& start, GPoint& end) const;
  void SetLine(const GPoint& start, const GPoint& end);
};

class GOAnnotPolyLine final : public GOAnnotWithLineEndings {
 public:
  using GOAnnotWithLineEndings::GOAnnotWithLineEndings;
  void GetVertices(GTable<GPoint>& points) const;
  void SetVertices(const GTable<GPoint>& points);
};

class GOAnnotPolygon final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
  void GetVertices(GTable<GPoint>& points) const;
  void SetVertices(const GTable<GPoint>& points);
  GBuffer GetIntent() const { return GetNameEntry("IT"_name, "Polygon"); }
  void SetIntent(const GBuffer& intent) { SetNameEntry("IT"_name, intent); }
};

// These have only the entries of all; the last stands for every subtype that has no class.
class GOAnnotPrinterMark final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
};

class GOAnnotTrapNet final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
};

class GOAnnotCaret final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
};

class GOAnnotScreen final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
};

class GOAnnotWatermark final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
};

class GOAnnot3D final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
};

class GOAnnotCustom final : public GOAnnotation {
 public:
  using GOAnnotation::GOAnnotation;
};
