/*
 * Draws a form XObject at one place in a content: visits, measures, recolours and rewrites it.
 * Accept opens the form on the context stack, and only then can MayEnterContent judge depth and
 * rings, before VisitContent shows the kept content or parses a passing one. ReadContent keeps
 * what it parses in content_, whose objects name things in resources_. Edits mark that content,
 * and UpdateContent has WriteStream put it into another stream. The states in line_, color_ and
 * text_ are what the content starts from, so FollowReplacedPatterns changes a colour both there
 * and in the loaded content.
 */
#include "PDFObjectLayer/elements/GOForm.h"

#include <algorithm>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/content/GOContentFailure.h"
#include "PDFObjectLayer/content/GOContentGenerator.h"
#include "PDFObjectLayer/content/GOContentParser.h"
#include "PDFObjectLayer/content/GOProcessOnceContent.h"
#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GORebind.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/document/GOPermission.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"
#include "PDFObjectLayer/elements/GOPlacedBox.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/elements/GOTextPaint.h"
#include "PDFObjectLayer/elements/GOXObjectCopies.h"
#include "PDFObjectLayer/elements/GOXObjectErrors.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/resources/GOResourcesAround.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "PDFObjectLayer/state/GONestedState.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

namespace {

const GText kTooManyNestedForms{1115008, "Too many forms lie inside other forms"};

// Every placement has a content of its own, so a few forms that each draw the next one twice would take all memory.
// These are the parsed ones that lie inside three others or more.
std::unordered_set<const GOForm*>& DeepForms() {
  // Allocated and never freed, so that a form destroyed while the program ends can still take
  // itself out.
  static auto& forms = *new std::unordered_set<const GOForm*>;
  return forms;
}

// Climbs from content to form three times and counts the form only when each step finds another
// one around it. When a page draws A, A draws B, B draws C and C draws D, then D climbs to C, B
// and A and is counted, while C stops at the page's content and returns.
void AdmitToParsing(const GOForm& form) {
  constexpr std::int32_t kDeep = 3;
  constexpr std::size_t kMostDeepForms = 200000;
  const GOForm* outer = &form;
  for (std::int32_t depth = 0; depth < kDeep; ++depth) {
    const GOContent* const around = outer->GetParent();
    if (!around || !around->IsKind(GOObjectKind::kFormContent)) return;
    outer = static_cast<const GOFormContent*>(around)->GetForm();
    if (!outer) return;
  }
  // Thrown before the insertion, so a refused form takes no place in the set. A place comes back
  // when the admitted form is destroyed.
  if (DeepForms().size() >= kMostDeepForms) throw GOSimpleException(kTooManyNestedForms);
  DeepForms().insert(&form);
}

bool HasObjectIn(const GOContent& content, const GOColorSpaceRef& space) {
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    const GOContentObject& object = content.GetObjectAt(i);
    if (!object.IsKind(GOObjectKind::kElement)) continue;
    GOGraphicsState state;
    static_cast<const GOElement&>(object).ExportGraphicsState(state);
    // For a form, the colours that count are those its content starts with.
    if (object.IsKind(GOObjectKind::kForm)) state = static_cast<const GOForm&>(object).GetInitialGraphicsState();
    if (state.GetFillColor().GetColorSpace() == space || state.GetStrokeColor().GetColorSpace() == space) return true;
  }
  return false;
}

