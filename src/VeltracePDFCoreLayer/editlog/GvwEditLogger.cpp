/*
 * Turns what one document announces into records of its edit log, and tells the certification
 * workflow which categories each change concerns. The Receive overloads drop announcements of
 * other documents and those that come while suspended, then choose a text and categories for Log,
 * which adds the record through AddRecord. NotifyChange leads to the workflow, and gathers the
 * categories as long as the logger is suspended. lastOrigin_ remembers what the latest record came
 * from, so that a run of annotation changes makes one record.
 */
#include "VeltracePDFCoreLayer/editlog/GvwEditLogger.h"

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "VeltracePDFCoreLayer/Texts.h"
#include "VeltracePDFCoreLayer/editlog/GvwEditLog.h"
#include "VeltracePDFCoreLayer/signature/GvwSignatureSupport.h"
#include "VisitorFrameworkLayer/base/GOVCertify.h"

namespace {

// How signatures that nobody is to see stand on the page.
bool IsInvisibleWidget(const GADict& dict) {
  // The flags must be exactly kPrint; a widget with any further flag doesn't count. The rectangle
  // must be the default one or the one at -10 on all sides.
  const GSharedObject<GOAnnotation> annotation = GOObjectFactory::GetInstance()->CreateAnnotation(dict);
  if (!annotation || annotation->GetKind() != GOAnnotation::kWidget || annotation->GetFlags() != GOAnnotation::kPrint) {
    return false;
  }
  constexpr GRect kOffThePage{-10, -10, -10, -10};
  return GRect::IsEqual(annotation->GetRect(), GRect()) || GRect::IsEqual(annotation->GetRect(), kOffThePage);
}

bool IsHistorySignatureWidget(const GADict& dict) {
  const GSharedObject<GOInteractiveFormField> field = GOObjectFactory::GetInstance()->GetFormField(dict);
  // The cast gives null for a missing field as well as for a field of another type, so both are
  // answered with false.
  const auto* signature = dynamic_cast<const GOSignatureField*>(field.Get());
  return signature && GvwSignatureSupport::IsHistorySignatureField(*signature);
}

// A number outside 1 to 15 gives kNothing; the change is then still recorded, but without a
// category.
std::uint32_t GetCategoriesOfPageChange(std::int32_t change) {
  if ((change >= 1 && change <= 4) || change == 15) return GOVCertify::kDocumentComposition;
  if (change == 5 || change == 6 || (change >= 11 && change <= 14)) return GOVCertify::kPageBoxes;
  if (change >= 7 && change <= 10) return GOVCertify::kPageContent;
  return GOVCertify::kNothing;
}

}  // namespace

template <class T>
void GvwEditLogger::Listen(std::initializer_list<std::intptr_t> keys) {
  // The type picks the receiver base, and listening_ the direction. One list of keys thus serves
  // both, and whatever was subscribed gets unsubscribed again.
  for (const std::intptr_t key : keys) {
    if (listening_) {
      GReceiver<T>::Subscribe(key);
    } else {
      GReceiver<T>::Unsubscribe(key);
    }
  }
}

void GvwEditLogger::StartListening() {
  if (listening_) return;
  // Has to be set before the subscriptions change, because Listen reads it.
  listening_ = true;
  ChangeSubscriptions();
}

void GvwEditLogger::StopListening() {
  if (!listening_) return;
  listening_ = false;
  ChangeSubscriptions();
}

