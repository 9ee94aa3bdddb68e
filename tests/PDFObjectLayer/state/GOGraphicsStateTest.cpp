/*
 * Checks the graphics state from three sides. States are filled from the entries of an ExtGState
 * resource, and such a resource is changed through its setters and its dictionary read back.
 * Elements of a page then have their clips changed, are tested against rectangles, and are altered
 * inside a soft mask. What is shared, be it a record, a clip group or a mask, must neither spread
 * a change too far nor lose one.
 */
#include <functional>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/functions/GOHalftone.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "tests/PDFObjectLayer/TestVisitor.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

class GOGraphicsStateTest : public ContentTest {
 protected:
  // The page has no content, and its one resource is /G with these entries. They may refer to the
  // objects 10 to 13: a function, a font, a halftone and an empty form. Each call replaces the
  // document, so use a resource before asking for the next.
  GSharedObject<GOExtGStateResource> ExtGState(const std::string& entries) {
    return Load("", "/ExtGState << /G << " + entries + " >> >>",
                "10 0 obj << /FunctionType 2 /Domain [0 1] /N 2 >> endobj "
                "11 0 obj << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> endobj " +
                    StreamObject(12, "/HalftoneType 6 /Width 1 /Height 1", "a") + FormObject(13, ""))
        .GetResourceManager()
        ->GetExtGState("G"_name);
  }
};

TEST_F(GOGraphicsStateTest, ACopySharesItsRecordsUntilItWrites) {
  const GOGraphicsState& defaults = GOGraphicsState::GetDefaultInstance();
  GOGraphicsState state;
  state.SetLineWidth(2);
  // The line width was the first write and gave the state a record of its own, so the writes that
  // follow must not move it. The mode 3 is ignored and even-odd stays.
  const GOLineState* own = state.GetLineState().Get();
  state.SetFillMode(kGOEvenOdd);
  state.SetFillMode(static_cast<GOFillMode>(3));
  EXPECT_EQ(state.GetLineState().Get(), own);
  EXPECT_EQ(state.GetFillMode(), kGOEvenOdd);
  EXPECT_EQ(defaults.GetLineWidth(), 1);
  EXPECT_TRUE(state.GetColorState() == defaults.GetColorState());
  EXPECT_TRUE(defaults.GetFillColor().Equals(GOColor::Gray(0)));
  EXPECT_EQ(defaults.GetBlendMode(), "Compatible"_name);
}

