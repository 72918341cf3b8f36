#include "engine/render/Trail.h"

#include "engine/render/Camera.h"
#include "engine/time/Time.h"

namespace engine {

static const RegisterComponent<Trail> registration("Trail");

std::span<const EnumName> NamesOf(Trail::TextureMode) {
    static const EnumName names[] = {{0, "none"}, {1, "stretch"}, {2, "tile"}};
    return names;
}

void Trail::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("time", time)("spacing", spacing)("width", width)("widthOverTime", widthOverTime)("colourOverTime", colourOverTime);
    fields("drift", drift)("isGrowing", isGrowing)("material", material)("textureMode", textureMode);
}

void Trail::Activated() {
    Clear();
    mesh = &GetOrAddRibbonMesh(object, material);
    UpdateRibbon(*mesh, {});
}

float Trail::DistanceTravelledAt(Vector3 position) const {
    if (points.empty()) return 0;
    const Point& newest = points.front();
    return newest.distance + Distance(newest.position, position);
}

void Trail::LateFrame() {
    for (Point& point : points) {
        point.age += Time::Delta();
        point.position += drift * Time::Delta();
    }
    while (!points.empty() && points.back().age > time) points.pop_back();

    const Vector3 position = transform.Position();
    const bool isMoving = position != lastPosition;
    lastPosition = position;
    const bool needsPoint = points.empty() || Distance(points.front().position, position) >= spacing;
    if (isGrowing && needsPoint) points.push_front({position, 0, DistanceTravelledAt(position)});
    if (mesh) UpdateRibbon(*mesh, CreateRibbon(isMoving));
}

std::vector<RibbonPoint> Trail::CreateRibbon(bool isMoving) const {
    std::vector<RibbonPoint> ribbon;
    if (colourOverTime.empty()) return ribbon;

    // The newest point of the trail can be some distance behind the object. Connect it with the object.
    if (isGrowing && isMoving) ribbon.push_back(ToRibbonPoint({lastPosition, 0, DistanceTravelledAt(lastPosition)}));
    constexpr float minDistance = 0.01f; // metres; a ribbon has no direction between points in the same place
    for (const Point& point : points)
        if (ribbon.empty() || Distance(ribbon.back().position, point.position) > minDistance) ribbon.push_back(ToRibbonPoint(point));

    // Fade out the oldest end, so that the trail doesn't end with a hard edge.
    if (ribbon.size() > 2) ribbon.back().colour.a = 0;

    // After the object has stopped, fade out the newest end, too. Otherwise, the smoke of a rocket would end with a hard edge where it exploded.
    constexpr float fadeDuration = 0.15f; // seconds
    const bool endsAtObject = isGrowing && isMoving;
    if (!endsAtObject && !ribbon.empty()) ribbon.front().colour.a *= 1 - Clamp01(points.front().age / fadeDuration);

    // Fade out parts that are close to the camera. Otherwise, they would fill the image when the camera flies through the trail.
    constexpr float invisibleDistance = 2, fullyVisibleDistance = 8; // metres
    if (const Camera* camera = Camera::Main())
        for (RibbonPoint& point : ribbon)
            point.colour.a *= InverseLerp(invisibleDistance, fullyVisibleDistance, Distance(point.position, camera->transform.Position()));

    SetTextureCoordinates(ribbon);
    return ribbon;
}

RibbonPoint Trail::ToRibbonPoint(const Point& point) const {
    const float relativeAge = time > 0 ? Clamp01(point.age / time) : 1;
    const size_t lastColourIndex = colourOverTime.size() - 1;
    const float colourPosition = relativeAge * float(lastColourIndex);
    const size_t colourIndex = std::min(size_t(colourPosition), lastColourIndex);
    const size_t nextColourIndex = std::min(colourIndex + 1, lastColourIndex);

    RibbonPoint result;
    result.position = point.position;
    result.width = width * (widthOverTime.keys.empty() ? 1 : widthOverTime.At(relativeAge));
    result.colour = Lerp(colourOverTime[colourIndex], colourOverTime[nextColourIndex], colourPosition - float(colourIndex));
    result.textureV = point.distance;
    return result;
}

// The texture coordinates are distances in metres at first. That is already right for TextureMode::Tile.
void Trail::SetTextureCoordinates(std::vector<RibbonPoint>& ribbon) const {
    if (textureMode == TextureMode::Tile || ribbon.empty()) return;
    const float oldestDistance = ribbon.back().textureV;
    const float length = ribbon.front().textureV - oldestDistance;
    const bool isStretched = textureMode == TextureMode::Stretch && length > 0;
    for (RibbonPoint& point : ribbon) point.textureV = isStretched ? (point.textureV - oldestDistance) / length : 0.5f;
}

} // namespace engine
