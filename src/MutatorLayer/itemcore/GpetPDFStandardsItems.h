#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "MutatorLayer/itemcore/GpetItem.h"

// The variants of the two standards, as their items store them.
enum class GpetPDFXVariant : std::int32_t { k1a2001, k3_2002, k1a2003, k3_2003, k4, k4p };
enum class GpetPDFAVariant : std::int32_t { k1a, k1b, k2a, k2b, k2u };

enum GpetFixID : std::int32_t {
  kGpetFixImageCompression,
  kGpetFix1BitImageCompression,
  kGpetFixDefaultColorSpace,
  kGpetFixICCProfile,
  kGpetFixPDFVersion,
  kGpetFixPageScaling,
  kGpetFixTransferCurves,
  kGpetFixDocumentTitle,
  kGpetFixConvertColor,
  kGpetFixRemoveTransparency,
  kGpetFixSetTrimBox,
  kGpetFixTrappedFlag,
  kGpetFixViewerPreferences,
  kGpetFixXMPFileIdentifier,
  kGpetFixPDFAOutputIntent,
  kGpetFixRemoveObjectMetadata,
  kGpetFixCount,
};

// One repair that a standard allows: a small item inside that of the standard, with fixes alone. It knows its standard
// from SetDefaultParameters on.
class GpetPDFStandardsFixesItem : public GpetProfileItem {
 public:
  static constexpr bool kIsFixItem = true;

  std::int32_t GetVariant() const { return variant_; }
  bool IsPDFX() const { return isPDFX_; }
  bool Is(GpetPDFXVariant variant) const { return isPDFX_ && variant_ == static_cast<std::int32_t>(variant); }
  bool Is(GpetPDFAVariant variant) const { return !isPDFX_ && variant_ == static_cast<std::int32_t>(variant); }
  bool IsPDFX4() const { return Is(GpetPDFXVariant::k4) || Is(GpetPDFXVariant::k4p); }
  std::unique_ptr<GpetPDFStandardsFixesItem> Clone() const;

  GpetScope GetCheckScope() const final { return GpetScope::kAll; }
  void CreateChecks(const GmProfile&, GpetList&) const final {}

 protected:
  using GpetProfileItem::GpetProfileItem;
  // When one of the switches is on, imports the parameters. Removes all these keys.
  Imported ImportOldFix(GmProfile& old, std::initializer_list<std::int32_t> switches,
                        std::initializer_list<GPair<GpetParam*, std::int32_t>> params = {});
  // GpetAppendPDFXAnnotationScope, for PDF/X alone; and for PDF/X-4 alone.
  void AppendScopeSelectors(GpetList& list) const;
  void AppendScopeSelectorsVariants4And5(GpetList& list) const;

 private:
  friend std::unique_ptr<GpetPDFStandardsFixesItem> GpetCreateStandardsFixItem(std::int32_t, std::int32_t, bool);
  std::int32_t variant_ = 0;
  bool isPDFX_ = false;
};

// The name of the fixes for both standards.
inline const GText kGpetOutputIntentName{204695, "Output intent"};

template <GpetFixID kFixID>
using GpetFixItem = GpetItem<kFixID, GpetPDFStandardsFixesItem>;

// Takes out of the selection the annotations that a variant of PDF/X does not care about, with their appearances.
void GpetAppendPDFXAnnotationScope(GpetList& list, GpetPDFXVariant variant);

// The base of the two items that test a standard as a whole: GpetItem<kGpetPDFXCompliancy,
// GpetPDFStandardsProblemItem>. It owns their fix items; observers hear when one is added.
class GpetPDFStandardsProblemItem : public GpetProfileItem, public GSubject {
 public:
  virtual std::int32_t GetVariant() const = 0;
  // Behind the last fixes of all items.
  virtual void CreateStreamFixes(GpetList& list) const = 0;
  bool IsPDFX() const { return GetItemID() == kGpetPDFXCompliancy; }

  const GPtrTable<GpetPDFStandardsFixesItem>& GetFixItems() const { return fixItems_; }
  GpetPDFStandardsFixesItem* FindFixItem(std::int32_t id) const;
  // Null, and nothing is added, when the variant does not offer it.
  GpetPDFStandardsFixesItem* AddFixItem(std::int32_t id);
  void AddDefaultFixItems();
  // Whether it has these, as they are by default.
  bool HasDefaultFixItems() const;
  void RemoveFixItems() { fixItems_.Clear(); }
  bool CanReadFixItems(const GSettingsStore& store) const;

  // Whether any check of the standard has found something; all its items in one run share it.
  void ShareFailureFlag(std::shared_ptr<bool> flag) { failureFlag_ = std::move(flag); }
  const std::shared_ptr<bool>& GetFailureFlag() const { return failureFlag_; }

  void SetDefaultParameters() override;
  void WriteSettings(GSettingsStore& store) const override;
  void ReadSettings(const GSettingsStore& store) override;
  bool CanRead(const GSettingsStore& store) const override;
  Imported ImportOldKeys(GmProfile& old) final;

 protected:
  using GpetProfileItem::GpetProfileItem;
  // Appends the visitors of the fix item of an ID, and answers whether there is one.
  std::function<bool(GpetFixID, GpetList&)> GetChosenFixes(const GmProfile& profile) const;
  void DescribeFixItems(GpetItemDescription& lines) const;
  virtual Imported ImportOwnOldKeys(GmProfile& old) { return GpetProfileItem::ImportOldKeys(old); }

  static inline const GText kUnknownVariant{200299, "a variant that is not known"};

 private:
  GPtrTable<GpetPDFStandardsFixesItem> fixItems_;
  std::shared_ptr<bool> failureFlag_ = std::make_shared<bool>(false);
};

// Null for any other item.
inline GpetPDFStandardsProblemItem* GpetAsStandardsItem(GpetProfileItem& item) {
  return dynamic_cast<GpetPDFStandardsProblemItem*>(&item);
}
inline const GpetPDFStandardsProblemItem* GpetAsStandardsItem(const GpetProfileItem& item) {
  return dynamic_cast<const GpetPDFStandardsProblemItem*>(&item);
}
