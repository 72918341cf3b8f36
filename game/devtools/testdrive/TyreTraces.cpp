#include "engine/render/DynamicMesh.h"
#include "engine/render/ParticleEffect.h"
#include "game/devtools/testdrive/SampleCar.h"

#include <array>

namespace zento::testdrive {

// Draws tyre marks and smoke where the tyres of a car slide. The object also needs a DynamicMesh for the marks. It must be at the world's
// origin, because the mesh contains world positions.
class TyreTraces : public Component {
public:
    Ref<SampleCar> car;
    std::vector<Ref<ParticleEffect>> smoke; // one effect per wheel; it is moved to the wheel
    float slipFrom = 0.2f;                  // radians; a tyre slides if its sideways slip is larger
    float width = 0.22f;                    // metres
    float stepLength = 0.3f;                // metres; length of each piece of a mark
    int longest = 600;                      // maximum number of pieces of all wheels together; then the oldest is replaced

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("car", car)("smoke", smoke)("slipFrom", slipFrom)("width", width)("stepLength", stepLength)("longest", longest);
    }
    void FirstFrame() override {
        mesh = object.Get<DynamicMesh>();
        if (!mesh) return LogError(object.Path(), ": tyre traces need a DynamicMesh beside them");
        mesh->vertices.resize(size_t(longest) * 4);
        for (uint32_t piece = 0; piece < uint32_t(longest); ++piece)
            for (const uint32_t corner : {0u, 2u, 1u, 1u, 2u, 3u}) mesh->indices.push_back(piece * 4 + corner);
    }
    void LateFrame() override {
        if (!mesh || !car) return;
        for (size_t i = 0; i < car->wheels.size() && i < ends.size(); ++i) {
            const WheelCollider* wheel = car->wheels[i];
            const bool isSliding = IsSliding(wheel);
            if (isSliding) ExtendMark(ends[i], *wheel);
            else ends[i].isDrawing = false;
            if (i < smoke.size() && smoke[i]) UpdateSmoke(*smoke[i], isSliding ? wheel : nullptr);
        }
    }

private:
    // The end of the mark that a wheel is drawing.
    struct MarkEnd {
        bool isDrawing = false; // false: the next piece starts a new mark
        Vector3 left, right, middle;
        float opacity = 0;
    };

    bool IsSliding(const WheelCollider* wheel) const {
        if (!wheel || !wheel->GroundContact()) return false;
        constexpr float minSpeed = 8; // km/h
        return std::abs(wheel->GroundContact()->sidewaysSlip) > slipFrom && std::abs(car->Speed()) > minSpeed;
    }
    void ExtendMark(MarkEnd& end, const WheelCollider& wheel) {
        const WheelContact& contact = *wheel.GroundContact();
        constexpr float heightAboveRoad = 0.015f; // metres
        const Vector3 middle = contact.point + contact.normal * heightAboveRoad;
        if (end.isDrawing && Distance(middle, end.middle) < stepLength) return;
        const Vector3 direction = end.isDrawing ? middle - end.middle : wheel.transform.Forward();
        const Vector3 toRight = Cross(contact.normal, direction).Normalized() * (width / 2);
        const float opacity = Clamp01((std::abs(contact.sidewaysSlip) - slipFrom) * 4 + 0.25f);
        const MarkEnd newEnd{true, middle - toRight, middle + toRight, middle, opacity};
        if (end.isDrawing) AddPiece(end, newEnd, contact.normal);
        end = newEnd;
    }
    void AddPiece(const MarkEnd& from, const MarkEnd& to, Vector3 normal) {
        MeshData::Vertex* corners = &mesh->vertices[size_t(nextPiece) * 4];
        const uint32_t startColour = Colour::White().WithAlpha(from.opacity).ToBytes();
        const uint32_t endColour = Colour::White().WithAlpha(to.opacity).ToBytes();
        corners[0] = {from.left, normal, {0, 0}, startColour};
        corners[1] = {from.right, normal, {1, 0}, startColour};
        corners[2] = {to.left, normal, {0, 1}, endColour};
        corners[3] = {to.right, normal, {1, 1}, endColour};
        nextPiece = (nextPiece + 1) % longest;
        mesh->MarkChanged();
    }
    // Shows the smoke at the sliding wheel, or stops it if `slidingWheel` is null.
    static void UpdateSmoke(ParticleEffect& effect, const WheelCollider* slidingWheel) {
        if (slidingWheel) effect.transform.SetPosition(slidingWheel->GroundContact()->point);
        if (bool(slidingWheel) == effect.IsEmitting()) return;
        if (slidingWheel) effect.Play();
        else effect.Stop();
    }

    Ref<DynamicMesh> mesh;
    std::array<MarkEnd, 4> ends; // indexed by wheel
    int nextPiece = 0;           // index of the piece that is replaced next
};
const RegisterComponent<TyreTraces> tyreTraces("TyreTraces");

} // namespace zento::testdrive