void GvwEditLogger::ChangeSubscriptions() {
  // Each key must stand with the type that its message carries, and that type needs a Receive
  // overload.
  Listen<GPair<GADoc, std::int32_t>>({kGADidChangePageContent, kGADidChangePageResources});
  Listen<GADocDidChangePagesMessage>({kGADidChangePages});
  Listen<GADocDeletePagesMessage>({kGADidDeletePages});
  Listen<GADocReplacePagesMessage>({kGADidReplacePages});
  Listen<GADocInsertPagesMessage>({kGADidInsertPages, kGADidInsertNewPages});
  Listen<GADoc>({kGADidMovePages, kGADidImportAnnotations, kGADidAddThread, kGADidRemoveThread, kGADidChangeThumbnails,
                 kGADidChangePageLabels});
  Listen<GAPageAddAnnotMessage>({kGADidAddAnnotation});
  Listen<GAPageRemoveAnnotMessage>({kGADidRemoveAnnotation});
  Listen<GPair<GADoc, GADict>>({kGADidChangeDict, kGADidChangeThread});
  // The range includes both ends. Receive treats these keys as bookmarks because they are neither
  // of the two in the line above.
  for (std::intptr_t key = kGAFirstBookmarkChange; key <= kGALastBookmarkChange; ++key) {
    Listen<GPair<GADoc, GADict>>({key});
  }
  Listen<GPair<GADoc, GAObject>>(
      {kGADidAddToNameTree, kGADidRemoveFromNameTree, kGADidAddToNumberTree, kGADidRemoveFromNumberTree});
}

void GvwEditLogger::Resume() {
  // A resume without a suspend does nothing. After two suspends the first resume only counts down
  // to 1, and the second one tells the workflow, if any categories were gathered.
  if (suspended_ == 0 || --suspended_ > 0 || pending_ == 0) return;
  // The categories are emptied before the workflow is called, so they can't be told twice should
  // the call lead back here.
  NotifyChange(std::exchange(pending_, 0));
}

void GvwEditLogger::NotifyChange(std::uint32_t categories) {
  if (suspended_ > 0) {
    // Categories are bits and get joined, so several records added while suspended lead to a
    // single call.
    pending_ |= categories;
  } else if (GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance()) {
    workflow->CheckSessionChange(doc_, categories);
  }
}

std::int32_t GvwEditLogger::AddRecord(std::int32_t application, const GvwEditLogRecord& record) {
  // A record added from elsewhere ends a run of annotation changes: the next changed annotation
  // gets a record again.
  lastOrigin_ = Origin::kGeneral;
  const std::int32_t number = log_.Add(application, record);
  if (!record.IsQuiet()) NotifyChange(record.GetCategories());
  return number;
}

bool GvwEditLogger::RemoveRecord(std::int32_t number) {
  // The categories are taken before the removal, as the item lies in the log's own table. For an
  // unknown number kNothing is passed on.
  const GvwEditLogItem* item = log_.Find(number);
  const std::uint32_t categories = item ? item->record.GetCategories() : GOVCertify::kNothing;
  const bool removed = log_.Remove(number);
  NotifyChange(categories);
  return removed;
}

std::int32_t GvwEditLogger::LogChange(std::int32_t text, std::uint32_t categories) {
  Log(text, categories, Origin::kGeneral);
  // Log appends exactly one record at the end, so the last item is the new one.
  return log_.GetAt(log_.GetCount() - 1).number;
}

void GvwEditLogger::Log(std::int32_t text, std::uint32_t categories, Origin origin, std::int32_t page) {
  GvwEditLogRecord record(static_cast<std::uint32_t>(text));
  record.SetCategories(categories);
  // Pages count from 0; the default of -1 stands for a change that belongs to no page.
  if (page >= 0) record.AppendEntry(GvwEditLogRegion(page));
  const GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  AddRecord(workflow ? workflow->GetCurrentApplicationID() : GvwCertifyWorkflowInterface::kCurrentApplication, record);
  // Must follow AddRecord, which sets the origin back to kGeneral.
  lastOrigin_ = origin;
}

void GvwEditLogger::Receive(std::intptr_t key, const GADoc& doc) {
  if (!Concerns(doc)) return;
  switch (key) {
    case kGADidImportAnnotations:
      return Log(GvwTexts::kAnnotationsImported, GOVCertify::kAnnotations, Origin::kGeneral);
    case kGADidMovePages:
      return Log(GvwTexts::kPagesMoved, GOVCertify::kDocumentComposition, Origin::kGeneral);
    case kGADidAddThread:
      return Log(GvwTexts::kThreadAdded, GOVCertify::kThreads, Origin::kGeneral);
    case kGADidRemoveThread:
      return Log(GvwTexts::kThreadRemoved, GOVCertify::kThreads, Origin::kGeneral);
    case kGADidChangeThumbnails:
      return Log(GvwTexts::kThumbnailsChanged, GOVCertify::kThumbnails, Origin::kGeneral);
    case kGADidChangePageLabels:
      return Log(GvwTexts::kPageLabelsChanged, GOVCertify::kLabelsAndTrees, Origin::kGeneral);
  }
}

