/*
 * Gives a stored session its part in the record, either around a session that the record already
 * has or by adding one for a revision that it lacks. The second way starts the session in the
 * initializer list, fills it from the first generation's part if there is one, and ends it last.
 */
#include "VeltracePDFCoreLayer/sessions/GvwHistorySessionCertify2.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "VeltracePDFCoreLayer/Texts.h"
#include "VeltracePDFCoreLayer/format/Root.h"
#include "VeltracePDFCoreLayer/sessions/GvwSessionCertify1.h"
#include "VeltracePDFCoreLayer/sessions/GvwUserInfo.h"

// Only what nobody saw has no dates; that stays so when the next save has stored it.
GvwHistorySessionCertify2::GvwHistorySessionCertify2(const GADoc& doc, VT2::Session& session)
    : GvwSessionCertify2(doc, session),
      state_(session.startTime || session.GetEndTime() ? GvwRecordState::kStored : GvwRecordState::kEditedOutside) {}

GvwHistorySessionCertify2::GvwHistorySessionCertify2(const GADoc& doc, VT2::Root& record, std::int64_t startByte,
                                                     bool newest, const GvwSessionCertify1* source)
    : GvwSessionCertify2(doc, record.StartSession(newest)), state_(GvwRecordState::kEditedOutside) {
  VT2::Session& session = GetSession();
  session.startByte = startByte;
  // Cleared first, so that a session without known dates stays without them; the other constructor
  // recognizes it by that as edited outside.
  session.startTime = {};
  session.SetEndTime({});
  record.SetCurrentUser(nullptr);
  if (source) {
    GString comment;
    source->GetComment(comment);
    session.comment = VT2::LangAltFromText(comment.ToUTF8());
    GDateTime date;
    if (source->GetStartDate(date)) session.startTime = date.ToTime();
    if (source->GetEndDate(date)) session.SetEndTime(date.ToTime());
    GvwUserInfo info;
    source->GetUserInfo(info);
    UpdateOperatorInfo(info, record);
  } else {
    session.comment = VT2::LangAltFromText(GvwTexts::kEditedOutside.ToString().ToUTF8());
  }
  // Nobody knows what was edited, so all zones are registered as changed, before the session ends.
  record.RegisterChanges({VT2::kAllZones});
  session.changeDescs.push_back(VT2::LangAltFromText(GvwTexts::kUnknownEdits.ToString().ToUTF8()));
  record.EndSession();
}
