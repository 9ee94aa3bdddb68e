#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

class GOContent;
class GOContentObject;

// Told when objects on a page have other places than before although the page may still look alike to who counts them:
// GPair<GODocument*, std::int32_t> with the page's index, or -1 for all pages.
constexpr std::intptr_t kGOVDidMoveObjects = 1910;
void GOVTellMovedObjects(std::int32_t page);

// Gives the objects of a content another order, which names each of them once, and tells it.
void GOVArrangeObjects(GOContent& content, const std::vector<const GOContentObject*>& order);

// Remembers objects that are to be painted before others, until the walk of their content has ended.
class GOVPaintedEarlier {
 public:
  // Of several, the earliest counts.
  void Note(const GOContentObject& object, const GOContentObject& next);
  // For each content at its end.
  void Arrange(GOContent& content);

 private:
  using Moves = std::unordered_map<const GOContentObject*, std::vector<const GOContentObject*>>;
  std::unordered_map<std::uint32_t, Moves> moves_;  // by the creation number of the content
};
