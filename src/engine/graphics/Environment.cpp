#include "engine/graphics/Environment.h"
#include "engine/graphics/Light.h"

namespace engine {

Environment& Environment::Current() {
    static Environment environment;
    return environment;
}

} // namespace engine
