#include "engine/device/Device.h"
#include "engine/render/Renderer.h"
#include "engine/render/SunLight.h"
#include "game/core/FilmQuality.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/ScreensManager.h"
#include "game/vehicle/LandingScreenRotation.h"

#include <algorithm>

namespace zento {

namespace {

// What the picture's size is multiplied by; by the setting `graphics`, from low to high.
struct ResolutionFactors {
    std::array<float, 3> lowEnd, others;
};
constexpr ResolutionFactors inRace{{0.75f, 0.8f, 0.85f}, {0.8f, 0.9f, 0.9f}};
constexpr ResolutionFactors elsewhere{{0.8f, 0.85f, 0.9f}, {0.85f, 1, 1}};

bool isFilm = false;

size_t Step(int setting) { return size_t(std::clamp(setting, 0, 2)); }

} // namespace

void GameManager::OnGraphicsQualityChange() { StartRoutine(SetDelayedQualitySettings()); }

Routine GameManager::SetDelayedQualitySettings() {
    co_await RealSeconds(0.01f); // also while the race is paused
    const UserSettings settings = GameDataManager::instance ? *GameDataManager::instance->userSettings : UserSettings();
    const size_t quality = Step(settings.graphicsQuality);
    Renderer::SetQualityLevel((lowEndDevice ? lowQualityPreset : highQualityPreset)[quality]);
    if (LandingScreenRotation* showroom = camPivot()) showroom->AdjustPostProcessVol(int(quality));

    const ResolutionFactors& factors = ManageScenes::CurrentScene == Scenes::Game_Play ? inRace : elsewhere;
    const float factor = isFilm ? 1 : (lowEndDevice ? factors.lowEnd : factors.others)[Step(int(settings.graphics))];
    Renderer::SetSceneScale(factor); // texts and buttons stay sharp
    if (ScreensManager::instance) ScreensManager::instance->SetSocialFloaterBasedOnScreenResolution(factor);
}

void SetCinematicQuality(bool film) {
    if (std::exchange(isFilm, film) == film) return;
    constexpr float widened = 1.9f;
    SunLight::shadowDistanceScale = film ? widened : 1;
    if (GameManager::instance) GameManager::instance->OnGraphicsQualityChange();
}

void GameManager::DisableExtendedArea() { Device::AllowDrawingIntoCutout(false); }

} // namespace zento
