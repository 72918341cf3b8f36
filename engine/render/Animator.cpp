#include "engine/render/Animator.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/render/MeshView.h"
#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

static const RegisterComponent<Animator> animator("Animator");

void Animator::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("clips", clips)("state", state)("speed", speed)("fadeTime", fadeTime);
}

void Animator::Created() {
    views.clear();
    for (MeshView* view : object.GetAllInChildren<MeshView>()) views.emplace_back(view);
    limbs.clear();
    if (!clips) return LogError(object.Path(), ": Animator: it has no clips");
    for (size_t i = 0; i < clips->clips.size(); ++i)
        for (const AnimationClip::Part& part : clips->clips[i].parts) {
            SceneObject* moved = object.Find(part.path);
            if (!moved) {
                LogError(object.Path(), ": Animator: the clip \"", clips->clips[i].name, "\" moves \"", part.path, "\", which isn't there");
                continue;
            }
            auto limb = std::find_if(limbs.begin(), limbs.end(), [moved](const Limb& known) { return known.object == moved; });
            if (limb == limbs.end()) {
                const Transform& place = moved->transform;
                limbs.push_back({moved, place.LocalPosition(), {}, place.LocalRotation(), {}, std::vector<const AnimationClip::Part*>(clips->clips.size())});
                limb = limbs.end() - 1;
            }
            limb->parts[i] = &part;
        }
    SetState(std::exchange(state, -1));
    fade = 1; // it begins in the pose itself
}

void Animator::SetState(int newState) {
    if (newState == state) return;
    if (!clips || newState < 0 || size_t(newState) >= clips->clips.size()) return LogError(object.Path(), ": Animator: there is no clip ", newState);
    state = newState;
    time = fade = 0;
    for (Limb& limb : limbs) {
        if (!limb.object) continue;
        limb.fadePlace = limb.object->transform.LocalPosition();
        limb.fadeTurn = limb.object->transform.LocalRotation();
    }
}

bool Animator::IsSeen() const {
    return std::any_of(views.begin(), views.end(), [](const Ref<MeshView>& view) { return view && view->IsVisible(); });
}

template <class T, class Mix> static T Sample(const std::vector<T>& keys, const T& rest, float place, bool isLoop, Mix mix) {
    if (keys.empty()) return rest;
    const size_t count = keys.size();
    const float key = place * float(isLoop ? count : count - 1);
    const size_t before = std::min(size_t(key), count - 1), after = isLoop ? (before + 1) % count : std::min(before + 1, count - 1);
    return mix(keys[before], keys[after], key - float(before));
}

void Animator::Frame() {
    if (!clips || state < 0) return;
    const AnimationClip& clip = clips->clips[size_t(state)];
    time += Time::Delta() * speed;
    if (fade < 1) fade = fadeTime > 0 ? std::min(fade + Time::Delta() / fadeTime, 1.0f) : 1;
    if (!IsSeen()) return;
    const float passed = clip.length > 0 ? time / clip.length : 1;
    const float place = clip.isLoop ? passed - std::floor(passed) : std::min(passed, 1.0f);
    const float share = fade * fade * (3 - 2 * fade);
    const auto mixPlaces = [](Vector3 a, Vector3 b, float fraction) { return Lerp(a, b, fraction); };
    const auto mixTurns = [](const Quaternion& a, const Quaternion& b, float fraction) { return Slerp(a, b, fraction); };
    for (Limb& limb : limbs) {
        if (!limb.object) continue;
        const AnimationClip::Part* part = limb.parts[size_t(state)];
        const Vector3 position = part ? Sample(part->positions, limb.restPlace, place, clip.isLoop, mixPlaces) : limb.restPlace;
        const Quaternion rotation = part ? Sample(part->rotations, limb.restTurn, place, clip.isLoop, mixTurns) : limb.restTurn;
        Transform& transform = limb.object->transform;
        transform.SetLocalPosition(share < 1 ? Lerp(limb.fadePlace, position, share) : position);
        transform.SetLocalRotation(share < 1 ? Slerp(limb.fadeTurn, rotation, share) : rotation);
    }
}

} // namespace engine
