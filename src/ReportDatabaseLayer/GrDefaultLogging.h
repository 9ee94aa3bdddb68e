#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "ReportDatabaseLayer/records/GrCategory.h"
#include "ReportDatabaseLayer/records/GrWarningLevel.h"

class GOObject;
class GString;
class GrObjectID;
class GrRecord;
class GrRecordConfiguration;
class GrRecordConstants;
class GrRecordContext;
class GrRecordStore;
class GrValue;
struct GRect;

// Files findings in the current report database, under the document, page and object that the context stack names.
// Without a current database, or with the mode kIgnore, it does nothing. It needs no visitor and no run.
//
// MakeConstants prepares its own kind of finding and calls CreateMessages, where a subclass sets the message and makes
// further kinds. A "record" here is such a kind, a GrRecordConfiguration*, which the database owns; the functions that
// take one do nothing for null. At a hit:
//   LogInstance();
//   if (RecordContains("Width"_name)) LogValue("Width"_name, std::make_unique<GrValueWithUnit>(width));
// An instance that lacks a placeholder of its message is dropped at the flush.
class GrDefaultLogging {
 public:
  virtual ~GrDefaultLogging() = default;

  // The severity of its findings, and that of its failures.
  virtual GrWarningLevel GetMode() const { return mode_; }
  virtual void SetMode(GrWarningLevel mode);
  virtual GrWarningLevel GetFailureMode() const { return failureMode_; }
  virtual void SetFailureMode(GrWarningLevel mode) { failureMode_ = mode; }
  // Whether its findings may be signed off.
  virtual GrAllowSignOff GetLevel() const { return level_; }
  virtual void SetLevel(GrAllowSignOff level);
  // On turns kIgnore into kCaution and leaves other modes. Both take the sign-off permission away.
  void EnableLogging(bool on);

  virtual std::int32_t GetActionID() const = 0;
  virtual GrCategory GetCategory() const = 0;
  // Whether hits inside an enclosing object (a pattern's, a glyph's) count only when that is selected: so for fixes.
  virtual bool NeedsSelection() const { return false; }
  // Whether it has records of failures that it expects.
  virtual bool GetExtraFlag() const { return false; }
  // The end of a piece of work.
  virtual void OnLogged() {}

  // Before the first hit. Once for each database; any further call costs nothing.
  virtual void MakeConstants();
  // For CreateMessages: the message of its own kind of finding.
  virtual void SetContextMessage(std::int32_t message);
  // Those of its own kind; null unless MakeConstants made them in the current database.
  GrRecordContext* GetContext() const;
  GrRecordConstants* GetConstants() const;

  // A further kind of finding, with the logger's action and sign-off permission; null without a current database.
  GrRecordConfiguration* CreateRecord(GrWarningLevel level, GrCategory category);
  GrRecordConfiguration* CreateRecordForCategory(GrWarningLevel level) { return CreateRecord(level, GetCategory()); }
  static void SetRecordMessage(GrRecordConfiguration* record, std::int32_t message);
  static void SetRecordText(GrRecordConfiguration* record, const GBuffer& language, const GString& text);
  // After the message is set: a constant, which is kept only when the message has that placeholder.
  static void SetRecordConstant(GrRecordConfiguration* record, const GInternedName& key,
                                std::unique_ptr<GrValue> value);
  // The same for its own kind of finding.
  void SetConstant(const GInternedName& key, std::unique_ptr<GrValue> value);

  // The kind of the current hit: that of the innermost ScopeRecord, else its own for the mode and level; or null.
  GrRecordConfiguration* GetRecord();
  bool HasRecord() { return mode_ != GrWarningLevel::kIgnore && GetRecord(); }
  // Whether a hit would be filed under this record.
  bool IsRecordingTo(const GrRecordConfiguration* record) const;
  // Whether the English message of the current hit has this placeholder.
  bool RecordContains(const GInternedName& key);
  // The findings of the current hit's kind on the current page or document; null when there is no such kind.
  GrRecord* GetSliceRecord();

