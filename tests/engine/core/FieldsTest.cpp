#include "engine/core/Hash.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "engine/maths/Vector.h"

#include <gtest/gtest.h>
#include <map>

using namespace engine;

namespace {

struct Cat {
    std::string name;
    float kilograms = 0;
    std::optional<int32_t> chip;
    template <class V> void Visit(V& v) {
        v(name, kilograms);
        if (v.Since(2)) v(chip);
        v.Check(kilograms > 0, "Cat");
    }
};

struct House {
    Vec3 place;
    Name street;
    std::vector<Cat> cats;
    std::map<int32_t, std::string> rooms;
    double smoke = 0;
    template <class V> void Visit(V& v) {
        v(place, street);
        v.List(cats, 3, "Cats");
        v.Unique(cats, &Cat::name, "Cats");
        v.List(rooms, 9, "Rooms");
    }
    template <class V> void VisitMoving(V& v) { v(smoke); }
};

House Example() {
    return {{1, 2, 3}, Name("Mill Lane"), {{"Mia", 4, 7}, {"Tom", 5, {}}}, {{1, "kitchen"}, {4, "attic"}}, 9};
}

} // namespace

TEST(Fields, OneListWritesReadsAndHashes) {
    House house = Example(), read;
    Writer writer;
    writer(house);
    Reader reader(writer.Data());
    reader(read);
    EXPECT_EQ(reader.Left(), 0u);
    EXPECT_EQ(read.place, house.place);
    EXPECT_EQ(read.street, house.street);
    EXPECT_EQ(read.cats[0].chip, 7);
    EXPECT_FALSE(read.cats[1].chip);
    EXPECT_EQ(read.rooms, house.rooms);
    EXPECT_EQ(read.smoke, 9);

    uint64_t hash = FieldHash::Of(house);
    read.smoke = 10;
    EXPECT_EQ(FieldHash::Of(read), hash) << "what moves isn't counted";
    read.cats[1].name = "Tim";
    EXPECT_NE(FieldHash::Of(read), hash);
}

TEST(Fields, OlderFilesLackWhatCameLater) {
    Writer writer;
    writer(std::string("Mia"), 4.0f);
    Reader reader(writer.Data());
    reader.version = 1;
    Cat cat;
    reader(cat);
    EXPECT_EQ(cat.kilograms, 4);
    EXPECT_FALSE(cat.chip);
}

TEST(Fields, RulesHoldInBothDirections) {
    auto refused = [](House house) {
        Writer writer;
        EXPECT_THROW(writer(house), InvalidData);
    };
    House house = Example();
    house.cats[0].kilograms = 0;
    refused(house);
    house = Example();
    house.cats[1].name = "Mia";
    refused(house);
    house = Example();
    house.cats.resize(4, house.cats[0]);
    refused(house);

    Writer writer;
    writer(Vec3(), Name("Mill Lane"), int32_t(4), Example().cats[0]);
    Reader reader(writer.Data());
    EXPECT_THROW(reader(house), InvalidData);
}
