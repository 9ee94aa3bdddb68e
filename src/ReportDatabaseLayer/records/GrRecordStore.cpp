/*
 * Keeps the kinds of findings of a database unique, and converts them to and from their stored
 * dictionaries. Contexts and constants live in deques because configurations point at them, and
 * appending to a deque does not move its elements. New configurations, whether made, imported or
 * read, go through FindOrCreateConfiguration, which answers the known one when the parts agree.
 * Reader and Writer remember what they have handled, so that sharing survives in both directions.
 */
#include "ReportDatabaseLayer/records/GrRecordStore.h"

#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Counted up before use, so the first store gets 1 and 0 is never the first answer.
std::uint64_t lastStoreEpoch = 0;

std::int32_t CountUpdateChain(const GrRecordConfiguration* first) {
  std::int32_t count = 0;
  for (; first; first = first->GetUpdateConfiguration()) ++count;
  return count;
}

// The first of the pool that equals the part, else a copy that joins the pool.
template <class Part>
Part& InternPart(std::deque<Part>& pool, const Part& part) {
  for (Part& known : pool) {
    if (Part::Equals(known, part)) return known;
  }
  return pool.emplace_back(part);
}

template <class Part>
Part* ReadPartOnce(const GADict& stored, std::deque<Part>& pool, std::unordered_map<GADict, Part*>& known) {
  // A new key starts as null. If the constructor throws, the null stays, and a later call for the
  // same dictionary tries again.
  Part*& part = known[stored];
  if (!part) part = &pool.emplace_back(stored);
  return part;
}

}  // namespace

GrRecordStore::GrRecordStore() : epoch_(++lastStoreEpoch) {}

GrRecordContext& GrRecordStore::NewContext() {
  GrRecordContext& context = contexts_.emplace_back();
  context.SetReportContexts(reportContexts_);
  return context;
}

GrRecordConfiguration& GrRecordStore::GetConfiguration(GrRecordContext& context, GrRecordConstants& constants,
                                                       GrWarningLevel level, GrAllowSignOff signOff) {
  return FindOrCreateConfiguration({&context, &constants, level, signOff, nullptr});
}

GrRecordConfiguration& GrRecordStore::FindOrCreateConfiguration(const GrRecordConfiguration::Parts& parts) {
  if (GrRecordConfiguration** known = byParts_.Find(parts)) return **known;
  // Three containers must agree: the vector owns the configuration, the set answers whether a
  // pointer belongs here, and the dictionary finds it by its parts.
  configurations_.push_back(std::unique_ptr<GrRecordConfiguration>(new GrRecordConfiguration(parts)));
  GrRecordConfiguration* made = configurations_.back().get();
  members_.insert(made);
  return *byParts_.Put(parts, made);
}

GrRecordConfiguration* GrRecordStore::ImportConfiguration(const GrRecordConfiguration* configuration) {
  if (!configuration) return nullptr;
  const bool isOwn = ContainsConfiguration(configuration);
  for (const auto& known : configurations_) {
    // One of this store is matched by its address, so it is never exchanged for another with equal
    // content. One from elsewhere is matched by content, constants included.
    const bool isIt = isOwn ? known.get() == configuration
                            : GrRecordConfiguration::Equals(*known, *configuration) &&
                                  GrRecordConstants::Equals(known->GetConstants(), configuration->GetConstants());
    if (isIt) return known.get();
  }
  // These parts still point into the store they came from. The update configuration, the constants
  // and the context are each replaced by one of this store before the parts are used; the
  // recursion ends at the null update.
  GrRecordConfiguration::Parts parts = configuration->parts_;
  parts.update = ImportConfiguration(parts.update);
  parts.constants = &InternPart(constants_, *parts.constants);
  parts.context = &InternPart(contexts_, *parts.context);
  return &FindOrCreateConfiguration(parts);
}

void GrRecordStore::Reindex() {
  // The keys hold the parts as they were when they were entered, so a changed part is not found
  // until the index is built anew.
  byParts_.RemoveAll();
  for (const auto& configuration : configurations_) byParts_.Put(configuration->parts_, configuration.get());
}

void GrRecordStore::PopReportContext() {
  if (GetReportContextDepth() > reportContextFloor_) reportContexts_.RemoveLast();
}

void GrRecordStore::ShareValue(GSharedObject<GrValue>& value) {
  // Each slot remembers one value: hash 1030 goes to slot 6, where an unequal value takes the
  // place of the one before. Equal values may therefore still be separate objects. The value must
  // not be null.
  GSharedObject<GrValue>& known = sharedValues_[value->Hash() % std::size(sharedValues_)];
  if (known && known->IsEqual(*value)) {
    value = known;
  } else {
    known = value;
  }
}

