#include "game/race/ScoreManager.h"

#include "game/race/ScoreDisplay.h"

#include <cmath>
#include <numbers>

namespace zento {

static const RegisterComponent<ScoreManager> scoreManager("ScoreManager");

namespace {

// In double: on a big map the areas lose the metres otherwise.
struct Point {
    double x, z;
    explicit Point(Vector3 place) : x(place.x), z(place.z) {}
    Point(double x, double z) : x(x), z(z) {}
    Point Towards(double bearing, double distance) const {
        const double angle = bearing * std::numbers::pi / 180;
        return {x + std::cos(angle) * distance, z + std::sin(angle) * distance};
    }
};

constexpr double halfBand = 50;    // m to either side of a segment that count as on it
constexpr double tolerance = 0.05; // m²

double Area(Point a, Point b, Point c) { return std::abs(a.x * (b.z - c.z) + b.x * (c.z - a.z) + c.x * (a.z - b.z)) / 2; }
double Bearing(Point of, Point from) {
    const double degrees = std::atan2(of.z - from.z, of.x - from.x) * 180 / std::numbers::pi;
    return degrees < 0 ? degrees + 360 : degrees;
}
bool IsInTriangle(Point place, Point a, Point b, Point c) {
    return std::abs(Area(a, b, place) + Area(b, c, place) + Area(a, c, place) - Area(a, b, c)) <= tolerance;
}

} // namespace

void ScoreManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("racerScript", racerScript)("maxDriftTimeForThisMap", maxDriftTimeForThisMap);
    fields("driftMaxTimeWithinTrackpoints", driftMaxTimeWithinTrackpoints)("maxAirborneTime", maxAirborneTime);
}
void ScoreManager::Created() { instance = this; }

float ScoreManager::AngleCalculator(Vector3 point1, Vector3 point2) { return float(Bearing(Point(point1), Point(point2))); }
float ScoreManager::AngleCalculator(const SceneObject& point1, const SceneObject& point2) {
    return AngleCalculator(point1.transform.Position(), point2.transform.Position());
}

bool ScoreManager::TrackpointCrossedCheck(float trackpointToForward, float trackpointToCar) {
    float right = trackpointToForward + 90, left = trackpointToForward - 90;
    if (right > 360) right -= 360;
    if (left < 0) left += 360;
    if (right > left) return left < trackpointToCar && trackpointToCar < right;
    return trackpointToCar > left || trackpointToCar < right; // the window goes through 0
}

bool ScoreManager::TrackpointCrossedCheck(Vector3 carPos, Vector3 currentTrackPoint, Vector3 nextTrackPoint) {
    const Point car(carPos), from(currentTrackPoint), to(nextTrackPoint);
    const double forward = Bearing(to, from);
    const Point corners[] = {from.Towards(forward + 90, halfBand), from.Towards(forward - 90, halfBand), to.Towards(forward - 90, halfBand),
                             to.Towards(forward + 90, halfBand)};
    double sum = 0;
    for (int i = 0; i < 4; ++i) sum += Area(corners[i], corners[(i + 1) % 4], car);
    return std::abs(sum - 2 * halfBand * std::hypot(to.x - from.x, to.z - from.z)) <= tolerance;
}

// The wedges on the outside of a bend, between the bands of its two segments.
bool ScoreManager::TrackpointCrossedCheck_Triangle(float trackpointToForward, float trackpointToForwardNext, Vector3 carPos, Vector3 nextTrackPoint) {
    const Point car(carPos), corner(nextTrackPoint);
    for (const double side : {90.0, -90.0})
        if (IsInTriangle(car, corner, corner.Towards(trackpointToForward + side, halfBand), corner.Towards(trackpointToForwardNext + side, halfBand)))
            return true;
    return false;
}

float ScoreManager::TrackpointDistanceCalculator(const SceneObject& trackpoint, const SceneObject& car, float minimumDistance) {
    return std::min(minimumDistance, DistanceBetweenTwoVectorsXZ(trackpoint.transform.Position(), car.transform.Position()));
}
float ScoreManager::DistanceBetweenTwoVectorsXZ(Vector3 a, Vector3 b) { return std::hypot(a.x - b.x, a.z - b.z); }
float ScoreManager::areaOfTriangle(Vector3 a, Vector3 b, Vector3 c) { return float(Area(Point(a), Point(b), Point(c))); }

} // namespace zento
