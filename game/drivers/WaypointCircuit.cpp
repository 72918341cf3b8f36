/*
 * Turns a closed loop of way points into a route that is looked up by distance travelled, and
 * steps through a list of such routes. Created caches positions and distances, and the lookups
 * read only that cache, so it has to run first, and way points that move later don't change the
 * route. Callers keep the index of their last segment and pass it in, which shortens the search.
 */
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
            "gizmos", [this] { return gizmos; }, [this](int mode) { SetGizmos(mode); });
}

void WaypointCircuit::SetGizmos(int mode) {
    if (gizmos == mode) return;
    gizmos = mode;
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

// Both arrays have one entry more than there are way points: the last repeats the first point and
// holds the lap length. Four way points on a square with sides of 100 m give the distances 0, 100,
// 200, 300 and 400.
void WaypointCircuit::CachePositionsAndDistances() {
    const size_t count = wayPoints.size();
    points.assign(count + 1, {});
    distances.assign(count + 1, 0);
    double distance = 0;
    for (size_t index = 0; index <= count; ++index) {
        const SceneObject* waypoint = wayPoints[index % count].item;
        const SceneObject* nextWaypoint = wayPoints[(index + 1) % count].item;
        if (!waypoint || !nextWaypoint) continue;
        points[index] = waypoint->transform.Position();
        distances[index] = float(distance);
        distance += Distance(points[index], nextWaypoint->transform.Position());
    }
    circuitPoints.clear();
    // These entries follow the order of the child objects, not that of wayPoints, and so does the
    // index that GetCircuitWay takes.
    for (const SceneObject* child : object.Children()) circuitPoints.emplace_back(child->Get<CircuitPoint>());
}

// A negative index becomes a huge size_t and fails the range check, like one past the end; both
// give Forward.
CircuitWay WaypointCircuit::GetCircuitWay(int index) const {
    const CircuitPoint* point = size_t(index) < circuitPoints.size() ? circuitPoints[size_t(index)].Get() : nullptr;
    return point ? point->circuitWay : CircuitWay::Forward;
}

Vector3 WaypointCircuit::GetRoutePosition(float dist, int& lastIndex, bool update) {
    const int count = wayPointLength;
    if (length == 0) length = distances.back();
    // Wraps in both directions: on a lap of 400 m, 410 becomes 10 and -10 becomes 390.
    const float distanceInLap = Clamp(dist - length * std::floor(dist / length), 0.0f, length);

    int endIndex = lastIndex; // the segment lies between the previous point and this one
    if (lastIndex >= count) endIndex = 0;
    else if (lastIndex < 1) endIndex = count;
    // A position far behind the given segment belongs to the next lap.
    const bool isInNextLap = endIndex > 0 && endIndex < count && distanceInLap + length / 4 < distances[size_t(endIndex - 1)];
    // The loop below only moves forwards. With way points every 100 m on a lap of 400 m, index 3
    // and distance 50, 50 + 100 is less than 200, so the search restarts at 0 and stops at 1.
    if (isInNextLap) endIndex = 0;
    while (endIndex < count && distances[size_t(endIndex)] < distanceInLap) ++endIndex;
    if (update) lastIndex = endIndex;

    p1n = (endIndex + count - 1) % count;
    // May equal count, the entry that closes the loop. Its distance is the lap length, so the last
    // segment interpolates like the others.
    p2n = endIndex;
    const float startDistance = distances[size_t(p1n)];
    const float endDistance = distances[size_t(p2n)];
    // Two points at the same distance would otherwise cause a division by zero.
    i = startDistance == endDistance ? 0 : Clamp01((distanceInLap - startDistance) / (endDistance - startDistance));
    return Lerp(points[size_t(p1n)], points[size_t(p2n)], i);
}

RoutePoint WaypointCircuit::GetRoutePoint(float dist, int& lastIndex, bool update) {
    constexpr float stepAhead = 0.1f; // m
    const Vector3 position = GetRoutePosition(dist, lastIndex, update);
    // Afterwards p1n, p2n and i belong to this second lookup, not to the returned position.
    const Vector3 step = GetRoutePosition(dist + stepAhead, lastIndex, update) - position;
    return {position, step.Length() > 1e-5f ? step.Normalized() : Vector3::Zero()};
}

int WaypointCircuit::GetNearestPointIndex(Vector3 position) const {
    int nearestIndex = 0;
    float shortestDistanceSquared = std::numeric_limits<float>::max();
    for (int index = 0; index < wayPointLength; ++index) {
        const float distanceSquared = (points[size_t(index)] - position).LengthSquared();
        // On a tie the lower index wins.
        if (distanceSquared >= shortestDistanceSquared) continue;
        shortestDistanceSquared = distanceSquared;
        nearestIndex = index;
    }
    return nearestIndex;
}

void Circuit::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("circuitId", circuitId)("startTime", startTime)("waitTime", waitTime)("circuits", circuits);
}

void Circuit::UpdateCircuitIndex() {
    ++currentCircuitIndex;
    if (currentCircuitIndex >= int(circuits.size())) currentCircuitIndex = 0;
}

// With an empty list UpdateCircuitIndex sets the index to 0, and the range check then gives null.
WaypointCircuit* Circuit::GetWaypointCircuit() const {
    return size_t(currentCircuitIndex) < circuits.size() ? circuits[size_t(currentCircuitIndex)].Get() : nullptr;
}

} // namespace zento
