/*
 * Plays keyframe clips by writing local positions and rotations to the objects below this one.
 * Created looks up each object once and stores its rest pose and its keyframes for each clip, so
 * that Frame needs no search by path. SetState picks a clip, resets the clock and records the
 * present pose. Frame advances the clock and the fade, and ApplyPose blends from the recorded pose
 * to the interpolated keyframes.
 */
#include "engine/render/Animator.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/render/MeshView.h"
#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<Animator> registration("Animator");

void Animator::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("clips", clips)("state", state)("speed", speed)("fadeTime", fadeTime);
}

void Animator::Created() {
    meshes.clear();
    for (MeshView* mesh : object.GetAllInChildren<MeshView>()) meshes.emplace_back(mesh);
    animatedObjects.clear();
    if (!clips) {
        LogError(object.Path(), ": Animator: it has no clips");
        return;
    }
    // The list must be complete before SetState runs, because SetState records a fade start for
    // each entry.
    CollectAnimatedObjects();

    const int initialState = state;
    state = -1; // SetState ignores the current state
    SetState(initialState);
    fadeProgress = 1; // the first clip starts without a fade
}

void Animator::CollectAnimatedObjects() {
    for (size_t clipIndex = 0; clipIndex < clips->clips.size(); ++clipIndex) {
        const AnimationClip& clip = clips->clips[clipIndex];
        for (const AnimationClip::Part& part : clip.parts) {
            SceneObject* target = object.Find(part.path);
            if (!target) {
                LogError(object.Path(), ": Animator: the clip \"", clip.name, "\" moves \"", part.path, "\", which isn't there");
                continue;
            }
            // If a clip lists the same object twice, the later part wins. The pointer leads into
            // the clip asset, so the parts must stay in place.
            FindOrAddAnimatedObject(*target).keyframesOfClip[clipIndex] = &part;
        }
    }
}

Animator::AnimatedObject& Animator::FindOrAddAnimatedObject(SceneObject& target) {
    const auto existing = std::ranges::find_if(animatedObjects, [&target](const AnimatedObject& animated) { return animated.object == &target; });
    if (existing != animatedObjects.end()) return *existing;

    AnimatedObject& animated = animatedObjects.emplace_back();
    animated.object = &target;
    animated.restPosition = target.transform.LocalPosition();
    animated.restRotation = target.transform.LocalRotation();
    animated.keyframesOfClip.resize(clips->clips.size());
    return animated;
}

void Animator::SetState(int newState) {
    if (newState == state) return;
    if (!clips || newState < 0 || size_t(newState) >= clips->clips.size()) {
        LogError(object.Path(), ": Animator: there is no clip ", newState);
        return;
    }
    state = newState;
    clipTime = 0;
    fadeProgress = 0;
    // The fade starts from this frozen pose, and the old clip doesn't play on. A change in the
    // middle of a fade continues from the half-blended pose without a jump.
    for (AnimatedObject& animated : animatedObjects) {
        if (!animated.object) continue;
        animated.fadeStartPosition = animated.object->transform.LocalPosition();
        animated.fadeStartRotation = animated.object->transform.LocalRotation();
    }
}

bool Animator::IsVisible() const {
    return std::ranges::any_of(meshes, [](const Ref<MeshView>& mesh) { return mesh && mesh->IsVisible(); });
}

void Animator::Frame() {
    if (!clips || state < 0) return;
    clipTime += Time::Delta() * speed;
    if (fadeProgress < 1) fadeProgress = fadeTime > 0 ? std::min(fadeProgress + Time::Delta() / fadeTime, 1.0f) : 1;
    // Time and fade also advance while no mesh is visible, so the pose is up to date as soon as
    // one comes into view.
    if (IsVisible()) ApplyPose();
}

static Vector3 Interpolate(Vector3 a, Vector3 b, float fraction) { return Lerp(a, b, fraction); }
static Quaternion Interpolate(const Quaternion& a, const Quaternion& b, float fraction) { return Slerp(a, b, fraction); }

// Returns the value between two keyframes. `progress` is the position in the clip, from 0 to 1.
template <class T> static T InterpolateKeyframes(const std::vector<T>& keyframes, float progress, bool isLoop) {
    const size_t count = keyframes.size();
    // A loop has one more interval, from the last keyframe to the first. With 4 keyframes and
    // progress 0.9, a loop gives position 3.6, so keyframe 3 blends 0.6 of the way to keyframe 0.
    // Otherwise the position is 2.7, between keyframes 2 and 3. The list must not be empty, or
    // count - 1 would wrap around.
    const size_t intervalCount = isLoop ? count : count - 1;
    const float position = progress * float(intervalCount);
    const size_t previous = std::min(size_t(position), count - 1);
    const size_t next = isLoop ? (previous + 1) % count : std::min(previous + 1, count - 1);
    return Interpolate(keyframes[previous], keyframes[next], position - float(previous));
}

void Animator::ApplyPose() {
    const AnimationClip& clip = clips->clips[size_t(state)];
    const float playedLengths = clip.length > 0 ? clipTime / clip.length : 1;
    // 2.25 played lengths give 0.25 in a loop; other clips stop at 1, their last keyframe.
    const float progress = clip.isLoop ? playedLengths - std::floor(playedLengths) : std::min(playedLengths, 1.0f);
    // Eases the fade in and out: 0.25 becomes about 0.16, and 0.5 stays 0.5.
    const float smoothFade = fadeProgress * fadeProgress * (3 - 2 * fadeProgress);

    for (AnimatedObject& animated : animatedObjects) {
        if (!animated.object) continue;
        // An object that this clip doesn't move returns to its rest pose instead of staying where
        // the previous clip left it.
        Vector3 position = animated.restPosition;
        Quaternion rotation = animated.restRotation;
        if (const AnimationClip::Part* keyframes = animated.keyframesOfClip[size_t(state)]) {
            if (!keyframes->positions.empty()) position = InterpolateKeyframes(keyframes->positions, progress, clip.isLoop);
            if (!keyframes->rotations.empty()) rotation = InterpolateKeyframes(keyframes->rotations, progress, clip.isLoop);
        }
        if (smoothFade < 1) {
            position = Lerp(animated.fadeStartPosition, position, smoothFade);
            rotation = Slerp(animated.fadeStartRotation, rotation, smoothFade);
        }
        animated.object->transform.SetLocalPosition(position);
        animated.object->transform.SetLocalRotation(rotation);
    }
}

} // namespace engine