// A form can't name the pattern that it inherits. When its objects have got another in its place, it is drawn in that.
void FollowReplacedPatterns(GOForm& form, GOProcessingStrategy& strategy) {
  // A content that was parsed only in passing isn't kept, so it has no objects to follow.
  if (!form.IsContentLoaded() || strategy.GetReplacementMap().empty()) return;
  GOGraphicsState state = form.GetInitialGraphicsState();
  GOStateRef<GOColorState> inherited = form.ReadContent()->GetInheritedColors();
  // Gives the new space only if the old one is a pattern in the replacement map, the replacement
  // is a colour space too, and either the form is selected or an object in it already uses that
  // space. An empty result leaves the colour as it was.
  const auto find = [&](const GOColor& color) -> GOColorSpaceRef {
    const GOColorSpaceRef& space = color.GetColorSpace();
    if (!space || space->IsNonPattern() || !strategy.GetReplacementMap().contains(space->GetObject())) return {};
    const GSharedObject<GOResource> replacement = GOResolveReplacement(strategy, *space);
    const GOColorSpaceRef now(dynamic_cast<GOColorSpaceResource*>(replacement.Get()));
    return now && (form.IsSelected() || HasObjectIn(*form.ReadContent(), now)) ? now : GOColorSpaceRef();
  };
  const GOColorSpaceRef fill = find(state.GetFillColor()), stroke = find(state.GetStrokeColor());
  if (!fill && !stroke) return;
  if (fill) state.SetFillColorSpace(fill), inherited.Write().SetFillColorSpace(fill);
  if (stroke) state.SetStrokeColorSpace(stroke), inherited.Write().SetStrokeColorSpace(stroke);
  // The state came from GetInitialGraphicsState, which lacks matrix, clip and soft mask. The
  // form's own go back in here, or SetGraphicsState would import the blanks.
  form.ExportGraphicsState(state);
  form.SetGraphicsState(state);
  // The content has its own record of the inherited colours, which must name the same spaces as
  // the form.
  form.ReadContent()->SetInheritedColors(inherited);
}

// As the parser notes it: the cell of a tiling pattern starts with the state of the content that uses it.
bool MayBeInherited(const GOColor& color) {
  const GOColorSpaceRef& space = color.GetColorSpace();
  return color.GetOrigin() == GOColor::kInherited ||
         (space && space->GetFamily() == GOColorSpaceResource::kTilingPattern);
}

bool PaintsInherited(const GOContentObject& object, bool ofFill) {
  const auto paints = [&](const auto& element) {
    return ofFill ? element.IsFilled() && MayBeInherited(element.GetFillColor())
                  : element.IsStroked() && MayBeInherited(element.GetStrokeColor());
  };
  if (object.IsKind(GOObjectKind::kPath)) return paints(static_cast<const GOPath&>(object));
  if (object.IsKind(GOObjectKind::kText)) return paints(static_cast<const GOText&>(object));
  // An image mask is painted in the fill colour, so for strokes no image is looked at.
  const auto* const image = ofFill ? dynamic_cast<const GOImageInterface*>(&object) : nullptr;
  return image && image->IsImageMask() && MayBeInherited(image->GetMaskColor());
}

// Unites the boxes of elements and of their clips. It enters no form: a form draws nothing outside its own box, and its
// objects have other coordinates.
class GOGetBoundingBox final : public GOVCollector {
 public:
  GOGetBoundingBox() : GOVCollector(GOObjectTypeSet::Of(GOObjectKind::kClippingObject)) {}
  const GRect& GetResult() const { return result_; }

  void VisitClipPath(GOClipPath& path) override { Add(path.GetBounds(kGOContentSpace)); }
  void VisitClipText(GOClipText& text) override { Add(text.GetBounds(kGOContentSpace)); }
  void VisitElement(GOElement& element) override { Add(element.GetBoundingBox(kGOContentSpace)); }
  void VisitText(GOText& text) override {
    VisitElement(text);
    if (text.IsStroked() && text.GetLineJoin() == kGOMiterJoin) AddStrokedOutlines(text);
  }

 private:
  void Add(const GRect& box) {
    // An unbounded box would swallow the union. Such an object counts only by its clips, which are
    // added on their own.
    if (!box.IsUnbounded()) result_.AddRect(box);
  }
  // Sharp corners reach far beyond the box of a text.
  void AddStrokedOutlines(const GOText& text) {
    const GOStrokeStyle style = GOStrokeStyle::Of(*text.GetLineState());
    GPathData placed;
    // Points at placed, which is refilled for each glyph, so the array is built once and stays
    // valid through the loop.
    const GPathData* const outlines[] = {&placed};
    for (GOTextIterator glyph(text); glyph.Next();) {
      const GPathData* const outline = glyph.GetGlyphOutline();
      if (!outline || outline->IsEmpty()) continue;
      placed = *outline;
      placed.Transform(glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix()));
      Add(GOPaintedBounds({outlines, text.GetMatrix(), kGONoFill, &style}));
    }
  }

  GRect result_;
};

}  // namespace

