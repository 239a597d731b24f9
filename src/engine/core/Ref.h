#pragma once
#include <cstddef>
#include <cstdint>
#include <type_traits>

namespace engine {

/// What can be referred to across frames: scene objects and their components. Each lives in a slot of a pool,
/// with its number in the word before it. A number is never used twice, and pool memory is never given back,
/// so that an old reference can always be checked.
class Pooled {
public:
    virtual ~Pooled() = default;
    Pooled(const Pooled&) = delete;
    Pooled& operator=(const Pooled&) = delete;

    /// Unique in this process, and not 0. Serves as a key where the address would be reused.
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

/// A reference that may be kept across frames: it reads as none once its object is destroyed. T may be
/// incomplete where it is only declared.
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
