#pragma once
#include <list>
#include <map>
#include <utility>

#include "engine/objects/value.h"

namespace engine {

// A map that keeps the order in which its keys were added. Setting a key again doesn't change its place. Pointers
// to an entry stay valid until it is erased. Scripts use it like any other map.
template <class K, class V>
class OrderedMap {
    using Entries = std::list<std::pair<const K, V>>;

public:
    using key_type = K;
    using mapped_type = V;
    using value_type = std::pair<const K, V>;
    using iterator = typename Entries::iterator;
    using const_iterator = typename Entries::const_iterator;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> entries) {
        for (const value_type& entry : entries) insert_or_assign(entry.first, entry.second);
    }
    OrderedMap(const OrderedMap& other) : entries_(other.entries_) { FillIndex(); }
    OrderedMap(OrderedMap&& other) noexcept { swap(other); }
    OrderedMap& operator=(OrderedMap other) noexcept {
        swap(other);
        return *this;
    }
    void swap(OrderedMap& other) noexcept {
        entries_.swap(other.entries_);
        index_.swap(other.index_);
    }

    std::size_t size() const { return entries_.size(); }
    bool empty() const { return entries_.empty(); }
    iterator begin() { return entries_.begin(); }
    iterator end() { return entries_.end(); }
    const_iterator begin() const { return entries_.begin(); }
    const_iterator end() const { return entries_.end(); }

    template <class Key>
    iterator find(const Key& key) {
        auto found = index_.find(key);
        return found == index_.end() ? entries_.end() : found->second;
    }
    template <class Key>
    const_iterator find(const Key& key) const {
        return const_cast<OrderedMap*>(this)->find(key);
    }
    template <class Key>
    bool contains(const Key& key) const {
        return index_.find(key) != index_.end();
    }
    V& operator[](const K& key) { return try_emplace(key).first->second; }
    template <class... A>
    std::pair<iterator, bool> try_emplace(const K& key, A&&... args) {
        auto [place, isNew] = index_.try_emplace(key);
        if (isNew) {
            try {
                entries_.emplace_back(std::piecewise_construct, std::forward_as_tuple(key),
                                      std::forward_as_tuple(std::forward<A>(args)...));
            } catch (...) {
                index_.erase(place);
                throw;
            }
            place->second = std::prev(entries_.end());
        }
        return {place->second, isNew};
    }
    template <class Item>
    std::pair<iterator, bool> insert_or_assign(const K& key, Item&& item) {
        auto result = try_emplace(key);
        result.first->second = std::forward<Item>(item);
        return result;
    }

    iterator erase(const_iterator entry) {
        index_.erase(entry->first);
        return entries_.erase(entry);
    }
    std::size_t erase(const K& key) {
        auto found = index_.find(key);
        if (found == index_.end()) return 0;
        auto entry = found->second;
        index_.erase(found);
        entries_.erase(entry);
        return 1;
    }
    void clear() {
        index_.clear();
        entries_.clear();
    }
    friend bool operator==(const OrderedMap& a, const OrderedMap& b) { return a.entries_ == b.entries_; }

private:
    void FillIndex() {
        for (auto entry = entries_.begin(); entry != entries_.end(); ++entry) index_[entry->first] = entry;
    }
    Entries entries_;
    std::map<K, iterator, std::less<>> index_;
};

template <class K, class V>
struct Convert<OrderedMap<K, V>> : ConvertMap<OrderedMap<K, V>> {};

namespace detail {  // lets `Remap` (class.h) update references in such maps when objects are copied
template <class T>
struct RemapRefs;
template <class Map>
struct RemapMap;
template <class K, class V>
struct RemapRefs<OrderedMap<K, V>> : RemapMap<OrderedMap<K, V>> {};
}  // namespace detail

}  // namespace engine
