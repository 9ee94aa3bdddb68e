#pragma once

#include <cstdint>
#include <memory>
#include <utility>

#include "MutatorLayer/itemcore/GpetDescriptions.h"
#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "MutatorLayer/itemcore/GpetList.h"
#include "MutatorLayer/itemcore/GpetParam.h"
#include "MutatorLayer/itemcore/GpetProfileItemFactory.h"

// All that the unit of an item includes of this layer; docs/adding-a-visitor.md shows how to write one.

// Stands between an item's class and its base, and gives it its ID. Twins name the base that they share, whose
// constructor takes the ID, the card and whatever follows it here.
template <std::int32_t kItemID, class Base = GpetProfileItem>
class GpetItem : public Base {
 public:
  static constexpr std::int32_t kID = kItemID;

 protected:
  template <class... Arguments>
  explicit GpetItem(GpetIdentity card, Arguments&&... arguments)
      : Base(kID, std::move(card), std::forward<Arguments>(arguments)...) {}
};

// A constant at the end of the unit of an item or a fix item.
template <class Item>
struct GpetRegistration {
  GpetRegistration() {
    GpetProfileItemFactory::Register(
        Item::kID, requires { Item::kIsFixItem; }, [] { return std::unique_ptr<GpetProfileItem>(new Item); });
  }
};
