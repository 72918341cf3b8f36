#include "game/race/ScoreManager.h"

#include "game/race/hud/ScoreDisplay.h"

#include <cmath>
#include <numbers>

namespace zento {

static const RegisterComponent<ScoreManager> scoreManager("ScoreManager");

namespace {

// A point in the horizontal plane. Uses double because a float isn't precise enough for the areas on a large map.
struct Point {
    double x, z;
    explicit Point(Vector3 position) : x(position.x), z(position.z) {}
    Point(double x, double z) : x(x), z(z) {}
    Point Moved(double direction, double distance) const { // direction: degrees
        const double angle = direction * std::numbers::pi / 180;
        return {x + std::cos(angle) * distance, z + std::sin(angle) * distance};
    }
};

constexpr double halfTrackWidth = 50;  // metres; positions up to this distance from a segment count as on the track
constexpr double areaTolerance = 0.05; // m²

double TriangleArea(Point a, Point b, Point c) { return std::abs(a.x * (b.z - c.z) + b.x * (c.z - a.z) + c.x * (a.z - b.z)) / 2; }

// Returns the direction in degrees from 0 to 360.
double DirectionFrom(Point start, Point end) {
    const double degrees = std::atan2(end.z - start.z, end.x - start.x) * 180 / std::numbers::pi;
    return degrees < 0 ? degrees + 360 : degrees;
}

// The position is inside if its triangles with the three sides are together as large as the whole triangle.
bool IsInTriangle(Point position, Point a, Point b, Point c) {
    const double areaWithSides = TriangleArea(a, b, position) + TriangleArea(b, c, position) + TriangleArea(a, c, position);
    return std::abs(areaWithSides - TriangleArea(a, b, c)) <= areaTolerance;
}

} // namespace

void ScoreManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("racerScript", racerScript)("maxDriftTimeForThisMap", maxDriftTimeForThisMap);
    fields("driftMaxTimeWithinTrackpoints", driftMaxTimeWithinTrackpoints)("maxAirborneTime", maxAirborneTime);
}
void ScoreManager::Created() { instance = this; }

float ScoreManager::AngleCalculator(Vector3 point1, Vector3 point2) { return float(DirectionFrom(Point(point2), Point(point1))); }
float ScoreManager::AngleCalculator(const SceneObject& point1, const SceneObject& point2) {
    return AngleCalculator(point1.transform.Position(), point2.transform.Position());
}

bool ScoreManager::TrackpointCrossedCheck(float trackpointToForward, float trackpointToCar) {
    // The car is beyond the point if it is less than 90 degrees away from the direction of the track.
    float maxAngle = trackpointToForward + 90;
    float minAngle = trackpointToForward - 90;
    if (maxAngle > 360) maxAngle -= 360;
    if (minAngle < 0) minAngle += 360;
    const bool containsZero = maxAngle <= minAngle; // for example from 270 to 90 degrees
    if (containsZero) return trackpointToCar > minAngle || trackpointToCar < maxAngle;
    return minAngle < trackpointToCar && trackpointToCar < maxAngle;
}

// The car is inside the rectangle around the segment if its triangles with the four sides are together as large as the rectangle.
bool ScoreManager::TrackpointCrossedCheck(Vector3 carPos, Vector3 currentTrackPoint, Vector3 nextTrackPoint) {
    const Point car(carPos);
    const Point start(currentTrackPoint);
    const Point end(nextTrackPoint);
    const double trackDirection = DirectionFrom(start, end);
    const Point corners[] = {
        start.Moved(trackDirection + 90, halfTrackWidth),
        start.Moved(trackDirection - 90, halfTrackWidth),
        end.Moved(trackDirection - 90, halfTrackWidth),
        end.Moved(trackDirection + 90, halfTrackWidth),
    };
    double areaWithSides = 0;
    for (int i = 0; i < 4; ++i) areaWithSides += TriangleArea(corners[i], corners[(i + 1) % 4], car);
    const double rectangleArea = 2 * halfTrackWidth * std::hypot(end.x - start.x, end.z - start.z);
    return std::abs(areaWithSides - rectangleArea) <= areaTolerance;
}

bool ScoreManager::TrackpointCrossedCheck_Triangle(float trackpointToForward, float trackpointToForwardNext, Vector3 carPos, Vector3 nextTrackPoint) {
    const Point car(carPos);
    const Point bend(nextTrackPoint);
    // Only the triangle on the outside of the bend is a gap. Testing both sides is simpler, and the inside belongs to the track anyway.
    for (const double side : {90.0, -90.0}) {
        const Point edgeBeforeBend = bend.Moved(trackpointToForward + side, halfTrackWidth);
        const Point edgeAfterBend = bend.Moved(trackpointToForwardNext + side, halfTrackWidth);
        if (IsInTriangle(car, bend, edgeBeforeBend, edgeAfterBend)) return true;
    }
    return false;
}

float ScoreManager::TrackpointDistanceCalculator(const SceneObject& trackpoint, const SceneObject& car, float minimumDistance) {
    return std::min(minimumDistance, DistanceBetweenTwoVectorsXZ(trackpoint.transform.Position(), car.transform.Position()));
}
float ScoreManager::DistanceBetweenTwoVectorsXZ(Vector3 a, Vector3 b) { return std::hypot(a.x - b.x, a.z - b.z); }
float ScoreManager::areaOfTriangle(Vector3 a, Vector3 b, Vector3 c) { return float(TriangleArea(Point(a), Point(b), Point(c))); }

} // namespace zento
