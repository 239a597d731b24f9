#include "engine/core/Compression.h"
#include "engine/core/Hash.h"
#include "engine/core/Json.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <cmath>
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::ElementsAreArray;

namespace {

std::vector<uint8_t> Noise(size_t count) {
    std::vector<uint8_t> bytes(count);
    uint32_t state = 1;
    for (auto& byte : bytes) byte = uint8_t((state = state * 1664525 + 1013904223) >> 24) & 15;
    return bytes;
}

} // namespace

TEST(Reader, ReadsWhatWasWritten) {
    Writer writer;
    writer.Bool(true);
    writer.Int16(-2);
    writer.Float(1);
    writer.Decimal(Decimal("-1.50"));
    writer.Text("é");
    EXPECT_THAT(writer.Data(), ElementsAre(1, 0xfe, 0xff, 0, 0, 0x80, 0x3f, 150, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
                                           0, 0, 0, 2, 0x80, 2, 0xc3, 0xa9));
    writer.Text(std::string(300, 'x'));
    writer.Int64(INT64_MIN);

    // Wherever the data is cut off, reading it throws `EndOfData`.
    auto read = [](Reader reader) {
        EXPECT_TRUE(reader.Bool("flag"));
        EXPECT_EQ(reader.Int16(), -2);
        EXPECT_EQ(reader.Float("size"), 1);
        EXPECT_EQ(reader.Decimal().ToText(), "-1.50");
        EXPECT_EQ(reader.Text("name", 1), "é");
        EXPECT_EQ(reader.Text(), std::string(300, 'x'));
        EXPECT_EQ(reader.Int64(), INT64_MIN);
        EXPECT_EQ(reader.Left(), 0u);
    };
    read(Reader(writer.Data()));
    for (size_t length = 0; length < writer.Size(); length++) {
        EXPECT_THROW(read(Reader(writer.Data().first(length))), EndOfData) << length;
    }
}

TEST(Reader, RefusesWhatBreaksTheRules) {
    auto refuses = [](std::vector<uint8_t> bytes, auto read) {
        Reader reader(bytes);
        try {
            read(reader);
        } catch (const EndOfData&) {
            return std::string("end of data");
        } catch (const InvalidData& error) {
            return std::string(error.what());
        }
        return std::string("nothing");
    };
    auto count = [](Reader& reader) { reader.Count("Belts", 1000, 12); };
    EXPECT_EQ(refuses({255, 255, 255, 255}, count), "Belts");
    EXPECT_EQ(refuses({0xe9, 3, 0, 0}, count), "Belts");
    EXPECT_EQ(refuses({2, 0, 0, 0, 1, 2, 3}, count), "end of data");
    EXPECT_EQ(refuses({2}, [](Reader& reader) { reader.Bool("Lamp"); }), "Lamp");
    EXPECT_EQ(refuses({0, 0, 0xc0, 0x7f}, [](Reader& reader) { reader.Float("Yaw"); }), "Yaw");
    EXPECT_EQ(refuses({3, 'a', 'b', 'c'}, [](Reader& reader) { reader.Text("Owner", 2); }), "Owner");
    EXPECT_EQ(refuses({255, 255, 255, 255, 255, 1}, [](Reader& reader) { reader.Text(); }), "Text length");
    std::vector<uint8_t> decimal(16);
    decimal[14] = 29; // decimal places, one too many
    EXPECT_EQ(refuses(decimal, [](Reader& reader) { reader.Decimal("Balance"); }), "Balance");

    std::vector<uint8_t> brokenText = {4, 'a', 0xff, 0xe2, 0x82};
    EXPECT_EQ(Reader(brokenText).Text(), "a\ufffd\ufffd");
}

