#include "game/combat/ExplosionLook.h"

#include "engine/render/ColourLayer.h"
#include "engine/time/Tween.h"
#include "game/vehicle/camera/CameraControls.h"

namespace zento {

static float Contribution(ColourLayer& layer) { return layer.look ? layer.look->contribution : 0; }

static void SetContribution(ColourLayer& layer, float contribution) {
    if (layer.look) layer.look->contribution = contribution;
}

static void SetWeight(ColourLayer& layer, float weight) { layer.weight = weight; }

void FlashScreen(Vector3 explosionPosition) {
    const CameraControls* camera = CameraControls::instance;
    if (!camera || !camera->InGameVolumeExplosionProfile) return;
    ColourLayer* layer = camera->InGameVolumeExplosionProfile->Get<ColourLayer>();
    if (!layer) return;
    constexpr float maxDistance = 80; // m
    const float strength = 1 - Distance(camera->transform.Position(), explosionPosition) / maxDistance;
    if (strength <= 0) return;

    // The strength of the tint is the layer's contribution times its weight. The tint fades in while the contribution rises. It fades out
    // while the weight falls.
    Tweens::StopTweensOf(*layer);
    layer->weight = std::max(layer->weight, strength);
    constexpr float contributionRiseTime = 0.3f, contributionFallTime = 1, weightFadeTime = 0.3f; // s
    Sequence flash = TweenSequence(layer);
    flash.Append(TweenTo(*layer, Contribution, SetContribution, 1, contributionRiseTime).Eased(Ease::InOutQuad));
    flash.Append(TweenTo(*layer, Contribution, SetContribution, 0, contributionFallTime).Eased(Ease::InOutQuad));
    flash.Insert(contributionRiseTime, TweenTo(*layer, &ColourLayer::weight, SetWeight, 0, weightFadeTime).Eased(Ease::InOutQuad));
}

} // namespace zento