std::unique_ptr<GOForm> GOForm::GOFormNew(const GADoc& doc, const GRect& box) {
  return std::make_unique<GOForm>(GOFormResource::GOFormResourceNew(doc, box));
}

std::unique_ptr<GOForm> GOForm::GOFormFromObjects(const GADoc& doc, GOContent::Objects objects) {
  // Measured while the objects are still here: the loop below moves them into the content.
  GRect box = ComputeObjectsBoundingBox(objects);
  // A line thinner than a pixel is drawn a pixel wide, and needs the room.
  const auto makeRoom = [](double& low, double& high) {
    // A side from 10 to 10.2 misses 0.8 and becomes 9.6 to 10.6; one of length 1 or more stays as
    // it is.
    if (const double missing = 1 - (high - low); missing > 0) low -= missing / 2, high += missing / 2;
  };
  if (!box.IsEmpty()) makeRoom(box.x0, box.x1), makeRoom(box.y0, box.y1);
  std::unique_ptr<GOForm> form = GOFormNew(doc, box);
  GOContent& content = *form->GetContent();
  for (std::unique_ptr<GOContentObject>& object : objects) content.AppendObject(std::move(object));
  return form;
}

GRect GOForm::ComputeObjectsBoundingBox(std::span<const std::unique_ptr<GOContentObject>> objects) {
  GOGetBoundingBox visitor;
  for (const std::unique_ptr<GOContentObject>& object : objects) object->Accept(visitor);
  return visitor.GetResult();
}

// Starts from the default states, which hold until SetGraphicsState gives it those of the place
// where it is drawn.
GOForm::GOForm(const GSharedObject<GOFormResource>& resource)
    : GOXObject(resource),
      source_(resource->GetObject()),
      line_(GOGraphicsState::GetDefaultInstance().GetLineState()),
      color_(GOGraphicsState::GetDefaultInstance().GetColorState()),
      text_(GOGraphicsState::GetDefaultInstance().GetTextState()) {}

// Colours and text can refer to resources, so they go through the strategy, while the line state
// is taken as it is. The resource manager and the form matrix aren't copied: both are made again
// from the clone's own XObject when first asked for.
GOForm::GOForm(const GOForm& source, GOCloneStrategy& strategy)
    : GOXObject(source, strategy),
      GOContainer(source, strategy),
      source_(GetXObjectResource()->GetObject()),
      line_(source.line_),
      color_(source.color_.Clone(strategy)),
      text_(source.text_.Clone(strategy)),
      inheritsFill_(source.inheritsFill_),
      inheritsStroke_(source.inheritsStroke_),
      needsFill_(source.needsFill_),
      needsStroke_(source.needsStroke_),
      isTextClipping_(source.isTextClipping_) {
  SetGroupColorSpaceOverride(strategy.CloneResourceOf(source.GetGroupColorSpaceOverride()));
  if (!source.content_) return;
  content_ = GOClone(*source.content_, strategy);
  // The forms in the cloned content find their outer resources through this owner.
  content_->SetOwner(this);
}

// For a form that was never admitted, this erases nothing.
GOForm::~GOForm() { DeepForms().erase(this); }

std::unique_ptr<GOContentObject> GOForm::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOForm>(*this, strategy);
}

// Visiting.

