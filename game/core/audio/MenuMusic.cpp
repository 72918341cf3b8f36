/*
 * Fades out the current menu music and then starts another list of tracks.
 */
#include "game/core/audio/MenuMusic.h"

#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffectBGM.h"

namespace zento {

void ChangeMusic(BgmPlayOrder order, SoundType type, float fadeSeconds) {
    AudioManager* audio = AudioManager::Instance();
    if (!audio || !GameManager::instance) return;
    audio->bgmGrp.FadeOut(GameManager::instance->FadeOutBgm, fadeSeconds, [order, type] {
        // Looked up again, because either object may be gone when the fade ends.
        AudioManager* there = AudioManager::Instance();
        if (!there || !GameManager::instance) return;
        there->bgmGrp.PlayBGM(order, false, type);
        // The next call fades out this player.
        GameManager::instance->FadeOutBgm = there->bgmGrp.soundEffect();
    });
}

} // namespace zento