void GvwEditLogger::Receive(std::intptr_t, const GPair<GADoc, std::int32_t>& message) {
  if (!Concerns(message.first) || !doc_.IsModified()) return;
  Log(GvwTexts::kPageContentModified, GOVCertify::kPageContent, Origin::kGeneral, message.second);
}

void GvwEditLogger::Receive(std::intptr_t key, const GPair<GADoc, GADict>& message) {
  if (!Concerns(message.first)) return;
  if (key == kGADidChangeThread) return Log(GvwTexts::kChangedThreads, GOVCertify::kThreads, Origin::kGeneral);
  if (key != kGADidChangeDict) return Log(GvwTexts::kChangedBookmarks, GOVCertify::kBookmarks, Origin::kGeneral);
  // Of all dictionaries annotations alone know their page.
  if (lastOrigin_ == Origin::kAnnotationChanged || message.second.Get("P"_name).IsNull()) return;
  // The update is recorded under kNothing, so it names no category to the workflow.
  if (IsHistorySignatureWidget(message.second)) {
    Log(GvwTexts::kSignatureUpdated, GOVCertify::kNothing, Origin::kAnnotationChanged);
  } else {
    Log(GvwTexts::kChangedAnnotations, GOVCertify::kAnnotations, Origin::kAnnotationChanged);
  }
}

void GvwEditLogger::Receive(std::intptr_t key, const GPair<GADoc, GAObject>& message) {
  if (!Concerns(message.first)) return;
  // Of the four keys subscribed for this type, the two that remain concern number trees.
  const bool isNameTree = key == kGADidAddToNameTree || key == kGADidRemoveFromNameTree;
  Log(isNameTree ? GvwTexts::kChangedNameTree : GvwTexts::kChangedNumberTree, GOVCertify::kLabelsAndTrees,
      Origin::kGeneral);
}

void GvwEditLogger::Receive(std::intptr_t, const GAPageAddAnnotMessage& message) {
  if (!Concerns(message.page.GetDoc())) return;
  Log(GvwTexts::kAnnotationAdded,
      IsInvisibleWidget(message.annotation) ? GOVCertify::kNothing : GOVCertify::kAnnotations, Origin::kAnnotationAdded,
      message.pageIndex);
}

void GvwEditLogger::Receive(std::intptr_t, const GAPageRemoveAnnotMessage& message) {
  if (!Concerns(message.page.GetDoc())) return;
  Log(GvwTexts::kAnnotationRemoved, GOVCertify::kAnnotations, Origin::kAnnotationRemoved, message.pageIndex);
}

void GvwEditLogger::Receive(std::intptr_t, const GADocDidChangePagesMessage& message) {
  if (!Concerns(message.doc) || !doc_.IsModified()) return;
  Log(GvwTexts::kPagesChanged, GetCategoriesOfPageChange(message.change), Origin::kGeneral);
}

void GvwEditLogger::Receive(std::intptr_t, const GADocInsertPagesMessage& message) {
  if (Concerns(message.doc)) Log(GvwTexts::kPagesInserted, GOVCertify::kDocumentComposition, Origin::kGeneral);
}

void GvwEditLogger::Receive(std::intptr_t, const GADocDeletePagesMessage& message) {
  if (Concerns(message.doc)) Log(GvwTexts::kPagesDeleted, GOVCertify::kDocumentComposition, Origin::kGeneral);
}

void GvwEditLogger::Receive(std::intptr_t, const GADocReplacePagesMessage& message) {
  if (Concerns(message.doc)) Log(GvwTexts::kPagesReplaced, GOVCertify::kDocumentComposition, Origin::kGeneral);
}
