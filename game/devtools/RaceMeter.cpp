#include "game/devtools/RaceMeter.h"

#include "engine/math/Scalar.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/GameHud_Training.h"

#include <algorithm>

namespace zento {

void RaceMeter::Start(const WaypointsDataHandler& road) {
    *this = {};
    for (const SceneObject* point : road.waypointsTransform) {
        if (!points.empty()) length += Distance(points.back(), point->transform.Position());
        points.push_back(point->transform.Position());
        distances.push_back(length);
    }
    length += Distance(points.back(), points.front());
    began = Time::Now();
    whole = length * float(std::max(GameManager::instance->totalLap, 1));
}

void RaceMeter::FindRacers() {
    const auto take = [this](const std::vector<std::shared_ptr<PlayerPosition>>& racers) {
        for (const auto& racer : racers) {
            if (!racer->playerTransform) continue;
            Racer found{racer->playerId, racer->playerTransform};
            found.place = PlaceOf(found.car->transform.Position());
            found.distance = found.place > length / 2 ? found.place - length : found.place;
            if (found.car == GameManager::instance->carTransform) player = found;
            else rivals.push_back(found);
        }
    };
    if (const auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) take(hud->playerPositions);
    else if (const auto* online = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) take(online->playerPositions);
    std::ranges::sort(rivals, {}, &Racer::id);
}

float RaceMeter::PlaceOf(Vector3 position) const {
    float place = 0, least = std::numeric_limits<float>::max();
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector3 way = points[(i + 1) % points.size()] - points[i];
        const float part = Clamp01(Dot(position - points[i], way) / std::max(way.LengthSquared(), 0.01f));
        const float off = (position - points[i] - way * part).LengthSquared();
        if (off >= least) continue;
        least = off;
        place = distances[i] + way.Length() * part;
    }
    return place;
}

void RaceMeter::Look() {
    constexpr float near = 50, passed = 3; // m
    if (!player.car) FindRacers();
    if (!player.car) return;
    const auto advance = [this](Racer& racer) {
        if (!racer.car) return;
        const float place = PlaceOf(racer.car->transform.Position()), moved = place - std::exchange(racer.place, place);
        racer.distance += moved - length * std::round(moved / length);
    };
    advance(player);
    bool isClose = false;
    for (Racer& rival : rivals) {
        advance(rival);
        const float gap = rival.distance - player.distance;
        if (!rival.isDecided) {
            rival.finalGap = gap;
            rival.seconds = float(Time::Now() - began) * whole / std::max(rival.distance, 1.0f);
        }
        rival.isDecided |= rival.distance >= whole;
        isClose |= std::abs(gap) < near && !rival.isDecided;
        if (rival.isDecided || std::abs(gap) < passed) continue;
        if (std::exchange(rival.isAhead, gap > 0) && gap < 0 && Share() > 2 / 3.0f) ++latePasses;
    }
    if (Share() < 0.5f) half = GapsNow();
    ++looks;
    close += isClose;
}

RaceMeter::Gaps RaceMeter::GapsNow() const {
    Gaps gaps{1};
    for (const Racer& rival : rivals) {
        const float gap = std::abs(rival.finalGap);
        float& next = rival.finalGap > 0 ? gaps.ahead : gaps.behind;
        next = next < 0 ? gap : std::min(next, gap);
        gaps.place += rival.finalGap > 0;
    }
    return gaps;
}

Value RaceMeter::Result() const {
    const auto gaps = [](const Gaps& now) {
        Value record = Value::MakeObject();
        record.Set("place", now.place);
        if (now.ahead >= 0) record.Set("ahead", int(now.ahead));
        if (now.behind >= 0) record.Set("behind", int(now.behind));
        return record;
    };
    Value::List seconds;
    for (const Racer& rival : rivals) seconds.emplace_back(int(rival.seconds));
    Value record = Value::MakeObject();
    record.Set("rivals", std::move(seconds)); // what they need, from the first on the grid on
    record.Set("half", gaps(half));
    record.Set("end", gaps(GapsNow()));
    record.Set("close", int(100 * close / std::max(looks, 1.0f))); // % of the time with somebody within 50 m
    record.Set("latePasses", latePasses);                          // in the last third
    return record;
}

} // namespace zento
