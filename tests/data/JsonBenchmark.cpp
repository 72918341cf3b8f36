/*
 * Measures how fast a JSON reply is turned into typed records. MakeReply writes enough copies of
 * one sample car to reach the wanted size, and the benchmark parses that text and reads it into a
 * new list in each round. The text is built before the timed loop, so its cost isn't measured.
 */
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

// Returns a JSON list of cars, like in a reply of the backend, with at least `minBytes`.
std::string MakeReply(size_t minBytes) {
    Car car{.id = 7, .name = "Night \"Hatch\"", .colour = "#FF6B2CFF", .speed = 181.25f, .grip = 0.875f, .parts = {}, .charge = {{1, 3}, {2, 5}}};
    for (int i = 0; i < 10; ++i) car.parts.push_back({.id = i, .name = "Spoiler", .strength = i * 0.1f, .isOwned = i % 2 == 0});
    // The division rounds down, so one more car is added to reach `minBytes`. If a car took 1000
    // bytes, 1048576 bytes would need 1048 + 1 cars.
    const size_t bytesPerCar = WriteJson(WriteRecord(car)).size();
    std::vector<Car> cars(minBytes / bytesPerCar + 1, car);
    return WriteJson(WriteRecord(cars));
}

} // namespace

// Turns a reply of 1 MB from text into records.
static void JsonReplyIntoRecords(benchmark::State& state) {
    const std::string text = MakeReply(1 << 20);
    for (auto _ : state) {
        std::vector<Car> cars;
        ReadRecord(ParseJson(text).value, cars, "reply");
        benchmark::DoNotOptimize(cars);
    }
    state.SetBytesProcessed(int64_t(state.iterations()) * int64_t(text.size()));
}
BENCHMARK(JsonReplyIntoRecords)->Unit(benchmark::kMillisecond);

} // namespace engine
