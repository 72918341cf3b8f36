#include "engine/math/Random.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffectBGM.h"

namespace zento {

void BGMGroupMixer::Describe(Fields& fields) {
    BaseGroupMixer::Describe(fields);
    fields("transitionMode", transitionMode)("transitionDelay", transitionDelay)("fadeDuration", fadeDuration);
}

void BGMGroupMixer::Init() {
    BaseGroupMixer::Init();
    AudioManager* manager = AudioManager::Instance();
    SceneObject& object = World::CreateObject("BackgroundAudio", parentGO ? parentGO.Get() : manager ? &manager->object : nullptr);
    AudioSource& source = object.Add<AudioSource>();
    SetSouceToThis(source);
    source.rolloff = Rolloff::Linear;
    player = &object.Add<SoundEffectBGM>();
    player->SetAudioSource(&source);

    const std::pair<SoundType, Tracks*> lists[] = {{SoundType::BgmNormal, &audioNonGamingList},
                                                   {SoundType::BgmGamePlay, &audioInGamingList},
                                                   {SoundType::GarageBGM, &audioIngarageList},
                                                   {SoundType::LoginScreenBgm, &audioInLoginScreenList}};
    for (const auto& [type, list] : lists) {
        list->clear();
        for (const auto& data : audioDataList)
            if (data->enableAudioData && data->soundType == type) list->push_back(data);
    }
    isGamePlayBGM = false;
}

void BGMGroupMixer::OnToggleChanged(bool on) {
    if (on) Resume();
    else Pause();
}

void BGMGroupMixer::PlayBGM(BgmPlayOrder order, bool isGamePlay, SoundType sound_type) {
    fade.Stop();
    nextClip = -1;
    playOrder = order;
    isGamePlayBGM = isGamePlay;
    if (!player) return;
    player->StopSource();
    player->audioSource->mute = false;
    PlayNext(sound_type);
}

void BGMGroupMixer::PlayNext(SoundType type) {
    const auto data = GetAudioClip(type);
    if (!data || !player) return;
    if (!IsOn()) player->musicPaused = true; // it begins when music is switched on
    player->PlaySource(
        data, [this, type](SoundEffect&) { PlayNext(type); }, true);
}

std::shared_ptr<const AudioData> BGMGroupMixer::GetAudioClip(SoundType type) {
    const Tracks none;
    const Tracks& list = isGamePlayBGM                       ? audioInGamingList
                         : type == SoundType::LoginScreenBgm ? audioInLoginScreenList
                         : type == SoundType::GarageBGM      ? audioIngarageList
                         : type == SoundType::BgmNormal      ? audioNonGamingList
                                                             : none;
    const int count = int(list.size());
    if (count == 0) return nullptr;
    switch (playOrder) {
    case BgmPlayOrder::Random: {
        const int previous = nextClip;
        if (count == 1) nextClip = 0;
        else do
                nextClip = Random::Range(0, count);
            while (nextClip == previous);
        break;
    }
    case BgmPlayOrder::InOrder: nextClip = (nextClip + 1) % count; break;
    case BgmPlayOrder::Reverse: nextClip = (nextClip + count - 1) % count; break;
    }
    AudioData& next = *list[size_t(nextClip)];
    next.transitionMode = transitionMode;
    next.transitionDelay = transitionDelay;
    next.fadeDuration = fadeDuration;
    return list[size_t(nextClip)];
}

void BGMGroupMixer::FadeOut(SoundEffect* playing, float seconds, Action then) {
    fade.Stop();
    if (!playing || !playing->audioSource || !playing->audioSource->IsPlaying()) return then();
    AudioSource& source = *playing->audioSource;
    const float rest = playing->currentData ? source.volume / playing->currentData->volumeScale : 1; // of a fade that goes on
    fade = TweenBetween(
               source.volume, 0.0f, seconds * rest, [&source](float volume) { source.volume = volume; }, &source)
               .Then(std::move(then));
}

void BGMGroupMixer::Stop() {
    fade.Stop();
    if (player) player->StopSource();
}

void BGMGroupMixer::Pause() {
    if (player) player->ToggleAudioPause(true);
}

void BGMGroupMixer::Resume() {
    if (player) player->ToggleAudioPause(false);
}

} // namespace zento
