#include "game/drivers/WaypointCircuit.h"

#include "game/drivers/TrackGizmos.h"

namespace zento {

static const RegisterComponent<WaypointCircuit> waypointCircuit("WaypointCircuit");
static const RegisterComponent<CircuitPoint> circuitPoint("CircuitPoint");
static const RegisterComponent<Circuit> circuit("Circuit");

std::span<const EnumName> NamesOf(CircuitWay) {
    static constexpr EnumName names[] = {{0, "Forward"}, {1, "Backward"}, {2, "Left"}, {3, "Right"}};
    return names;
}

std::span<const EnumName> NamesOf(LaneID) {
    static constexpr EnumName names[] = {{0, "FrontLane"}, {1, "BackLane"}, {2, "BotLane"}};
    return names;
}

void CircuitPoint::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("circuitWay", circuitWay)("isBrakePoint", isBrakePoint);
}

void WaypointCircuit::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("wayPoints", wayPoints)("trackID", trackID)("laneID", laneID)
        .Property(
            "gizmos", [this] { return gizmos; }, [this](int shown) { SetGizmos(shown); });
}

void WaypointCircuit::SetGizmos(int shown) {
    if (gizmos == shown) return;
    gizmos = shown;
    if (gizmos > 0) DrawGizmos(gizmos == 2);
    else TrackGizmos::Clear(object);
}

void WaypointCircuit::DrawGizmos(bool selected) {
    const Colour yellow{1, 0.9f, 0.1f}, blue{0.1f, 0.4f, 1}, magenta{1, 0.1f, 1};
    TrackGizmos(object).DrawLoop({points.begin(), points.begin() + wayPointLength}, selected ? blue : yellow, magenta);
}

void WaypointCircuit::Created() {
    wayPointLength = int(wayPoints.size());
    if (wayPointLength > 1) CachePositionsAndDistances();
    else LogError(object.Path(), ": a circuit needs more than one way point");
}

void WaypointCircuit::CachePositionsAndDistances() {
    const size_t count = wayPoints.size();
    points.assign(count + 1, {});
    distances.assign(count + 1, 0);
    double sum = 0;
    for (size_t k = 0; k <= count; ++k) {
        const SceneObject* here = wayPoints[k % count].item;
        const SceneObject* next = wayPoints[(k + 1) % count].item;
        if (!here || !next) continue;
        points[k] = here->transform.Position();
        distances[k] = float(sum);
        sum += Distance(points[k], next->transform.Position());
    }
    circuitPoints.clear();
    for (const SceneObject* child : object.Children()) circuitPoints.emplace_back(child->Get<CircuitPoint>());
}

CircuitWay WaypointCircuit::GetCircuitWay(int index) const {
    const CircuitPoint* point = size_t(index) < circuitPoints.size() ? circuitPoints[size_t(index)].Get() : nullptr;
    return point ? point->circuitWay : CircuitWay::Forward;
}

Vector3 WaypointCircuit::GetRoutePosition(float dist, int& lastIndex, bool update) {
    const int count = wayPointLength;
    if (length == 0) length = distances.back();
    const float wrapped = Clamp(dist - length * std::floor(dist / length), 0.0f, length);
    int k = lastIndex >= count ? 0 : lastIndex >= 1 ? lastIndex : count;
    // So far behind the hint, it is not: a look ahead from the end of the lap has come into the next one.
    if (k > 0 && k < count && wrapped + length / 4 < distances[size_t(k - 1)]) k = 0;
    while (k < count && distances[size_t(k)] < wrapped) ++k;
    if (update) lastIndex = k;

    p1n = (k + count - 1) % count;
    p2n = k;
    const float from = distances[size_t(p1n)], to = distances[size_t(k)];
    i = from == to ? 0 : Clamp01((wrapped - from) / (to - from));
    return Lerp(points[size_t(p1n)], points[size_t(k)], i);
}

RoutePoint WaypointCircuit::GetRoutePoint(float dist, int& lastIndex, bool update) {
    constexpr float ahead = 0.1f; // m
    const Vector3 position = GetRoutePosition(dist, lastIndex, update);
    const Vector3 way = GetRoutePosition(dist + ahead, lastIndex, update) - position;
    return {position, way.Length() > 1e-5f ? way.Normalized() : Vector3::Zero()};
}

int WaypointCircuit::GetNearestPoint(Vector3 position) const {
    int nearest = 0;
    float least = std::numeric_limits<float>::max();
    for (int k = 0; k < wayPointLength; ++k) {
        const float distance = (points[size_t(k)] - position).LengthSquared();
        if (distance >= least) continue;
        least = distance;
        nearest = k;
    }
    return nearest;
}

void Circuit::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("circuitId", circuitId)("startTime", startTime)("waitTime", waitTime)("circuits", circuits);
}

void Circuit::UpdateCircuitIndex() {
    if (++currentCircuitIndex >= int(circuits.size())) currentCircuitIndex = 0;
}

WaypointCircuit* Circuit::GetWaypointCircuit() const {
    return size_t(currentCircuitIndex) < circuits.size() ? circuits[size_t(currentCircuitIndex)].Get() : nullptr;
}

} // namespace zento
