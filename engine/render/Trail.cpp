#include "engine/render/Trail.h"

#include "engine/render/Camera.h"
#include "engine/render/Ribbon.h"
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
    mesh = &RibbonMesh(object, material);
    DrawRibbon(*mesh, {});
}

float Trail::WayTo(Vector3 here) const { return places.empty() ? 0 : places.front().way + Distance(places.front().point, here); }

void Trail::LateFrame() {
    for (Place& place : places) {
        place.age += Time::Delta();
        place.point += drift * Time::Delta();
    }
    while (!places.empty() && places.back().age > time) places.pop_back();
    const Vector3 here = transform.Position();
    const bool isMoving = here != std::exchange(lastPosition, here);
    if (isGrowing && (places.empty() || Distance(places.front().point, here) >= spacing)) places.push_front({here, 0, WayTo(here)});
    if (!mesh) return;

    std::vector<RibbonPoint> points;
    const auto add = [&](Vector3 point, float age, float way) {
        const float share = time > 0 ? Clamp01(age / time) : 1;
        const float place = share * float(colourOverTime.size() - 1);
        const size_t from = std::min(size_t(place), colourOverTime.size() - 1), to = std::min(from + 1, colourOverTime.size() - 1);
        points.push_back({point, width * (widthOverTime.keys.empty() ? 1 : widthOverTime.At(share)),
                          Lerp(colourOverTime[from], colourOverTime[to], place - float(from)), way});
    };
    if (!colourOverTime.empty()) {
        if (isGrowing && isMoving) add(here, 0, WayTo(here));
        for (const Place& place : places)
            if (points.empty() || Distance(points.back().place, place.point) > 0.01f) add(place.point, place.age, place.way);
    }
    if (points.size() > 2) points.back().colour.a = 0; // it has no edge where it begins
    // Nor does it fill the picture when the camera passes through it.
    constexpr float clear = 2, whole = 8; // m
    if (const Camera* camera = Camera::Main())
        for (RibbonPoint& point : points) point.colour.a *= InverseLerp(clear, whole, Distance(point.place, camera->transform.Position()));
    if (textureMode != TextureMode::Tile && !points.empty()) {
        const float end = points.back().along, length = points.front().along - end;
        for (RibbonPoint& point : points) point.along = textureMode == TextureMode::Stretch && length > 0 ? (point.along - end) / length : 0.5f;
    }
    DrawRibbon(*mesh, points);
}

} // namespace engine
