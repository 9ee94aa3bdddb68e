/*
 * Has a document or single contents written anew where the way they are written breaks the rules,
 * though what they show stays the same. For the document this is a flag in its settings, which the
 * selector at the end reads too. Contents are marked as modified, and for PDF/A-1 their shapes
 * first get nearer origins if numbers are too large. Signatures by others keep the document from
 * being marked.
 */
#include "PDFObjectActions/fixes/standards/GOVChangeFileStructure.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectActions/checks/document/GOVCheckFileEnds.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFAFileStructure.h"
#include "PDFObjectActions/selectors/document/GOVSelectHeaderGarbage.h"
#include "PDFObjectActions/support/standards/GOVKeptSignature.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

// Empty texts show nothing, so nobody embeds their fonts, which validators ask for all the same. That is no reason to
// break a signature.
bool NamesIdleFont(const GOContent& content) {
  // Looks at the objects of this content itself, not at those inside its forms. The first idle
  // font settles the answer, as the signature is the same for the whole document. Type 3 fonts are
  // passed over because their glyphs are always in the file.
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    const auto* const text = dynamic_cast<const GOText*>(&content.GetObjectAt(i));
    if (!text || text->HasCodes()) continue;
    const GSharedObject<GOFontResource> font = text->GetFont();
    if (font && !font->IsEmbedded() && font->GetFontKind() != GOFontResource::kType3)
      return !GOVKeepsSignature(GOContextStack::GetCurrentDocument()->GetGADocRef());
  }
  return false;
}

// Browsers draw all pages of a print in one system of coordinates, so from the twelfth page on numbers are too large
// for PDF/A-1. Gives each shape, and each clip, an origin near its page where that makes its numbers smaller.
class MoveOriginsNear final : public GOVCollector {
 public:
  MoveOriginsNear() : GOVCollector(GOVKinds::kClippingObject) {}
  void VisitPath(GOPath& path) override { MovePath(path); }
  void VisitClipPath(GOClipPath& path) override { MovePath(path); }
  void VisitTextBase(GOTextBase& text) override {
    const GMatrix& place = text.GetTextMatrix();
    // Only the origin of the text matters here, so the box is a single point.
    const GMatrix move = GetMove(text.GetMatrix(), {place.e, place.f, place.e, place.f});
    // The text matrix takes the move back and the outer matrix takes it on. Their product is the
    // same as before, so the text stays where it was.
    text.SetTextMatrix(place.Then(move.GetInverse()));
    text.SetMatrix(move.Then(text.GetMatrix()));
  }

 private:
  // In whole units, which leave all digits behind the point as they are.
  static GMatrix GetMove(const GMatrix& matrix, const GRect& box) {
    const auto moveTo = [](double x, double y) { return GMatrix::Translation(std::round(x), std::round(y)); };
    const auto getLargest = [&box](const GMatrix& move) {
      const GRect at = GRect(box).Transform(move.GetInverse());
      return std::max({std::fabs(at.x0), std::fabs(at.x1), std::fabs(at.y0), std::fabs(at.y1)});
    };
    // The inverse tells where the page's origin lies in the shape's own coordinates. With a matrix
    // that shifts by -9000 in y this is 9000: a shape from 9100 to 9200 then runs from 100 to 200,
    // and its matrix becomes the identity. The move is taken only if it makes the largest number
    // smaller.
    const GMatrix inverse = matrix.GetInverse(), toPage = moveTo(inverse.e, inverse.f);
    const GMatrix nearer = getLargest(toPage) < getLargest({}) ? toPage : GMatrix();
    // Ghostscript draws in tenths of a point, which are too many for a poster from edge to edge.
    constexpr double kLargestReal = 32767;
    // If the numbers are still too large, the origin goes to the middle of the box. A width from 0
    // to 60000 becomes -30000 to 30000, which fits.
    return getLargest(nearer) > kLargestReal ? moveTo((box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2) : nearer;
  }
  template <class Path>
  static void MovePath(Path& path) {
    // The bounds come in the coordinates of the content and are brought back to those of the path,
    // in which its points are written.
    const GRect box = path.GetBounds(kGOContentSpace).Transform(path.GetMatrix().GetInverse());
    const GMatrix move = GetMove(path.GetMatrix(), box), back = move.GetInverse();
    if (move == GMatrix()) return;
    for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) path.GetSubPathAt(i).Transform(back);
    path.SetMatrix(move.Then(path.GetMatrix()));
  }
};

}  // namespace

GOVChangeFileStructure::GOVChangeFileStructure(GOPDFXSupport::StandardCode standard)
    : GOVClass({.name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kDocument | GOVKinds::kAllContents}),
      standard_(standard) {}

bool GOVChangeFileStructure::IsWellWritten(GODocument& document) const {
  const GADoc& doc = document.GetGADocRef();
  // A document without a file has no bytes yet that could be badly written.
  if (!doc.GetPDFFile()) return true;
  // These two faults count for each standard, the ones below for PDF/A alone.
  if (document.WasRepairedOnOpen() || GOVSelectHeaderGarbage().Judge(document)) return false;
  if (!IsPDFA()) return true;
  return !GOVSelectHighASCIIBytesInHeader().Judge(document) && !GOVCheckTrailingGarbage::HasGarbage(doc) &&
         GOVCheckPDFAFileStructure::IsWellWritten(doc, standard_);
}

GOVEdit::Result GOVChangeFileStructure::ChangeDocument(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  // A document that is already marked is not reported a second time.
  if ((doc.GetIntSetting() & kGASaveAnew) != 0 || IsWellWritten(document) || GOVIsSignedByOthers(doc)) {
    return kUnchanged;
  }
  doc.SetIntSetting(doc.GetIntSetting() | kGASaveAnew);
  doc.SetModified(true);
  return Changed();
}

GOVEdit::Result GOVChangeFileStructure::ChangeBeginContent(GOContent& content) {
  // Content that was modified before needs no second mark, and content that is not complete is
  // left alone.
  if (!IsPDFA() || content.IsModified() || !content.IsComplete()) return kUnchanged;
  const bool isAtFault = content.HasSyntaxIssue(GOContentSyntaxIssue::kNestingTooDeep) ||
                         content.HasSyntaxIssue(GOContentSyntaxIssue::kUnknownOperator) ||
                         content.HasSyntaxIssue(GOContentSyntaxIssue::kPropertiesMissing);
  const bool isFarOff =
      standard_ == GOPDFXSupport::kPDFA1 && content.HasSyntaxIssue(GOContentSyntaxIssue::kRealTooLarge);
  if (!isAtFault && !isFarOff && !NamesIdleFont(content)) return kUnchanged;
  if (isFarOff) {
    MoveOriginsNear mover;
    for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) content.GetObjectAt(i).Accept(mover);
  }
  // For faults of syntax and idle fonts this mark is the whole change; the objects stay as they
  // are.
  content.SetModified();
  return Changed();
}

// True until the document is marked to be saved anew, so the answer depends on whether the change
// above has run.
bool GOVSelectKeptBytes::Judge(GODocument& document) {
  return (document.GetGADocRef().GetIntSetting() & kGASaveAnew) == 0;
}