void GOForm::Accept(GOVisitor& visitor) {
  // Keeps this form on the stack for the whole visit; MayEnterContent relies on its being the last
  // one there.
  const GOContextGuard guard = GOContextGuard::GOContextGuardForm(*this);
  const GOProcessingStrategy& strategy = visitor.GetProcessingStrategy();
  if (GOWantsClips(visitor)) ProcessClipping(visitor);
  // Decided once, before the resource is processed, as that may give the form another XObject. A
  // form that may not be entered still gets BeginForm, its resource and EndForm, but neither soft
  // mask nor content.
  const bool mayEnter = MayEnterContent();
  if (mayEnter) ProcessSoftMask(visitor);
  visitor.Guard([&] { visitor.BeginForm(*this); });
  if (strategy.AcceptsTypes(GOObjectTypeSet::Of(GOObjectKind::kFormResource))) ProcessResource(visitor);
  if (mayEnter && strategy.AcceptsTypes(GOObjectTypeSet::Of(GOObjectKind::kFormContent))) {
    visitor.Guard([&] { VisitContent(visitor); });
    // Comes after the content, since visiting that can add replacements to the map.
    visitor.Guard([&] { FollowReplacedPatterns(*this, visitor.GetProcessingStrategy()); });
  }
  visitor.Guard([&] { visitor.EndForm(*this); });
}

// This form is the last of those that are open.
bool GOForm::MayEnterContent() const {
  // The span holds at least this form, so open.end() - 1 is a valid end. If A draws B and B draws
  // A again, the stack holds A, B and the inner A, whose source_ equals that of the first, so the
  // inner one isn't entered. The test against this lets one object be open twice.
  const std::span<GOForm* const> open = GOContextStack::GetForms();
  return open.size() <= kMaxDepth && std::none_of(open.begin(), open.end() - 1, [this](const GOForm* outer) {
           return outer != this && outer->source_ == source_;
         });
}

void GOForm::VisitContent(GOVisitor& visitor) {
  // A loaded content is shown as it stands, since it may hold changes that the stream lacks.
  // Otherwise a strategy that parses while visiting gets a temporary content that is gone on
  // return: content_ stays empty, and AdmitToParsing doesn't count the form.
  if (content_ || !visitor.GetProcessingStrategy().GetParseWhileVisiting()) return ReadContent()->Show(visitor);
  GOProcessOnceContent content(this, visitor);
  Parse(content);
}

GRect GOForm::GetBoundingBox(GOBoundsMode mode) const {
  // The form matrix is applied first and leaves an upright rectangle, so the result can be larger
  // than the form. A unit square that the form matrix turns by 45 degrees is about 1.41 wide
  // before GetMatrix is applied.
  return GOPlacedBox{GetBBox().Transform(GetFormMatrix()), GetMatrix()}.GetBounds(mode);
}

bool GOForm::Intersects(const GQuad& quad) const {
  // Here the box stays as it is and both matrices act together, so a turned form is tested by its
  // real corners.
  return GOPlacedBox{GetBBox(), GetPlacementMatrix()}.Intersects(quad);
}

// The XObject.

void GOForm::SetXObjectResource(const GSharedObject<GOXObjectResource>& resource) {
  GOXObject::SetXObjectResource(resource);
  source_ = resource->GetObject();
  // The content goes first, because its forms look into the resource manager that is dropped next.
  content_.reset();
  resources_.reset();
  ForgetDefaultSpaces();
  SetGroupColorSpaceOverride({});
}

void GOForm::ResourceChanged() {
  formMatrix_.reset();
  if (!resources_ || resources_->IsDictChanged()) return;  // what was set there is yet to be written
  resources_->MoveToContainer(GetFormResource().GetDictionary());
  resources_->ShareContainer(GetStream());
}

void GOForm::SetBBox(const GRect& box) {
  // The braces name the entries whose values GOFormResource changes in place, as for Matrix and
  // Group below. SetBBox puts in a new array and names none.
  ChangeResource<GOFormResource>({}, [&](GOFormResource& copy) { copy.SetBBox(box); });
}

const GMatrix& GOForm::GetFormMatrix() const {
  // Kept after the first read, until ResourceChanged clears it.
  if (!formMatrix_) formMatrix_ = GetFormResource().GetMatrix();
  return *formMatrix_;
}

void GOForm::SetFormMatrix(const GMatrix& matrix) {
  ChangeResource<GOFormResource>({"Matrix"_name}, [&](GOFormResource& copy) { copy.SetMatrix(matrix); });
}

