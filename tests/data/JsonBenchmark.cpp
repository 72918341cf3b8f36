#include "engine/data/Fields.h"

#include <benchmark/benchmark.h>

namespace engine {

namespace {

struct Part {
    int id = 0;
    std::string name;
    float strength = 0;
    bool isOwned = false;
    void Describe(Fields& fields) { fields("unit_id", id)("name", name)("strength", strength)("owned", isOwned); }
};
struct Car {
    int id = 0;
    std::string name, colour;
    float speed = 0, grip = 0;
    std::vector<Part> parts;
    std::map<int, int> charge;
    void Describe(Fields& fields) { fields("unit_id", id)("name", name)("colour", colour)("speed", speed)("grip", grip)("parts", parts)("accr", charge); }
};

std::string Reply(size_t size) {
    Car car{7, "Night \"Hatch\"", "#FF6B2CFF", 181.25f, 0.875f, {}, {{1, 3}, {2, 5}}};
    for (int i = 0; i < 10; ++i) car.parts.push_back({i, "Spoiler", i * 0.1f, i % 2 == 0});
    std::vector<Car> cars(size / WriteJson(WriteRecord(car)).size() + 1, car);
    return WriteJson(WriteRecord(cars));
}

} // namespace

// A reply of the backend of 1 MB, from text to records.
static void JsonReplyIntoRecords(benchmark::State& state) {
    const std::string text = Reply(1 << 20);
    for (auto _ : state) {
        std::vector<Car> cars;
        ReadRecord(ParseJson(text).value, cars, "reply");
        benchmark::DoNotOptimize(cars);
    }
    state.SetBytesProcessed(int64_t(state.iterations()) * int64_t(text.size()));
}
BENCHMARK(JsonReplyIntoRecords)->Unit(benchmark::kMillisecond);

} // namespace engine
