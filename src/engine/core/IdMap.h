#pragma once
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_set>
#include <utility>
#include <vector>

namespace engine {

/// Things found by id and visited in the order in which they came. A thing keeps its address while it is in
/// the map.
///
///     for (auto& [id, capsule] : capsules) …
///
/// The map may change during such a loop, from anywhere: the loop skips what was removed and leaves out what
/// was added since it began, and removed things stay alive until no loop runs. Several threads may read a map
/// that none changes.
template <class Id, class T> class IdMap {
public:
    /// How an id is asked for: any text, for ids that are texts.
    using Key = std::conditional_t<std::is_same_v<Id, std::string>, std::string_view, const Id&>;

    struct Entry {
        const Id id;
        T value;
    };

private:
    struct Node : Entry {
        Node *previous, *next = nullptr;
        uint64_t serial;
        bool removed = false;
        Node(Key id, Node* previous, uint64_t serial)
            : Entry{Id(id), T()}, previous(previous), serial(serial) {}
    };
    struct Hash {
        using is_transparent = void;
        size_t operator()(Key id) const { return std::hash<std::remove_cvref_t<Key>>()(id); }
        size_t operator()(const std::unique_ptr<Node>& node) const { return (*this)(Key(node->id)); }
    };
    struct Equal {
        using is_transparent = void;
        static Key IdOf(const std::unique_ptr<Node>& node) { return node->id; }
        static Key IdOf(Key id) { return id; }
        bool operator()(const auto& a, const auto& b) const { return IdOf(a) == IdOf(b); }
    };

    template <class E> class Loop {
    public:
        using value_type = Entry;
        using difference_type = ptrdiff_t;

        explicit Loop(const IdMap* map) : map(map), node(map->first), limit(map->lastSerial) { map->loops++; }
        Loop(const Loop& other) : map(other.map), node(other.node), limit(other.limit) { map->loops++; }
        Loop& operator=(const Loop& other) {
            other.map->loops++;
            map->EndLoop();
            map = other.map, node = other.node, limit = other.limit;
            return *this;
        }
        ~Loop() { map->EndLoop(); }

        E& operator*() const { return *node; }
        E* operator->() const { return node; }
        Loop& operator++() {
            do node = node->next;
            while (node && node->removed);
            return *this;
        }
        void operator++(int) { ++*this; }
        bool operator==(std::default_sentinel_t) const { return !node || node->serial > limit; }

    private:
        const IdMap* map;
        Node* node;
        uint64_t limit;
    };

public:
    IdMap() = default;
    IdMap(IdMap&& other) noexcept { *this = std::move(other); }
    IdMap& operator=(IdMap&& other) noexcept {
        Clear();
        index.swap(other.index);
        std::swap(first, other.first);
        std::swap(last, other.last);
        std::swap(lastSerial, other.lastSerial);
        return *this;
    }

    T* Find(Key id) {
        auto found = index.find(id);
        return found == index.end() ? nullptr : &(*found)->value;
    }
    const T* Find(Key id) const { return const_cast<IdMap*>(this)->Find(id); }
    bool Contains(Key id) const { return Find(id) != nullptr; }

    /// The thing with this id; a new one comes last.
    T& operator[](Key id) {
        if (T* value = Find(id)) return *value;
        auto node = std::make_unique<Node>(id, last, ++lastSerial);
        Node& added = *node;
        index.insert(std::move(node));
        (last ? last->next : first) = &added;
        last = &added;
        return added.value;
    }

    bool Remove(Key id) {
        auto found = index.find(id);
        if (found == index.end()) return false;
        Node& node = **found;
        (node.previous ? node.previous->next : first) = node.next;
        (node.next ? node.next->previous : last) = node.previous;
        node.removed = true;
        // A destructor may look into the map: the node leaves the index first.
        std::unique_ptr<Node> taken = std::move(index.extract(found).value());
        if (loops > 0) removed.push_back(std::move(taken));
        return true;
    }

    void Clear() {
        while (first) Remove(first->id);
    }

    size_t Count() const { return index.size(); }
    bool Empty() const { return index.empty(); }

    auto begin() { return Loop<Entry>(this); }
    auto begin() const { return Loop<const Entry>(this); }
    std::default_sentinel_t end() const { return {}; }

private:
    void EndLoop() const {
        if (--loops == 0 && !removed.empty()) std::exchange(removed, {});
    }

    std::unordered_set<std::unique_ptr<Node>, Hash, Equal> index;
    Node *first = nullptr, *last = nullptr;
    uint64_t lastSerial = 0;
    mutable std::atomic<int> loops = 0;
    mutable std::vector<std::unique_ptr<Node>> removed;
};

} // namespace engine
