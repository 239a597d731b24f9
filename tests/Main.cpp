#include "engine/core/Application.h"
#include <gtest/gtest.h>

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    engine::Application::FindAssets();
    return RUN_ALL_TESTS();
}