void GOForm::TouchLastModified() {
  ChangeResource<GOFormResource>({}, [](GOFormResource& copy) { copy.SetLastModifiedNow(); });
}

void GOForm::RemoveTransparencyGroup() {
  // Without this test, a form that has no group would get a copy of its XObject for nothing.
  if (!HasTransparencyGroup()) return;
  ChangeResource<GOFormResource>({}, [](GOFormResource& copy) { copy.RemoveTransparencyGroup(); });
  SetGroupColorSpaceOverride({});
}

GSharedObject<GOColorSpaceResource> GOForm::GetGroupColorSpace() {
  // The override wins over the dictionary, so whoever writes or removes the group's space must
  // clear it, or the change would stay hidden.
  return GetGroupColorSpaceOverride() ? GetGroupColorSpaceOverride() : GetFormResource().GetGroupColorSpace();
}

void GOForm::SetGroupColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  ChangeResource<GOFormResource>({"Group"_name}, [&](GOFormResource& copy) { copy.SetGroupColorSpace(space); });
  SetGroupColorSpaceOverride({});
}

// Either value, false included, makes a transparency group where there was none.
void GOForm::SetKnockout(bool knockout) {
  ChangeResource<GOFormResource>({"Group"_name}, [&](GOFormResource& copy) { copy.SetKnockout(knockout); });
}

void GOForm::SetIsolated(bool isolated) {
  ChangeResource<GOFormResource>({"Group"_name}, [&](GOFormResource& copy) { copy.SetIsolated(isolated); });
}

// The state in which it is drawn.

void GOForm::SetGraphicsState(const GOGraphicsState& state) {
  ImportGraphicsState(state);
  line_ = state.GetLineState();
  color_ = state.GetColorState();
  text_ = state.GetTextState();
}

GOGraphicsState GOForm::GetInitialGraphicsState() const {
  GOGraphicsState outer;
  outer.SetTransparencyState(GetTransparencyState());
  outer.SetLineState(line_);
  outer.SetColorState(color_);
  outer.SetTextState(text_);
  return GOMakeNestedState(outer, HasTransparencyGroup() ? GONesting::kGroup : GONesting::kObjects);
}

// The parser can't know it of the forms inside and of the glyphs that are drawings, which are parsed later or never,
// nor which objects get other colours since.
bool GOForm::UsesInheritedColor(bool GOForm::*inherits, const GOColor& (GOColorState::*color)() const) const {
  // Unknown counts as yes: a content that isn't parsed to its end might still paint with the
  // colour.
  if (!content_ || !content_->IsComplete()) return true;
  // The parser's flag is enough only while the content is as it was parsed. After a change, the
  // loop has to find an object that still paints so.
  if (this->*inherits && !content_->IsModified()) return true;
  const bool ofFill = color == &GOColorState::GetFillColor;
  for (std::int32_t i = 0; i < content_->GetObjectCount(); ++i) {
    const GOContentObject& object = content_->GetObjectAt(i);
    if (this->*inherits && PaintsInherited(object, ofFill)) return true;
    if (object.IsKind(GOObjectKind::kText)) {
      const auto& text = static_cast<const GOText&>(object);
      if (GOShowsDrawings(text) && (*text.GetColorState().*color)().GetOrigin() == GOColor::kInherited &&
          (ofFill ? GOTextPaint::AtMost(text).isFilled : GOTextPaint::AtMost(text).isStroked))
        return true;
    }
    if (!object.IsKind(GOObjectKind::kForm)) continue;
    // Follows the colour inwards. If A paints nothing itself but draws B, and B fills a path with
    // the fill it inherits, B answers true and so does A. An inner form that was given another
    // colour hides this one, and its content isn't searched.
    const auto& inner = static_cast<const GOForm&>(object);
    const GOColor& given = (*inner.color_.*color)();
    // Those around this form may have given its colour another space since.
    if ((given.GetOrigin() == GOColor::kInherited || given.Equals((*color_.*color)())) &&
        inner.UsesInheritedColor(inherits, color))
      return true;
  }
  return false;
}

// The content.

