/*
 * Loads, shows and writes the page's content, and swaps in alternate contents. A visit takes one
 * of two ways: ReadContent parses the streams once into content_ and keeps it, while
 * ProcessContentWhileParsing hands the visitor to the parse and leaves content_ empty.
 * UpdateContent writes only content that is complete and modified. SetAlternateContents moves the
 * page's own Contents and Resources to the view-mode dictionary, and WriteContent moves them back
 * before it writes new ones.
 */
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/content/GOContentFailure.h"
#include "PDFObjectLayer/content/GOContentGenerator.h"
#include "PDFObjectLayer/content/GOContentParser.h"
#include "PDFObjectLayer/content/GOProcessOnceContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/page/GOLostContents.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// A visitor that wants none of these is spared the parse.
constexpr GOObjectTypeSet kKindsInContent = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kAllContents) |
                                            GOObjectTypeSet::FromPreset(GOObjectTypeSet::kContentObjects) |
                                            GOObjectTypeSet::FromPreset(GOObjectTypeSet::kResources);
// Shares of a page's visit; its begin, its annotations and its end have the small one each.
constexpr double kContentShare = 0.85;
// Three of these and kContentShare make up 1.
constexpr double kSmallShare = 0.05;
const GText kContentMissing{1110010, "Critical parser failure: The content is missing"};

// No bytes leave the page without the entry.
GAObject MakeContentsEntry(const GADoc& doc, const GBuffer& bytes, bool compress) {
  if (bytes.IsEmpty()) return GANull();
  return GOContentGenerator::MakeStream(doc, GADict(doc), bytes, compress);
}

// Serves both ways: SaveOriginalContents moves the entries to the view-mode dictionary,
// RestoreOriginalContents moves them back over the alternate ones.
void MoveContentsAndResources(const GADict& from, const GADict& to) {
  for (const GInternedName& key : {"Contents"_name, "Resources"_name}) {
    const GAObject value = from.Get(key);
    from.Remove(key);
    to.Put(key, value);
  }
}

// As many writers have it, beside the entry that the page would inherit.
bool NamesResourcesOfNode(const GADict& page) {
  const auto node = GAFind<GADict>(page, "Parent"_name);
  // Starts at the parent, since a search from the page would find the page's own entry and match
  // it with itself.
  const auto inherited = node ? GOPageTree::GetInheritedEntry(*node, "Resources"_name, kGADict) : GAObject();
  return inherited.Is(kGADict) && inherited == page.Get("Resources"_name);
}

void CheckContentsAreThere(const GADict& page) {
  if (GOHasLostContents(page)) throw GOSimpleException(kContentMissing);
}

}  // namespace

GOGraphicsState GOPage::GetInitialGraphicsState() const { return GOGraphicsState(); }

// Reading.

void GOPage::CollectContentStreams(GTable<GAStream>& streams) const {
  const GAObject contents = GetOwnContentsHolder().Get("Contents"_name);
  if (contents.Is(kGAStream)) streams.Append(GAStream::FromObject(contents));
  if (!contents.Is(kGAArray)) return;
  const GAArray parts = GAArray::FromObject(contents);
  for (std::int32_t i = 0; i < parts.GetCount(); ++i) {
    // Null parts drop out, so positions may shift: two streams with a null between them end up at
    // 0 and 1.
    if (!parts.GetAt(i).IsNull()) streams.Append(parts.GetStreamAt(i));
  }
}

GOPageContent* GOPage::ReadContent() {
  if (content_) return content_.get();
  return GOReadContent(content_, std::make_unique<GOPageContent>(this), [this](GOPageContent& content) {
    GTable<GAStream> streams;
    CollectContentStreams(streams);
    // The group of an empty page has a colour space, too, for which a Default one may stand.
    if (!streams.IsEmpty() || HasTransparencyGroup()) GOContentParser().Parse(streams, *GetResourceManager(), content);
    CheckContentsAreThere(GetOwnContentsHolder());
  });
}

void GOPage::ReleaseContent() {
  // Modified content stays until UpdateContent has written it. If it is incomplete it goes all the
  // same, as UpdateContent would not write it.
  if (!content_ || content_->IsBeingWalked() || (content_->IsModified() && content_->IsComplete())) return;
  content_.reset();
}

void GOPage::ProcessContentWhileParsing(GOVisitor& visitor) {
  GTable<GAStream> streams;
  CollectContentStreams(streams);
  if (!streams.IsEmpty() || HasTransparencyGroup()) {
    GOProcessOnceContent content(this, visitor);
    // Declared after the content, so the guard is gone before the content it refers to.
    const auto guard = GOContextGuard::GOContextGuardContent(content);
    GOContentParser().Parse(streams, *GetResourceManager(), content);
  }
  CheckContentsAreThere(GetOwnContentsHolder());
}

void GOPage::ProcessContent(GOVisitor& visitor) {
  const auto guard = GOContextGuard::GOContextGuardPage(this);
  {
    const GProgressScope progress(kSmallShare);
    visitor.Guard([&] { visitor.BeginPage(*this); });
  }
  GOProcessingStrategy& strategy = visitor.GetProcessingStrategy();
  if (strategy.AcceptsTypes(kKindsInContent)) {
    const GProgressScope progress(kContentShare);
    visitor.Guard([&] {
      // Content that is already loaded is shown instead of parsed again, because it may hold
      // changes that the streams do not have yet.
      if (strategy.GetParseWhileVisiting() && !content_) return ProcessContentWhileParsing(visitor);
      ReadContent()->Show(visitor);
    });
  }
  {
    const GProgressScope progress(kSmallShare);
    for (GTableIterator i(GetAnnotations()); i.Next();) {
      const GSharedObject<GOAnnotation> annotation = i.Get();  // which the visitor may remove
      annotation->Accept(visitor);
    }
  }
  const GProgressScope progress(kSmallShare);
  visitor.Guard([&] { visitor.EndPage(*this); });
  strategy.ClearProcessed();  // no other page has these clips
}

