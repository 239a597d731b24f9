#include "engine/core/IdMap.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

template <class M> auto Ids(M& map) {
    std::vector<std::decay_t<decltype(map.begin()->id)>> ids;
    for (auto& [id, value] : map) ids.push_back(id);
    return ids;
}

} // namespace

TEST(IdMap, KeepsTheOrderOfComing) {
    IdMap<int, std::string> map;
    for (int id : {7, 3, 9, 1}) map[id] = std::to_string(id);
    std::string* nine = map.Find(9);
    map.Remove(3);
    map[3] = "again";
    map[7] = "changed";
    for (int id = 100; id < 1000; id++) map[id];
    for (int id = 100; id < 1000; id++) map.Remove(id);
    const auto& constant = map;
    EXPECT_THAT(Ids(constant), ElementsAre(7, 9, 1, 3));
    EXPECT_EQ(map.Find(9), nine);
    EXPECT_EQ(map.Find(2), nullptr);
    EXPECT_EQ(map.Count(), 4u);

    IdMap<std::string, int> texts;
    texts["local"] = 5;
    EXPECT_TRUE(texts.Contains(std::string_view("local")));
    texts = {};
    EXPECT_TRUE(texts.Empty());
}

TEST(IdMap, MayChangeWhileItIsVisited) {
    IdMap<int, std::shared_ptr<int>> map;
    for (int id = 1; id <= 6; id++) map[id] = std::make_shared<int>(id);
    std::weak_ptr<int> two = map[2];
    std::vector<int> visited;
    for (auto& [id, value] : map) {
        visited.push_back(*value);
        if (id == 2) {
            for (int gone : {2, 3, 4, 1}) map.Remove(gone);
            map[3] = std::make_shared<int>(33);
            for (auto& [inner, other] : map) map.Remove(inner == 5 ? 5 : 0);
            EXPECT_EQ(*value, 2); // removed, but alive while someone may look at it
        }
    }
    EXPECT_THAT(visited, ElementsAre(1, 2, 6));
    EXPECT_THAT(Ids(map), ElementsAre(6, 3));
    EXPECT_TRUE(two.expired());

    int rounds = 0;
    for (auto& entry : map) map.Clear(), rounds += entry.id == 6;
    EXPECT_EQ(rounds, 1);
    EXPECT_TRUE(map.Empty());
}