GOResourceManager* GOForm::FindOuterResources() const {
  GOContainer* const owner = GetParent() ? GetParent()->GetOwner() : nullptr;
  if (GOResourceManager* outer = owner ? owner->GetResourceManager() : nullptr) return outer;
  return GOFindResourcesAround(*this);
}

GOResourceManager* GOForm::GetResourceManager() {
  if (!resources_) {
    // Assigned only when fully set up, so a failure leaves resources_ empty and the next call
    // tries again.
    resources_ = GOFailingAs(GOCode::kFormResources, [this] {
      std::unique_ptr<GOResourceManager> made = GOResourceManager::FromContainer(GetFormResource().GetDictionary());
      made->ShareContainer(GetStream());
      made->SetParent(FindOuterResources());
      return made;
    });
  }
  return resources_.get();
}

GOFormContent* GOForm::ReadContent() {
  if (content_) return content_.get();
  // Admission comes before the parse, so a form beyond the limit is refused before any of its
  // objects are made.
  return GOReadContent(content_, std::make_unique<GOFormContent>(this), [this](GOFormContent& content) {
    AdmitToParsing(*this);
    Parse(content);
  });
}

void GOForm::Parse(GOContent& content) { GOContentParser().Parse({GetStream()}, *GetResourceManager(), content); }

void GOForm::MarkContentModified() {
  GOContentObject::MarkContentModified();
  // Reads the content if need be, as only a loaded one can carry the mark and be written.
  ReadContent()->SetModified();
}

// An incomplete content doesn't count: writing it would lose whatever follows the point where
// parsing stopped.
bool GOForm::IsContentModified() const { return content_ && content_->IsModified() && content_->IsComplete(); }

void GOForm::UpdateContent(bool compress) {
  if (!IsContentModified()) return;
  GOCheckPermissionFor(GetStream(), kGOMayModify);
  // Called for its effect: resources_ is used below and in WriteStream without a null test.
  GetResourceManager();
  HasDefaultSpaces();  // they are those of the old resources
  // Remembered before WriteStream moves the manager, so that the handler can put unsaved resource
  // changes back.
  const GADict changed = resources_->IsDictChanged() ? resources_->GetResourceDict() : GADict();
  GSharedObject<GOFormResource> written;
  try {
    written = GOObjectFactory::GetInstance()->GetFormResource(WriteStream(compress));
    if (written->HasPieceInfo()) written->SetLastModifiedNow();
  } catch (...) {
    ResourceChanged();  // back to the resources of the stream that stays
    if (changed.IsValid()) resources_->LeaveContainer(changed);
    throw;
  }
  // SetXObjectResource wouldn't do here, as it drops the very content that was just written.
  TakeResource(written);
  // Comes last, so after a failure the content is still marked and a later call writes it again.
  content_->ClearModified();
}

// Other placements go on drawing the old stream, so the manager leaves it before anything is named or pruned.
GAStream GOForm::WriteStream(bool compress) {
  const GADict dict = GOCopyDict(GetFormResource().GetDictionary(), kGADirect);
  const GADoc doc = dict.GetDoc();
  dict.Remove("Name"_name);
  GOXObjectResource::RemoveDataEntries(dict);
  // Changed resources go into the copy first, so that the manager finds them there once it has
  // moved.
  if (resources_->IsDictChanged()) dict.Put("Resources"_name, resources_->GetResourceDict());
  resources_->MoveToContainer(dict);
  const GADict old = resources_->GetResourcesFor(GetStream());
  resources_->SetResourceDict(GADict(doc));
  resources_->CopyCategoriesFrom(old);

  GBuffer bytes;
  GOContentGenerator generator(bytes, *resources_);
  generator.Write(*content_);
  // Must come before the comparison below, which needs the final bytes and resources.
  generator.Finish();
  // If an equal copy of this stream exists, it is shared; the lambda makes a new stream only when
  // there is none.
  return GOShareXObjectCopy(GetStream(), dict, &bytes,
                            [&] { return GOContentGenerator::MakeStream(doc, dict, bytes, compress); });
}