TEST_F(GOGraphicsStateTest, AppliesTheEntriesOfAnExtGState) {
  using S = const GOGraphicsState&;
  // Where two keys compete, /op wins over /OP for fills, and TR2 and UCR2 win over TR and UCR. A
  // join of 3, a font that is a number and a width whose object doesn't exist raise no error here,
  // but leave the defaults.
  const std::pair<const char*, bool (*)(S)> cases[] = {
      {"/OP true", [](S s) { return s.GetStrokeOverprint() && s.GetFillOverprint(); }},
      {"/op false /OP true /OPM 2", [](S s) { return !s.GetFillOverprint() && s.GetOverprintMode(); }},
      {"/LW 3 /LC 2 /LJ 3", [](S s) { return s.GetLineWidth() == 3 && s.GetLineCap() == 2 && s.GetLineJoin() == 0; }},
      {"/ML 4 /FL 5 /SM .5",
       [](S s) { return s.GetMiterLimit() == 4 && s.GetFlatness() == 5 && s.GetSmoothness() == .5; }},
      {"/D [[3 2] 1]",
       [](S s) {
         return s.GetDashArray() == GTable<double>{3, 2} && s.GetDashPhase() == 1;
       }},
      {"/Font [11 0 R 12]", [](S s) { return s.GetFont() && s.GetFontSize() == 12; }},
      {"/Font 1 /Type /ExtGState /LW 99 0 R", [](S s) { return !s.GetFont() && s.GetLineWidth() == 1; }},
      {"/RI /Saturation /SA false",
       [](S s) { return s.GetRenderingIntent() == "Saturation"_name && s.GetStrokeAdjustment() == kGOAdjustmentOff; }},
      {"/ca .25 /CA .5 /AIS true /TK false",
       [](S s) {
         return s.GetFillAlpha() == .25 && s.GetStrokeAlpha() == .5 && s.GetAlphaIsShape() && !s.GetTextKnockout();
       }},
      {"/BM [/Multiply /Normal]",
       [](S s) {
         return s.GetBlendModes() == GTable{"Multiply"_name, "Normal"_name};
       }},
      {"/TR2 /Default /TR 10 0 R", [](S s) { return s.GetTransferFunctions().IsEmpty(); }},
      {"/TR /Identity", [](S s) { return s.GetTransferFunctions().GetCount() == 1; }},
      {"/TR [10 0 R 10 0 R]", [](S s) { return s.GetTransferFunctions().GetCount() == 4; }},
      {"/BG 10 0 R /UCR2 /Default /UCR 10 0 R",
       [](S s) { return s.GetBlackGeneration() && !s.GetUndercolorRemoval(); }},
      {"/HT /Default /HTP [70000 -1]",
       [](S s) {
         // The phase keeps the low 16 bits: 70000 - 65536 = 4464.
         return !s.GetHalftoneResource() && s.GetHalftonePhase() == GOHalftonePhase{4464, -1};
       }},
      {"/HT 12 0 R",
       [](S s) {
         GOGraphicsState other;
         other.SetHalftoneResource(s.GetHalftoneResource());
         return other.GetHalftone().Is(kGAStream);
       }},
      {"/SMask /None", [](S s) { return s.IsSoftMaskNone() && !s.GetSoftMask(); }},
      {"/ca 0 /SMask << /S /Luminosity /G 13 0 R /BC [.5] >>",
       [](S s) {
         // The mask remembers the matrix in force when it was applied, which the loop below scales
         // by 2. Its content starts from a fresh state, with the identity matrix and an alpha of 1
         // in spite of /ca 0.
         const GOSoftMaskDict& mask = *s.GetSoftMask();
         return s.GetSoftMaskMatrix().a == 2 && !mask.IsAlpha() && mask.GetBackdropColor() == GTable{.5} &&
                s.GetSoftMaskGraphicsState().GetMatrix().IsIdentity() &&
                s.GetSoftMaskGraphicsState().GetFillAlpha() == 1;
       }},
  };
  for (const auto& [entries, holds] : cases) {
    const auto resource = ExtGState(entries);
    GOGraphicsState state;
    state.SetMatrix(GMatrix::Scaling(2, 2));
    resource->ApplyToGraphicsState(state);
    EXPECT_TRUE(holds(state)) << entries;
  }
  // Unlike the oddities above, these wrong values must raise an exception; ADD_FAILURE is reached
  // if none came.
  for (const char* entries : {"/LW /Thick", "/D [[1]]", "/BM [1]", "/SMask 1", "/OP 1"}) {
    GOGraphicsState state;
    try {
      ExtGState(entries)->ApplyToGraphicsState(state);
      ADD_FAILURE() << entries;
    } catch (const GOSimpleException& failure) {
      EXPECT_EQ(failure.GetCode(), GOCode::kInvalidExtGState);
    }
  }
}

TEST_F(GOGraphicsStateTest, WritesTheEntriesOfAnExtGState) {
  const auto source = ExtGState("/TR 10 0 R /SA true");
  GOGraphicsState state;
  source->ApplyToGraphicsState(state);
  const GSharedObject<GOFunction> function = state.GetTransferFunctions()[0];
  const GADict dict = source->GetDictionary();
  // One missing function among the four turns the whole entry into the default under TR2, and a
  // full set goes back to TR. Each time the other key has to go, since TR2 would win over TR.
  source->SetTransferFunctions({function, function, {}, function});
  EXPECT_TRUE(!dict.Contains("TR"_name) && dict.GetName("TR2"_name).Equals("Default"_name));
  source->SetTransferFunctions({function, function, function, function});
  EXPECT_TRUE(!dict.Contains("TR2"_name) && dict.GetArray("TR"_name).GetAt(3) == function->GetObject());
  // Compatible is written as Normal and repeats are dropped. A single mode left over becomes a
  // plain name, several an array, so Multiply, Compatible, Multiply gives two entries.
  source->SetBlendModes({"Compatible"_name, "Normal"_name});
  EXPECT_TRUE(dict.GetName("BM"_name).Equals("Normal"_name));
  source->SetBlendModes({"Multiply"_name, "Compatible"_name, "Multiply"_name});
  EXPECT_EQ(dict.GetArray("BM"_name).GetCount(), 2);
  source->SetHalftone(GANull());
  EXPECT_TRUE(dict.GetName("HT"_name).Equals("Default"_name));
  source->SetStrokeAdjustment(kGOAdjustmentNotSet);
  EXPECT_FALSE(dict.Contains("SA"_name));
}

