#pragma once
#include <cstddef>
#include <cstdint>
#include <type_traits>

namespace engine {

/// The base class of everything that a `Ref` can refer to: scene objects and their components. Each lies in a
/// slot of a pool, with its number in the 8 bytes before it. A number is never used twice, and the pool's
/// memory is never freed, so that an old reference can always be checked.
class Pooled {
public:
    virtual ~Pooled() = default;
    Pooled(const Pooled&) = delete;
    Pooled& operator=(const Pooled&) = delete;

    /// Unique in this process, and never 0. Use it as a key instead of the address, which another object may
    /// get later.
    uint64_t Number() const { return number; }

protected:
    Pooled() : number(Slot(this)) {}

private:
    template <class T> friend class Ref;
    friend class Pool;
    static uint64_t& Slot(const Pooled* object) {
        return reinterpret_cast<uint64_t*>(const_cast<Pooled*>(object))[-1];
    }

    const uint64_t number;
};

/// A reference that may be kept across frames: it reads as null once its object is destroyed. Declaring one
/// needs only a forward declaration of T.
template <class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target)
        : object(const_cast<std::remove_const_t<T>*>(target)), number(target ? Pooled::Slot(object) : 0) {}
    Ref(T& target) : Ref(&target) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(other.Get()) {}

    T* Get() const {
        return object && Pooled::Slot(object) == number && number != 0 ? static_cast<T*>(object) : nullptr;
    }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }

private:
    Pooled* object = nullptr;
    uint64_t number = 0;
};

} // namespace engine
