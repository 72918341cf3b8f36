#include "game/core/audio/MenuSounds.h"

#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffectBGM.h"
#include "game/core/ui/ScreensManager.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<MenuSounds> menuSounds("MenuSounds");

struct MenuSounds::Place {
    ScreenName screen;
    SoundType music;
    BgmPlayOrder order;
    bool hasGarageAmbience = false;
};

// Screens that are not named here belong to the place from which they open.
static constexpr MenuSounds::Place places[] = {
    {ScreenName::LoginScreen, SoundType::LoginScreenBgm, BgmPlayOrder::Random},
    {ScreenName::MainMenu, SoundType::BgmNormal, BgmPlayOrder::Random},
    {ScreenName::Garage_CarSelection, SoundType::GarageBGM, BgmPlayOrder::InOrder, true},
    {ScreenName::GameModesSelectionScreen, SoundType::GarageBGM, BgmPlayOrder::InOrder},
};

static const MenuSounds::Place* FindPlace(ScreenName screen) {
    const auto* found = std::ranges::find(places, screen, &MenuSounds::Place::screen);
    return found == std::end(places) ? nullptr : found;
}

void MenuSounds::Play(ScreenName screen, float fadeSeconds) {
    AudioManager* audio = AudioManager::Instance();
    GameManager* game = GameManager::instance;
    // The menu is only passed on the way to where a link leads, unless it is open already: then the link waits.
    const ScreensManager* screens = ScreensManager::instance;
    const bool isOpen = screens && std::ranges::find(screens->activeScreens, screen) != screens->activeScreens.end();
    const Place* linked = screen == ScreenName::MainMenu && !isOpen ? FindPlace(ScreensManager::deepLinkScreen.first) : nullptr;
    const Place* next = linked ? linked : FindPlace(screen);
    if (!audio || !game || !next || next == place) return;
    if (!place) {
        audio->PlayOnMainMenuSounds(next->music);
        game->FadeOutBgm = audio->bgmGrp.soundEffect();
    } else if (next->music != place->music) {
        audio->bgmGrp.FadeOut(game->FadeOutBgm, fadeSeconds,
                              WhileAlive(audio, Action([audio, next] { audio->bgmGrp.PlayBGM(next->order, false, next->music); })));
    }
    place = next;
    if (game->stopGarageAmbient) game->stopGarageAmbient->StopSource();
    game->stopGarageAmbient = next->hasGarageAmbience ? audio->ambientGrp.RepeatSFX(SoundType::GarageAmbient) : nullptr;
}

void PlayScreenSounds(ScreenName screen, float fadeSeconds) {
    if (MenuSounds* sounds = MenuSounds::instance) sounds->Play(screen, fadeSeconds);
}

} // namespace zento
