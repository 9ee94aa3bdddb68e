/*
 * Reads the content of a stream when it is first asked for, shows it to visitors and writes it
 * into a new stream. Parsing takes its names from the resource manager, so content and manager
 * belong together and are dropped or handed over together. WriteNewStream moves the manager to the
 * dictionary of the new stream; HandOver can then give both to the container of that stream.
 */
#include "PDFObjectLayer/content/GOStreamContainer.h"

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOContentFailure.h"
#include "PDFObjectLayer/content/GOContentGenerator.h"
#include "PDFObjectLayer/content/GOContentParser.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/document/GOPermission.h"
#include "PDFObjectLayer/elements/GOXObjectCopies.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/forms/GOFieldFonts.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"

namespace {

// Programs that fill in a field look here for its font, under the name in the field's own operators. In forms by
// PyMuPDF it stands nowhere else.
void KeepFieldFonts(GOResourceManager& resources) {
  const GOAnnotation* const field = GOContextStack::GetCurrentAnnotation();
  if (!field) return;
  for (const std::string& text : GOGetFieldFonts(field->GetDictionary())) {
    const GInternedName name(text);
    // The returned name is not used; the call is made so that the font gets its place in the
    // resources being written.
    if (resources.GetResourceObject(name, GOResourceManager::kFont).Is(kGADict))
      resources.GetResourceName(*resources.GetFont(name));
  }
}

}  // namespace

GOStreamContainer::GOStreamContainer() = default;
GOStreamContainer::~GOStreamContainer() = default;

GOContent* GOStreamContainer::ReadContent() {
  if (content_) return content_.get();
  return GOReadContent(content_, CreateContent(), [this](GOContent& content) {
    GOContentParser().Parse({GetStream()}, *GetResourceManager(), content);
  });
}

GOResourceManager* GOStreamContainer::GetResourceManager() {
  if (!resources_) {
    resources_ = CreateResourceManager();
    resources_->ShareContainer(GetStream());  // pages that stay as they are may use the same stream
  }
  return resources_.get();
}

bool GOStreamContainer::IsModified() const { return content_ && content_->IsModified() && content_->IsComplete(); }

bool GOStreamContainer::IsContentBeingWalked() const { return content_ && content_->IsBeingWalked(); }

void GOStreamContainer::VisitContent(GOVisitor& visitor, GOObjectKind kind) {
  if (!visitor.GetProcessingStrategy().AcceptsTypes(GOObjectTypeSet::Of(kind))) return;
  // Reading happens inside Guard too, so a failure to parse goes to the visitor's handler just as
  // one while showing does.
  visitor.Guard([&] { ReadContent()->Show(visitor); });
}

// Needs a content that has been read. The permission is checked before anything is touched, and
// from the try on each change to the manager is undone in the handler.
GAStream GOStreamContainer::WriteNewStream(std::uint32_t permission, bool compress) {
  GOCheckPermissionFor(GetStream(), permission);
  const GADict old = GetStream().GetDict();
  const GADoc doc = old.GetDoc();
  const GADict dict = GOCopyDict(old, kGADirect);
  GOResourceManager& resources = *GetResourceManager();
  // Kept for the handler: SetResourceDict below takes this dictionary away from the manager.
  const GADict changed = resources.IsDictChanged() ? resources.GetResourceDict() : GADict();
  try {
    if (changed.IsValid()) dict.Put("Resources"_name, changed);
    resources.MoveToContainer(dict);  // which nobody shares yet: Default spaces may leave it
    // Has to be fetched while the manager still has its old dictionary. After that it starts with
    // an empty one, which the generator fills while it writes.
    const GADict usable = resources.GetResourcesFor(GetStream());
    resources.SetResourceDict(GADict(doc));
    resources.CopyCategoriesFrom(usable);

    GBuffer bytes;
    GOContentGenerator generator(bytes, resources);
    // Must come before the generator writes, while the resources of the new stream are still being
    // gathered.
    if (content_->IsKind(GOObjectKind::kAppearanceContent)) KeepFieldFonts(resources);
    generator.Write(*content_);
    generator.Finish();
    // Thousands of check boxes may share two appearances.
    const GAStream stream = GOShareXObjectCopy(
        GetStream(), dict, &bytes, [&] { return GOContentGenerator::MakeStream(doc, dict, bytes, compress); });
    // The stream may be a shared copy made earlier, whose dictionary is not the one prepared
    // above, so the manager moves once more.
    resources.MoveToContainer(stream.GetDict());
    resources.ShareContainer(stream);
    // Comes last, so that after a failure the content still counts as modified.
    content_->ClearModified();
    return stream;
  } catch (...) {
    resources.MoveToContainer(old);
    resources.ShareContainer(GetStream());
    if (changed.IsValid()) resources.LeaveContainer(changed);
    throw;
  }
}

void GOStreamContainer::HandOver(GOStreamContainer& heir) {
  // The content learns its new container while content_ still points to it; after the move the
  // pointer is null, and the next ReadContent here parses again.
  content_->SetContainer(&heir);
  heir.content_ = std::move(content_);
  heir.resources_ = std::move(resources_);
  ForgetDefaultSpaces();
}

void GOStreamContainer::Unload() {
  content_.reset();
  resources_.reset();
  ForgetDefaultSpaces();
}