// Writing.

void GOPage::UpdateContent(bool compress) {
  if (IsContentComplete() && content_->IsModified()) WriteContent(compress);
  // Appearances are saved whether or not the content was written.
  if (!annotations_) return;
  for (const GSharedObject<GOAnnotation>& annotation : *annotations_) annotation->SaveAppearances();
}

void GOPage::WriteContent(bool compress) {
  document_.CheckPermission(kGOMayModify);
  // Has to precede the writing, because a later restore would put the old contents over the ones
  // written here.
  RestoreOriginalContents();
  const GProgressScope progress(0);
  const auto hasResources = [this] { return dict_.Get("Resources"_name).Is(kGADict); };
  // Asked before the generator runs, which may give the page resources of its own; the check
  // further down needs the state from before and the one after.
  const bool usesThoseOfNode = !hasResources() || NamesResourcesOfNode(dict_);
  {
    GBuffer bytes;
    GOContentGenerator generator(bytes, *GetResourceManager());
    generator.Write(*content_);
    const std::shared_ptr<GOPageTree> pages = GOPageTree::For(dict_.GetDoc());
    dict_.Put("Contents"_name, pages->GetSharedContents().Store(dict_, bytes, generator.GetObjectStarts(), compress));
    generator.Finish();
  }
  if (!hasResources()) {
    // Its content names nothing. Only Default colour spaces hold without a name.
    const auto inherited = GAFind<GADict>(GOPageTree::GetInheritedEntry(dict_, "Resources"_name, kGADict));
    const auto spaces = inherited ? GAFind<GADict>(*inherited, "ColorSpace"_name) : std::nullopt;
    const bool hasDefaults = spaces && (spaces->Contains("DefaultGray"_name) || spaces->Contains("DefaultRGB"_name) ||
                                        spaces->Contains("DefaultCMYK"_name));
    // An empty dictionary of its own frees the page from the inherited one. With DefaultRGB in
    // that one the page goes on inheriting, as it changes how plain RGB colours look without being
    // named.
    if (inherited && !hasDefaults) GetResourceManager()->SetResourceDict(GADict(dict_.GetDoc()));
  }
  if (usesThoseOfNode && hasResources()) GOPageTree::For(dict_.GetDoc())->NoteOwnResources();
  // PDF requires a modification date beside PieceInfo, so that the owners of its data can see that
  // the content has changed.
  if (dict_.Contains("PieceInfo"_name)) TouchLastModified();
  // Cleared before the signals, so that receivers find the content in its written state.
  content_->ClearModified();
  const GSharedObject<GOPage> self(this);
  GSignal<GSharedObject<GOPage>>::For(kGODidWriteContent).Emit(self);
  GSignal<GSharedObject<GOPage>>::For(kGODidRegenerateContent).Emit(self);
}

// Alternate contents.

void GOPage::SetAlternateContents(GOContent& content) {
  const auto documentGuard = GOContextGuard::GOContextGuardDocument(document_);
  const auto pageGuard = GOContextGuard::GOContextGuardPage(this);
  // Incomplete content leaves the page as it is.
  if (!content.IsComplete()) return;
  const GProgressScope progress(0);
  const GADoc& doc = document_.GetGADocRefConst();
  const GAKeepModifiedScope keepModified(doc);
  GOResourceManager& own = *GetResourceManager();
  // A manager and dictionary apart from the page's, so that names for the alternate content do not
  // get into the page's own resources.
  const auto resources = GOResourceManager::GOResourceManagerFromDict(GADict(doc, kGAIndirect));
  resources->SetParent(own.GetParent());
  // The nearest dictionary; asking the page's manager would give the page one.
  GOResourceManager* nearest = &own;
  while (nearest && !nearest->HasResourceDict()) nearest = nearest->GetParent();
  if (nearest) resources->CopyCategoriesFrom(nearest->GetResourceDict());

  GBuffer bytes;
  GOContentGenerator generator(bytes, *resources);
  generator.Write(content);
  generator.Finish();
  const GAObject contents = MakeContentsEntry(doc, bytes, true);
  // Comes only after the stream is made, so an exception while generating leaves the page's
  // entries as they were.
  SaveOriginalContents();
  dict_.Put("Contents"_name, contents);
  dict_.Put("Resources"_name, resources->GetResourceDict());
}

void GOPage::SaveOriginalContents() {
  const GADict view = GetOrCreateViewModeSupport();
  // The originals are already put aside; moving again would replace them with the previous
  // alternate contents.
  if (view.Contains("UsingAltContents"_name)) return;
  MoveContentsAndResources(dict_, view);
  view.Put("UsingAltContents"_name, GABool(dict_.GetDoc(), true));
  // The page's manager follows its resources, or it would go on to work on the alternate ones.
  if (resourceManager_) resourceManager_->SetContainer(view);
}

void GOPage::RestoreOriginalContents() {
  const GADict view = GetViewModeSupport();
  if (!view.IsValid()) return;
  const GAKeepModifiedScope keepModified(document_.GetGADocRefConst());
  if (view.Contains("UsingAltContents"_name)) {
    MoveContentsAndResources(view, dict_);
    view.Remove("UsingAltContents"_name);
    if (resourceManager_) resourceManager_->SetContainer(dict_);
  }
  DropViewModeSupportIfUnused();
}