TEST(Compression, StreamsWhatDoesNotFitIntoItsBuffers) {
    std::vector<uint8_t> noise = Noise(300'000);
    for (Packing packing : {Packing::Gzip, Packing::Deflate}) {
        MemorySink packed;
        Compressor compressor(packed, packing);
        Writer writer(compressor);
        for (int i = 0; i < 50'000; i++) writer.Int32(i);
        writer.Bytes(noise);
        writer.Text("end");
        writer.Flush();
        compressor.Finish();

        MemorySource source(packed.bytes);
        Decompressor decompressor(source, packing);
        Reader reader(decompressor, 200'000 + noise.size() + 4);
        for (int i = 0; i < 50'000; i++) ASSERT_EQ(reader.Int32(), i);
        EXPECT_EQ(reader.Bytes(noise.size()), noise);
        EXPECT_EQ(reader.Text(), "end");
        uint8_t more;
        EXPECT_EQ(decompressor.Read({&more, 1}), 0u);
        EXPECT_TRUE(decompressor.Ended());
    }
}

TEST(Compression, RefusesDamageAndExcess) {
    std::vector<uint8_t> noise = Noise(5000), packed = Compress(noise, Packing::Gzip);
    EXPECT_EQ(Decompress(packed, Packing::Gzip, noise.size()), noise);
    EXPECT_THROW(Decompress(packed, Packing::Gzip, noise.size() - 1), InvalidData);
    EXPECT_THROW(Decompress(std::span(packed).first(packed.size() - 1), Packing::Gzip, 10'000), InvalidData);
    packed[packed.size() - 8] ^= 1; // the checksum
    EXPECT_THROW(Decompress(packed, Packing::Gzip, noise.size()), InvalidData);
    EXPECT_THROW(Decompress(noise, Packing::Deflate, 10'000), InvalidData);
}

TEST(Hash, GivesTheKnownValues) {
    EXPECT_EQ(Sha256Hex("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    Sha256 pieces;
    for (uint8_t byte : {'a', 'b', 'c'}) pieces.Write({&byte, 1});
    EXPECT_EQ(pieces.Hex(), Sha256Hex("abc"));
    EXPECT_EQ(HashText64("a"), 0xaf63dc4c8601ec8cull);
    EXPECT_EQ(HashText32("foobar"), 0xbf9cf968u);
    // The hash takes one step for each UTF-16 unit. Characters above U+FFFF have two.
    Fnv64 units;
    for (uint32_t unit : {0x20acu, 0xd83du, 0xde00u}) units.Add(unit);
    EXPECT_EQ(HashText64("€😀"), units.value);
}

namespace {

enum class Shape { Round, Flat };
struct Point {
    float x = 1, y = 2;
    template <class V> void Visit(V& v) {
        v("x", x);
        v("y", y);
    }
};
struct Record {
    int64_t ticks = 638'000'000'000'000'000;
    float dust = 0.1f, radius = 2000, tiny = 1e-7f;
    double money = 0.1 + 0.2;
    bool on = true;
    Shape shape = Shape::Flat;
    std::string name = "a \"b\"\n\\ é";
    std::vector<Point> points = {{}, {3, 4.5f}};
    std::array<int, 2> pair = {5, 6};
    template <class V> void Visit(V& v) {
        v("ticks", ticks);
        v("dust", dust);
        v("radius", radius);
        v("tiny", tiny);
        v("money", money);
        v("on", on);
        v("shape", shape);
        v("name", name);
        v("points", points);
        v("pair", pair);
    }
};

} // namespace

TEST(Json, WritesRecordsTheSameEverywhere) {
    Record record;
    std::string text = ToJson(record);
    EXPECT_EQ(
        text,
        R"({"ticks":638000000000000000,"dust":0.1,"radius":2000,"tiny":1e-07,"money":0.30000000000000004,)"
        R"("on":true,"shape":1,"name":"a \"b\"\u000a\\ é","points":[{"x":1,"y":2},{"x":3,"y":4.5}],"pair":[5,6]})");
    Record read = {0, 0, 0, 0, 0, false, Shape::Round, "", {}, {}};
    FromJson(text, read);
    EXPECT_EQ(ToJson(read), text);
    record.dust = NAN;
    read.dust = 7;
    FromJson(ToJson(record), read);
    EXPECT_EQ(read.dust, 7);
}

TEST(Json, KeepsDefaultsAndRefusesWrongKinds) {
    Record record;
    FromJson(R"({"unknown": [1], "radius": 5, "points": [{"y": 8}], "name": null})", record);
    EXPECT_EQ(record.radius, 5);
    EXPECT_EQ(record.points.size(), 1u);
    EXPECT_EQ(record.points[0].x, 1);
    EXPECT_EQ(record.points[0].y, 8);
    EXPECT_EQ(record.name, Record().name);
    for (const char* text :
         {"", "[]", "{\"radius\": 6", R"({"radius": 6, "on": 1})", R"({"radius": 6, "shape": 4294967296})",
          R"({"radius": 1e39})", R"({"radius": 6, "pair": [1]})", R"({"radius": 6, "points": {}})"}) {
        EXPECT_THROW(FromJson(text, record), InvalidData) << text;
    }
    EXPECT_EQ(record.radius, 5);
}
