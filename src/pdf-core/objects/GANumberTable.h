#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <unordered_map>
#include <vector>

// Values by object number. Numbers that lie close together cost an array slot; a few wild ones from a damaged or
// hostile file cost a map entry each, never an array up to them. A value made by default counts as absent.
template <class T>
class GANumberTable {
 public:
  T* Find(std::uint32_t number) {
    if (number < dense_.size()) return &dense_[number];
    if (sparse_.empty()) return nullptr;
    const auto found = sparse_.find(number);
    return found == sparse_.end() ? nullptr : &found->second;
  }
  const T* Find(std::uint32_t number) const { return const_cast<GANumberTable*>(this)->Find(number); }

  // References stay valid until the next Make.
  T& Make(std::uint32_t number) {
    ++made_;
    if (number >= dense_.size() && number <= 16 * made_ + 1024 && made_ >= nextMove_) {
      if (number >= dense_.capacity()) dense_.reserve(2 * static_cast<std::size_t>(number) + 64);
      dense_.resize(static_cast<std::size_t>(number) + 1);
      for (auto i = sparse_.begin(); i != sparse_.end();) {
        if (i->first < dense_.size()) {
          dense_[i->first] = std::move(i->second);
          i = sparse_.erase(i);
        } else {
          ++i;
        }
      }
      nextMove_ = made_ + sparse_.size();  // those that stay are not to be looked at each time
    }
    return number < dense_.size() ? dense_[number] : sparse_[number];
  }
  // May be called with ever greater counts, once for each subsection of a table.
  void Reserve(std::size_t count) {
    if (count > dense_.capacity()) dense_.reserve(std::max(count, 2 * dense_.capacity()));
  }
  void Clear() {
    dense_ = std::vector<T>();
    sparse_.clear();
    made_ = nextMove_ = 0;
  }

  // Visits every slot in the order of numbers, first the dense ones, absent values included.
  template <class F>
  void ForEach(F&& visit) {
    for (std::size_t i = 0; i < dense_.size(); ++i) visit(static_cast<std::uint32_t>(i), dense_[i]);
    std::vector<std::uint32_t> rest;
    for (const auto& item : sparse_) rest.push_back(item.first);
    std::sort(rest.begin(), rest.end());
    for (const std::uint32_t number : rest) {
      const auto found = sparse_.find(number);
      if (found != sparse_.end()) visit(number, found->second);
    }
  }
  template <class F>
  void ForEach(F&& visit) const {
    const_cast<GANumberTable*>(this)->ForEach([&](std::uint32_t number, const T& value) { visit(number, value); });
  }

 private:
  std::vector<T> dense_;
  std::unordered_map<std::uint32_t, T> sparse_;
  std::size_t made_ = 0;
  std::size_t nextMove_ = 0;  // value of made_ from which the array may grow
};
