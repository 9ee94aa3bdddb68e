#pragma once

#include <memory>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/state/GOStateRef.h"

// The colours for stroking and for filling; black in DeviceGray at first. A new space adopts the value that is there.
class GOColorState final : public GOStateRecord {
 public:
  GOColorState();
  GOColorState(const GOColor& stroke, const GOColor& fill) : stroke_(stroke), fill_(fill) {}
  GOColorState(const GOColorState& source, GOCloneStrategy& strategy);

  // For the content that starts with them.
  bool AreInherited() const {
    return stroke_.GetOrigin() == GOColor::kInherited && fill_.GetOrigin() == GOColor::kInherited;
  }
  void SetInherited() { stroke_.SetOrigin(GOColor::kInherited), fill_.SetOrigin(GOColor::kInherited); }

  const GOColor& GetStrokeColor() const { return stroke_; }
  void SetStrokeColor(const GOColor& color) { stroke_ = color; }
  void SetStrokeColorSpace(const GSharedObject<GOColorSpaceResource>& space);
  void SetStrokeColorValue(std::unique_ptr<GOColorValue> value);
  const GOColor& GetFillColor() const { return fill_; }
  void SetFillColor(const GOColor& color) { fill_ = color; }
  void SetFillColorSpace(const GSharedObject<GOColorSpaceResource>& space);
  void SetFillColorValue(std::unique_ptr<GOColorValue> value);

 private:
  GOColor stroke_;
  GOColor fill_;
};

// The two colours for a class that holds the record, which derives from this and has
//   const GOStateRef<GOColorState>& GetColorState() const;
//   GOColorState& ChangeColorState();  // tells whoever has to know, and answers Write()
template <class Holder>
class GOColorAccess {
 public:
  const GOColor& GetStrokeColor() const { return ReadColor().GetStrokeColor(); }
  void SetStrokeColor(const GOColor& color) { WriteColor().SetStrokeColor(color); }
  void SetStrokeColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
    WriteColor().SetStrokeColorSpace(space);
  }
  void SetStrokeColorValue(std::unique_ptr<GOColorValue> value) { WriteColor().SetStrokeColorValue(std::move(value)); }
  const GOColor& GetFillColor() const { return ReadColor().GetFillColor(); }
  void SetFillColor(const GOColor& color) { WriteColor().SetFillColor(color); }
  void SetFillColorSpace(const GSharedObject<GOColorSpaceResource>& space) { WriteColor().SetFillColorSpace(space); }
  void SetFillColorValue(std::unique_ptr<GOColorValue> value) { WriteColor().SetFillColorValue(std::move(value)); }

 private:
  const GOColorState& ReadColor() const { return *static_cast<const Holder*>(this)->GetColorState(); }
  GOColorState& WriteColor() { return static_cast<Holder*>(this)->ChangeColorState(); }
};