TEST_F(GOGraphicsStateTest, AnElementChangesItsClipAlone) {
  Load("0 0 5 5 re W n 1 1 5 5 re W n 0 0 9 9 re f 0 0 9 9 re f 0 0 9 9 re f");
  const auto clipsOf = [&](int i) {
    return dynamic_cast<GOClippingGroup&>(*ObjectAt<GOElement>(i).GetClipping()).GetCount();
  };
  // This reference keeps the clip in hand after its removal. Element 1 still has it too, so adding
  // it there makes 2 + 1 = 3: the same clip may be in a group twice.
  const GSharedObject<GOClippingObject> member(
      &*dynamic_cast<GOClippingGroup&>(*ObjectAt<GOElement>(0).GetClipping()).GetAt(0));
  EXPECT_TRUE(ObjectAt<GOElement>(0).RemoveClipping(*member));
  EXPECT_FALSE(ObjectAt<GOElement>(0).RemoveClipping(*member));
  ObjectAt<GOElement>(1).AddClipping(member);
  EXPECT_EQ(clipsOf(0), 1);
  EXPECT_EQ(clipsOf(1), 3);
  EXPECT_EQ(clipsOf(2), 2);
  EXPECT_TRUE(Page().GetContent()->IsModified());
}

TEST_F(GOGraphicsStateTest, AnElementMeetsARectangleWhereItPaints) {
  // The slanted side runs along x + y = 100. With the shift of 1000, the rectangle at 1080, 80 in
  // user space begins at 80, 80 in content space: within the bounds, but beyond that side, as 80 +
  // 80 > 100.
  Load("0 0 m 100 0 l 0 100 l f");
  const GOElement& triangle = ObjectAt<GOElement>(0);
  const auto guard = GOContextGuard::GOContextGuardMatrix(GMatrix::Translation(1000, 0));
  EXPECT_TRUE(triangle.IntersectsRect({-1, -1, 101, 101}, kGOContentSpace));
  EXPECT_FALSE(triangle.IntersectsRect({10, 10, 20, 20}, kGOUserSpace));
  EXPECT_TRUE(triangle.IntersectsRect({1010, 10, 1020, 20}, kGOUserSpace));
  EXPECT_FALSE(triangle.IntersectsRect({1080, 80, 1090, 90}, kGOUserSpace));
}

TEST_F(GOGraphicsStateTest, AChangeInsideAMaskIsWrittenWithThePage) {
  struct Fader : TestVisitor {
    Fader() : TestVisitor(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kAllContents)) {}
    int changed = 0;
    void VisitElement(GOElement& element) override {
      // Depth 0 is the content of the page itself, which the visitor leaves alone.
      if (GOContextStack::GetSoftMaskDepth() == 0 || !element.IsKind(GOObjectKind::kPath)) return;
      element.SetMatrix(GMatrix::Translation(77, 0));
      ++changed;
    }
  };
  // The second mask uses itself.
  for (const std::string inner : {"", "/G gs "}) {
    // Both fills use one mask, and in the second round its form asks for that mask again. The path
    // in it must still be changed just once, and the walk must end.
    GOPage& page = Load("/G gs 0 0 9 9 re f 0 0 9 9 re f", "/ExtGState << /G 11 0 R >>",
                        FormObject(10, inner + "0 0 5 5 re f", "/Resources << /ExtGState << /G 11 0 R >> >>") +
                            "11 0 obj << /SMask << /S /Alpha /G 10 0 R >> >> endobj");
    Fader fader;
    page.Accept(fader);
    EXPECT_EQ(fader.changed, 1);
    EXPECT_TRUE(page.GetContent()->IsModified());
    page.UpdateContent(false);
    // With the caches dropped, the stream is read through the second fill, which shows that the
    // change reached the mask both share.
    page.ReleaseCaches();
    GBuffer group;
    ObjectAt<GOElement>(1).GetSoftMask()->GetDict().GetStream("G"_name).GetDecodedData(group);
    EXPECT_NE(group.View().find("77"), std::string::npos) << inner;
  }
}

}  // namespace
