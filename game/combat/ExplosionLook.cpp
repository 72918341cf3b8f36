#include "game/combat/ExplosionLook.h"

#include "engine/render/ColourLayer.h"
#include "engine/time/Tween.h"
#include "game/vehicle/CameraControls.h"

namespace zento {

void FlashPicture(Vector3 explosion) {
    const CameraControls* camera = CameraControls::instance;
    ColourLayer* layer = camera && camera->InGameVolumeExplosionProfile ? camera->InGameVolumeExplosionProfile->Get<ColourLayer>() : nullptr;
    constexpr float seenTo = 80; // m
    const float nearness = layer ? 1 - Distance(camera->transform.Position(), explosion) / seenTo : 0;
    if (nearness <= 0) return;
    Tweens::StopOf(*layer);
    layer->weight = std::max(layer->weight, nearness);
    constexpr float flaresUp = 0.3f, coolsDown = 1, vanishes = 0.3f; // s
    Sequence flash = TweenSequence(layer);
    const auto contribution = [layer](float to, float seconds) {
        return TweenTo(
                   *layer, [](ColourLayer& of) { return of.look ? of.look->contribution : 0; },
                   [](ColourLayer& of, float value) {
                       if (of.look) of.look->contribution = value;
                   },
                   to, seconds)
            .Eased(Ease::InOutQuad);
    };
    flash.Append(contribution(1, flaresUp)).Append(contribution(0, coolsDown));
    flash.Insert(flaresUp, TweenTo(
                               *layer, &ColourLayer::weight, [](ColourLayer& of, float value) { of.weight = value; }, 0, vanishes)
                               .Eased(Ease::InOutQuad));
}

} // namespace zento
