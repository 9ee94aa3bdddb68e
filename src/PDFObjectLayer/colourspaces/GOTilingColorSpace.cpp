/*
 * Gives access to the entries of a tiling pattern's dictionary and takes visitors through its
 * cell. The content and the resources of the cell come from the two Create methods. CreateContent
 * also sets parsed_, which closes the initial state to later changes. When a visit leaves the cell
 * modified, RegenerateStream writes a new stream, builds a new pattern over it and hands over to
 * that, and VisitParts registers the new pattern with the visitor's strategy as the replacement.
 */
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"

#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/resources/GOResourcesAround.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GONestedState.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {
constexpr std::int32_t kColoredPaintType = 1;
constexpr std::int32_t kMaxPatternDepth = 32;
}  // namespace

GOTilingColorSpace::GOTilingColorSpace(const GAObject& stream) : GOPatternResource(GAStream::FromObject(stream)) {}
GOTilingColorSpace::~GOTilingColorSpace() = default;

// There is no base space to return, and callers get an exception for it, not an empty handle.
GOColorSpaceRef GOTilingColorSpace::GetBaseSpace() const { throw GOSimpleException(GOCode::kTilingPaintType); }

GSharedObject<GOResource> GOTilingColorSpace::Clone(GOCloneStrategy& strategy) const {
  const GSharedObject<GOResource> copy = GOPatternResource::Clone(strategy);
  // Its resources are not cloned along: they may be this pattern.
  auto* const pattern = dynamic_cast<GOTilingColorSpace*>(copy.Get());
  if (pattern && initialState_) pattern->SetInitialGraphicsState(*initialState_);
  return copy;
}

void GOTilingColorSpace::ResetState() {
  initialState_.reset();
  // A walk in progress still uses the content, so it is not unloaded under it.
  if (!IsContentBeingWalked()) Unload();
}

bool GOTilingColorSpace::IsColored() const {
  // A missing PaintType counts as 1, which is coloured; 2 or any other number is not.
  return GAFind<std::int32_t>(GetDict(), "PaintType"_name).value_or(kColoredPaintType) == kColoredPaintType;
}

GRect GOTilingColorSpace::GetBBox() const {
  GRect box;
  GOFailingAs(GOCode::kTilingBBox, [&] { GAReadRectFromArray(GetDict().GetArray("BBox"_name), box); });
  return box;
}

double GOTilingColorSpace::GetXStep() const {
  return GOFailingAs(GOCode::kTilingResources, [&] { return GetDict().GetNumber("XStep"_name).GetDouble(); });
}

double GOTilingColorSpace::GetYStep() const {
  return GOFailingAs(GOCode::kTilingResources, [&] { return GetDict().GetNumber("YStep"_name).GetDouble(); });
}

GOGraphicsState GOTilingColorSpace::GetInitialGraphicsState() const {
  return initialState_ ? *initialState_ : GOGraphicsState();
}

void GOTilingColorSpace::SetInitialGraphicsState(const GOGraphicsState& state) {
  // A parsed cell has already begun in the earlier state, and a new one would no longer agree with
  // it.
  if (parsed_) return;
  initialState_ = std::make_unique<GOGraphicsState>(GOMakeNestedState(state, GONesting::kGroup));
}

std::unique_ptr<GOContent> GOTilingColorSpace::CreateContent() {
  auto content = std::make_unique<GOTilingPatternContent>(this, IsColored());
  // Set only after the content exists: if its constructor throws, the initial state can still be
  // changed.
  parsed_ = true;
  return content;
}

std::unique_ptr<GOResourceManager> GOTilingColorSpace::CreateResourceManager() {
  return GOFailingAs(GOCode::kTilingResources, [&] {
    const GADict dict = GetDict();
    // A pattern without a Resources dictionary still gets a manager, with the same container and
    // parent as one that was read.
    auto resources = dict.Get("Resources"_name).Is(kGADict) ? GOResourceManager::FromContainer(dict)
                                                            : std::make_unique<GOResourceManager>(dict.GetDoc());
    resources->SetContainer(dict);
    resources->SetParent(GOFindResourcesAround(*this));
    return resources;
  });
}

void GOTilingColorSpace::VisitParts(GOVisitor& visitor) {
  // A cell may paint with its own pattern, or with an endless row of others.
  if (IsContentBeingWalked() || GOContextStack::GetTilingPatternDepth() >= kMaxPatternDepth) return;
  // A changed mask makes the parsed cell stale, so it is read again, unless it holds changes of
  // its own, which unloading would lose.
  if (masks_.HaveChangedElsewhere() && !IsModified()) Unload();
  VisitContent(visitor, GOObjectKind::kTilingPatternContent);
  if (const GOColorSpaceRef changed = RegenerateStream(true)) {
    visitor.GetProcessingStrategy().AddReplacement(*this, *changed, false);
  }
}

GOColorSpaceRef GOTilingColorSpace::RegenerateStream(bool compress) {
  if (!IsModified() || IsContentBeingWalked()) return {};
  const GOColorSpaceRef held = Share();  // the cell may be the last that holds it
  const GAStream stream = WriteNewStream(kGOMayModify, compress);
  const GOColorSpaceRef changed = GOObjectFactory::GetInstance()->CreateColorSpace(stream);
  auto* const pattern = changed->As<GOTilingColorSpace>();
  // This has to come before parsed_ is set below, after which the setter does nothing.
  if (initialState_) pattern->SetInitialGraphicsState(*initialState_);
  HandOver(*pattern);
  // The new pattern did not run CreateContent here, so the flag is set by hand.
  pattern->parsed_ = true;
  pattern->CopySelection(*this);
  return changed;
}
