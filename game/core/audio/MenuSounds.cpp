#include "game/core/audio/MenuSounds.h"

#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffectBGM.h"
#include "game/core/ui/ScreensManager.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<MenuSounds> menuSounds("MenuSounds");

struct ScreenSounds {
    ScreenName screen;
    SoundType music;
    BgmPlayOrder playOrder;
    bool hasGarageNoise = false;
};

// All other screens have no sounds of their own. When they open, the current sounds continue.
static constexpr ScreenSounds screensWithSounds[] = {
    {ScreenName::LoginScreen, SoundType::LoginScreenBgm, BgmPlayOrder::Random},
    {ScreenName::MainMenu, SoundType::BgmNormal, BgmPlayOrder::Random},
    {ScreenName::Garage_CarSelection, SoundType::GarageBGM, BgmPlayOrder::InOrder, true},
    {ScreenName::GameModesSelectionScreen, SoundType::GarageBGM, BgmPlayOrder::InOrder},
};

static const ScreenSounds* FindSoundsOf(ScreenName screen) {
    const auto* found = std::ranges::find(screensWithSounds, screen, &ScreenSounds::screen);
    return found == std::end(screensWithSounds) ? nullptr : found;
}

// Returns the sounds of the screen. If a link is about to open another screen, the main menu only appears for a moment. In this case, returns the sounds of
// the linked screen.
static const ScreenSounds* FindSoundsToPlay(ScreenName screen) {
    const ScreensManager* screens = ScreensManager::instance;
    const bool isOpen = screens && std::ranges::find(screens->activeScreens, screen) != screens->activeScreens.end();
    const bool canLeadToLinkedScreen = screen == ScreenName::MainMenu && !isOpen;
    const ScreenSounds* linkedScreenSounds = canLeadToLinkedScreen ? FindSoundsOf(ScreensManager::deepLinkScreen.first) : nullptr;
    return linkedScreenSounds ? linkedScreenSounds : FindSoundsOf(screen);
}

void MenuSounds::Play(ScreenName screen, float fadeSeconds) {
    AudioManager* audio = AudioManager::Instance();
    GameManager* game = GameManager::instance;
    const ScreenSounds* sounds = FindSoundsToPlay(screen);
    if (!audio || !game || !sounds || sounds == currentSounds) return;

    const bool isMusicStopped = !currentSounds;
    if (isMusicStopped) {
        audio->PlayOnMainMenuSounds(sounds->music);
        game->FadeOutBgm = audio->bgmGrp.soundEffect();
    } else if (sounds->music != currentSounds->music) {
        const Action playMusic = [audio, sounds] { audio->bgmGrp.PlayBGM(sounds->playOrder, false, sounds->music); };
        audio->bgmGrp.FadeOut(game->FadeOutBgm, fadeSeconds, WhileAlive(audio, playMusic));
    }
    currentSounds = sounds; // after PlayOnMainMenuSounds(), which resets currentSounds

    if (game->stopGarageAmbient) game->stopGarageAmbient->StopSource();
    game->stopGarageAmbient = sounds->hasGarageNoise ? audio->ambientGrp.RepeatSFX(SoundType::GarageAmbient) : nullptr;
}

void PlayScreenSounds(ScreenName screen, float fadeSeconds) {
    if (MenuSounds* sounds = MenuSounds::instance) sounds->Play(screen, fadeSeconds);
}

} // namespace zento
