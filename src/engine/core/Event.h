#pragma once
#include "engine/core/Ref.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace engine {

/// Identifies one handler of an event, so that it can be removed again.
struct EventToken {
    uint64_t id = 0;
    explicit operator bool() const { return id != 0; }
};

/// A list of handlers, called in the order in which they were added. While the event is raised, handlers may
/// add and remove handlers, or destroy the event's owner: removed ones are no longer called, and added ones
/// only from the next time on. Any thread may add and remove handlers; only the main thread may raise events.
template <class... A> class Event {
public:
    using Handler = std::function<void(A...)>;

    EventToken Add(Handler handler) { return Insert(nullptr, {}, std::move(handler)); }

    /// Adds a method of an object. If that is a component or scene object, the method is removed
    /// automatically after the object is destroyed, and isn't called while a component is inactive. Other
    /// objects must call `Remove` with the same arguments. A method that is added twice is called twice.
    template <class T, class B>
    requires std::is_base_of_v<B, T>
    void Add(T* object, void (B::*method)(A...)) {
        if constexpr (std::is_base_of_v<Pooled, T>) {
            RemoveEnded();
            Ref<T> listener = object;
            Insert(
                object, Bytes(method),
                [listener, method](A... arguments) {
                    if (Hears(listener)) (listener->*method)(arguments...);
                },
                [listener] { return !listener; });
        } else {
            Insert(object, Bytes(method),
                   [object, method](A... arguments) { (object->*method)(arguments...); });
        }
    }

    void Remove(EventToken token) {
        RemoveFirst([&](const Entry& entry) { return entry.id == token.id; });
    }
    template <class T, class B>
    requires std::is_base_of_v<B, T>
    void Remove(T* object, void (B::*method)(A...)) {
        RemoveFirst([&, bytes = Bytes(method)](const Entry& entry) {
            return entry.object == object && entry.method == bytes;
        });
    }
    void Clear() {
        // Declared before the guard, so that the handlers are destroyed after the lock is released: their
        // destructors may remove other handlers.
        std::vector<std::shared_ptr<Entry>> taken;
        std::lock_guard guard(list->lock);
        for (auto& entry : list->entries) entry->removed = true;
        taken.swap(list->entries);
    }

    bool Empty() const {
        std::lock_guard guard(list->lock);
        return list->entries.empty();
    }

    void operator()(A... arguments) const {
        std::vector<std::shared_ptr<Entry>> called;
        {
            std::lock_guard guard(list->lock);
            if (list->entries.empty()) return;
            called = list->entries;
        }
        for (auto& entry : called) {
            if (!entry->removed) entry->handler(arguments...);
        }
    }

private:
    using MethodBytes = std::array<uint64_t, 2>;
    struct Entry {
        uint64_t id = 0;
        const void* object = nullptr;
        MethodBytes method{};
        Handler handler;
        std::function<bool()> ended; ///< whether the listening object is destroyed; may be empty
        std::atomic<bool> removed = false;
    };
    struct List {
        std::mutex lock;
        std::vector<std::shared_ptr<Entry>> entries;
        uint64_t lastId = 0;
    };

    template <class M> static MethodBytes Bytes(M method) {
        MethodBytes bytes{};
        static_assert(sizeof method <= sizeof bytes);
        __builtin_memcpy(bytes.data(), &method, sizeof method);
        return bytes;
    }

    template <class T> static bool Hears(const Ref<T>& listener) {
        if constexpr (requires { listener->Running(); }) return listener && listener->Running();
        return listener;
    }

    EventToken Insert(const void* object, MethodBytes method, Handler handler,
                      std::function<bool()> ended = nullptr) {
        std::lock_guard guard(list->lock);
        uint64_t id = ++list->lastId;
        list->entries.emplace_back(new Entry{id, object, method, std::move(handler), std::move(ended)});
        return {id};
    }

    /// Removes the handlers of destroyed objects. Without this, events of services would collect them from
    /// every scene.
    void RemoveEnded() {
        std::lock_guard guard(list->lock);
        std::erase_if(list->entries, [](const auto& entry) { return entry->ended && entry->ended(); });
    }

    template <class F> void RemoveFirst(F matches) {
        std::shared_ptr<Entry> taken; // destroyed after the lock is released, as in `Clear`
        std::lock_guard guard(list->lock);
        for (auto i = list->entries.begin(); i != list->entries.end(); ++i) {
            if (!matches(**i)) continue;
            taken = std::move(*i);
            taken->removed = true;
            list->entries.erase(i);
            return;
        }
    }

    std::shared_ptr<List> list = std::make_shared<List>();
};

} // namespace engine