void GrRecordStore::RememberTexts() {
  for (GrRecordContext& context : contexts_) context.RememberTexts();
}

void GrRecordStore::KeepResources(GrResourceKeeper& keeper) {
  for (GSharedObject<GrValue>& value : sharedValues_) value.Reset();  // those that no record has lose their resources
  for (GrRecordConstants& constants : constants_) constants.KeepResources(keeper);
}

GrRecordConfiguration& GrRecordStore::Reader::ReadConfiguration(const GADict& stored) {
  if (const auto known = configurations_.find(stored); known != configurations_.end()) return *known->second;
  // Read ahead of the parts, so that a failure here adds nothing to the pools.
  const std::uint32_t number = GrStored::ReadUniqueNumber(stored.GetNumber("ConfigID"_name));
  GrRecordConfiguration::Parts parts;
  parts.context = ReadPartOnce(stored.GetDict("Context"_name), store_.contexts_, contexts_);
  parts.constants = ReadPartOnce(stored.GetDict("Constants"_name), store_.constants_, constants_);
  // It is stored with the configuration but kept in the constants, so configurations that share a
  // constants dictionary share it too.
  if (GString sought; GADictGetText(stored, "Sought"_name, sought)) parts.constants->SetSought(sought);
  if (const GAObject level = stored.Get("WarningLevel"_name); level.Is(kGAName)) {
    parts.level = GrWarningLevelFromName(GAName::FromObject(level).GetName().GetText());
  }
  if (bool allowed = false; GADictGetBool(stored, "AllowSignOff"_name, allowed))
    parts.signOff = GrAllowSignOff{allowed};
  // A dictionary that names itself as its update is taken as having none. Longer loops are not
  // caught by the lookup at the top, since a dictionary enters the map only when it is finished;
  // the nesting guard refuses those.
  if (const GAObject update = stored.Get("UpdateConfig"_name); update.Is(kGADict) && update != stored) {
    const GrStored::Nesting nesting(stored);
    if (!nesting.IsRefused()) parts.update = &ReadConfiguration(GADict::FromObject(update));
    // A chain also grows when it is read from its end.
    if (CountUpdateChain(parts.update) > GrStored::Nesting::kMaxDepth) parts.update = nullptr;
  }
  GrRecordConfiguration& configuration = store_.FindOrCreateConfiguration(parts);
  configuration.number_ = number;
  configurations_[stored] = &configuration;
  return configuration;
}

GADict GrRecordStore::Writer::WriteConfiguration(const GrRecordConfiguration& configuration, const GADoc& doc) {
  const auto writeOnce = [&](const auto& part) {
    // Contexts, constants and configurations share this map by address. An invalid dictionary
    // means that the part has not been written yet.
    GADict& dict = written_[&part];
    if (!dict.IsValid()) dict = part.WriteTo(doc);
    return dict;
  };
  if (const auto known = written_.find(&configuration); known != written_.end()) return known->second;
  const GADict dict = GrStored::NewDict(doc, "Configuration", kGAIndirect);
  dict.Put("Context"_name, writeOnce(configuration.GetContext()));
  dict.Put("Constants"_name, writeOnce(configuration.GetConstants()));
  if (const GString& sought = configuration.GetConstants().GetSought(); !sought.IsEmpty())
    dict.Put("Sought"_name, GAString(doc, sought));
  dict.Put("WarningLevel"_name, GAName(doc, GrWarningLevelName(configuration.GetWarningLevel())));
  dict.Put("ConfigID"_name, GANumber(doc, configuration.GetNumber()));
  dict.Put("AllowSignOff"_name, GABool(doc, configuration.GetAllowSignOff() == GrAllowSignOff::kYes));
  if (const GrRecordConfiguration* update = configuration.GetUpdateConfiguration()) {
    dict.Put("UpdateConfig"_name, WriteConfiguration(*update, doc));
  }
  // Entered only after its updates are written, so a chain of updates must come to an end.
  return written_[&configuration] = dict;
}

GrRecordConfiguration& GrCreateRecord(GrRecordStore& store, GrWarningLevel level, GrAllowSignOff signOff) {
  return store.GetConfiguration(store.NewContext(), store.NewConstants(), level, signOff);
}

GrRecordConfiguration& GrCreateRecord(GrRecordStore& store, GrWarningLevel level, GrCategory category,
                                      std::int32_t actionID, std::int32_t message) {
  GrRecordConfiguration& configuration = GrCreateRecord(store, level);
  configuration.GetConstants().SetOrigin(category, actionID);
  configuration.GetContext().SetMessageNumber(message);
  return configuration;
}
