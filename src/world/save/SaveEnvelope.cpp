#include "world/save/SaveEnvelope.h"
#include "engine/core/Compression.h"
#include "engine/core/Hash.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

namespace {

constexpr int32_t Magic = 0x56485031;
constexpr uint64_t MostBytes = 600'000'000;
constexpr uint64_t TightestPacking = 1032; // the format can't compress data by a greater factor

} // namespace

std::string envelope::Hash(const std::function<void(Writer&)>& write) {
    Sha256 hash;
    Writer writer(hash);
    write(writer);
    writer.Flush();
    return hash.Hex();
}

void envelope::Write(ByteSink& to, uint64_t length, const std::string& hash,
                     const std::function<void(Writer&)>& write) {
    Require(length <= MostBytes, "Save size");
    Writer head(to);
    head.Int32(Magic);
    head.Int32(int32_t(length));
    head.Text(hash);
    head.Flush();
    Compressor packed(to, Packing::Gzip);
    Writer writer(packed);
    write(writer);
    writer.Flush();
    packed.Finish();
}

void envelope::Read(const std::string& path, const std::function<void(Reader&)>& read) {
    FileReader file(path);
    uint64_t size = file.Size();
    // The hash isn't checked, since the compressed data has a checksum of its own.
    Reader head(file, 4 + 4 + 1 + 64);
    Require(size >= head.Left() && head.Int32() == Magic, "Save header");
    int32_t length = head.Int32();
    Require(length >= 0 && uint64_t(length) <= MostBytes && uint64_t(length) <= size * TightestPacking,
            "Save size");
    Require(head.Text().size() == 64, "Save header");

    Decompressor packed(file, Packing::Gzip, "Save checksum");
    Reader reader(packed, uint64_t(length));
    read(reader);
    uint8_t more;
    Require(reader.Left() == 0 && packed.Read({&more, 1}) == 0 && packed.Ended(), "Truncated save");
}
