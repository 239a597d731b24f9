#include "engine/core/ComposeText.h"
#include "engine/core/Decimal.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <benchmark/benchmark.h>

using namespace engine;

static void DecimalPay(benchmark::State& state) {
    Decimal balance("12345.67"), rate(0.06f);
    for (auto _ : state) {
        Decimal pay = (rate * 3 + 1) * Decimal("2.5");
        balance += pay.RoundHalfAway(2);
        benchmark::DoNotOptimize(balance > pay);
    }
}
BENCHMARK(DecimalPay);

static void DecimalDivide(benchmark::State& state) {
    Decimal a("12345.67"), b("7.3");
    for (auto _ : state) benchmark::DoNotOptimize(a / b);
}
BENCHMARK(DecimalDivide);

static void DecimalFromDouble(benchmark::State& state) {
    double kilograms = 12.3456;
    for (auto _ : state) benchmark::DoNotOptimize(Decimal(kilograms += 0.001));
}
BENCHMARK(DecimalFromDouble);

static void WriteAndReadRecords(benchmark::State& state) {
    Writer writer;
    for (auto _ : state) {
        writer.Clear();
        for (int i = 0; i < 1000; i++) {
            writer.Int32(i);
            writer.Float(1);
            writer.Double(2);
            writer.Text("local");
        }
        Reader reader(writer.Data());
        for (int i = 0; i < 1000; i++) {
            benchmark::DoNotOptimize(reader.Int32());
            benchmark::DoNotOptimize(reader.Float("x") + reader.Double("y"));
            benchmark::DoNotOptimize(reader.Text("owner", 128));
        }
    }
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(WriteAndReadRecords);

static void ComposeHudText(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(ComposeText("{0} of {1:#,0.0} kg", {"12", 1234.5}));
}
BENCHMARK(ComposeHudText);
