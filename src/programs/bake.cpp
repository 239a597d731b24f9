// The build runs this program to make models, surfaces and sounds ahead of time: bake FOLDER OBJECTS. Results
// go to FOLDER; OBJECTS holds the compiler's object files, which show what has changed.
#include "content/Content.h"
#include "content/kit/Bakery.h"
#include "engine/core/Log.h"

int main(int count, char** arguments) {
    if (count != 3) {
        engine::LogError("Usage: bake FOLDER OBJECTS");
        return 2;
    }
    try {
        RegisterContent();
        Bakery::BakeAll(arguments[1], arguments[2]);
    } catch (const std::exception& error) {
        engine::LogError("{}", error.what());
        return 1;
    }
    return 0;
}