  void LogInstance();
  void LogInstanceInRecord(GrRecordConfiguration* record);
  // Does not look at the mode: ask HasRecord or RecordContains first.
  void LogValue(const GInternedName& key, std::unique_ptr<GrValue> value);
  // The box of the current object, annotation or page, under "ObjectInfo".
  void LogObjectInfo();
  void LogObjectInfoInRecord(GrRecordConfiguration* record);

  // Two hits on one object are one instance, unless each takes a number before its LogInstance.
  void AssignUniqueNumber();
  void ClearUniqueNumber() { isUnique_ = false; }
  // For those who take the object from its page: it is named by its box, so that the finding stays. Each call of
  // LogValue is then another instance, unless AssignRemovedNumber comes before those of one.
  void SetRemovedContentMode(bool on) { isRemoving_ = on; }
  bool IsRemovedContentMode() const { return isRemoving_; }
  void AssignRemovedNumber();

  // What the current hit is about.
  virtual std::unique_ptr<GrObjectID> MakeObjectID();
  std::unique_ptr<GrObjectID> MakeRemovedObjectID() const;
  // False, and zeros, for an object of a kind that has no box.
  static bool GetObjectBounds(GOObject& object, GRect& box);

  // Hits go to this record while it lives, and then to the one from before.
  class ScopeRecord : public GNonCopyable {
   public:
    ScopeRecord(GrDefaultLogging& logger, GrRecordConfiguration* record)
        : logger_(logger), outer_(std::exchange(logger.scope_, record)) {}
    ~ScopeRecord() { logger_.scope_ = outer_; }

   private:
    GrDefaultLogging& logger_;
    std::optional<GrRecordConfiguration*> outer_;
  };

 protected:
  explicit GrDefaultLogging(GrWarningLevel mode = GrWarningLevel::kIgnore,
                            GrWarningLevel failureMode = GrWarningLevel::kCaution)
      : mode_(mode), failureMode_(failureMode) {}
  // A copy has the modes, the level and the removed-content mode, and makes kinds of findings of its own.
  GrDefaultLogging(const GrDefaultLogging& other);
  GrDefaultLogging& operator=(const GrDefaultLogging& other);

  // Called by MakeConstants, again for each new database: records from an earlier call are then no longer good.
  virtual void CreateMessages() {}

 private:
  bool HasMessagesInCurrentDatabase() const;
  std::unique_ptr<GrObjectID> MakeCurrentObjectID();
  std::unique_ptr<GrObjectID> NumberOccurrence(std::unique_ptr<GrObjectID> id);
  bool FindLoggedObject(GOObject*& object) const;
  template <class Add>
  void Log(Add&& add);

  GrWarningLevel mode_, failureMode_;
  GrAllowSignOff level_ = GrAllowSignOff::kNo;
  bool isRemoving_ = false;
  bool isUnique_ = false;
  bool hasRemovedNumber_ = false;
  std::uint32_t uniqueNumber_ = 0;
  std::uint32_t lastElement_ = 0;  // its creation number
  std::uint32_t elementSerial_ = 0;

  std::uint64_t epoch_ = 0;  // of the store that owns the next three
  GrRecordContext* context_ = nullptr;
  GrRecordConstants* constants_ = nullptr;
  GrRecordConfiguration* ownRecord_ = nullptr;
  std::optional<GrRecordConfiguration*> scope_;
};

// For a record of a failure, puts the logger into its failure mode while it lives; for any other it does nothing.
class GrLoggingModeGuard : public GNonCopyable {
 public:
  GrLoggingModeGuard(GrDefaultLogging& logger, const GrRecordConfiguration* record);
  ~GrLoggingModeGuard();

 private:
  GrDefaultLogging* logger_ = nullptr;
  GrWarningLevel savedMode_ = GrWarningLevel::kIgnore;
};
