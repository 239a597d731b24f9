#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <stdexcept>

/// Returns the home station's only component of a type.
template <class T> T& AtHome() {
    for (T* one : FindAll<T>()) {
        if (one->Station() == 0) return *one;
    }
    throw std::runtime_error("none at home");
}
