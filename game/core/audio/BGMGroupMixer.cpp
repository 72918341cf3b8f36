/*
 * Plays music through a single player, which takes its tracks from one of four lists. Init()
 * creates the player and fills the lists; until then, PlayBGM() has nothing to play with and
 * returns early. PlayBGM() starts a list, and the end of each track then starts the next one. The
 * choice of track depends on nextClip, playOrder and isGamePlayBGM, so switch to another list
 * through PlayBGM(), which sets all three.
 */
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
    SceneObject* parent = parentGO;
    if (!parent && manager) parent = &manager->object;
    SceneObject& playerObject = World::CreateObject("BackgroundAudio", parent);
    AudioSource& source = playerObject.Add<AudioSource>();
    SetSouceToThis(source);
    source.rolloff = Rolloff::Linear;
    musicPlayer = &playerObject.Add<SoundEffectBGM>();
    musicPlayer->SetAudioSource(&source);

    // The lists share their AudioData objects with audioDataList. They are filled only here, so a
    // later SetAudioCollection() doesn't change which tracks are played.
    const std::pair<SoundType, Tracks*> lists[] = {{SoundType::BgmNormal, &audioNonGamingList},
                                                   {SoundType::BgmGamePlay, &audioInGamingList},
                                                   {SoundType::GarageBGM, &audioIngarageList},
                                                   {SoundType::LoginScreenBgm, &audioInLoginScreenList}};
    for (const auto& [type, tracks] : lists) {
        tracks->clear();
        for (const auto& data : audioDataList)
            if (data->enableAudioData && data->soundType == type) tracks->push_back(data);
    }
    isGamePlayBGM = false;
}

void BGMGroupMixer::OnToggleChanged(bool newIsOn) {
    if (newIsOn) Resume();
    else Pause();
}

// ---- playing tracks ----

void BGMGroupMixer::PlayBGM(BgmPlayOrder order, bool isGamePlay, SoundType sound_type) {
    // A fade that is still running would lower the volume of the new track too.
    fade.Stop();
    // From -1, playing in order starts at index 0, and a random choice excludes no track.
    nextClip = -1;
    playOrder = order;
    isGamePlayBGM = isGamePlay;
    if (!musicPlayer) return;
    musicPlayer->StopSource();
    musicPlayer->audioSource->mute = false;
    PlayNextTrack(sound_type);
}

// Passes itself on as the callback for the end of the track, with the same type, so the music
// stays in one list. The chain ends when GetAudioClip() returns null.
void BGMGroupMixer::PlayNextTrack(SoundType type) {
    const auto track = GetAudioClip(type);
    if (!track || !musicPlayer) return;
    if (!IsOn()) musicPlayer->musicPaused = true; // the track starts when the player switches the music on
    const auto onTrackEnded = [this, type](SoundEffect&) { PlayNextTrack(type); };
    const bool playsImmediately = true;
    musicPlayer->PlaySource(track, onTrackEnded, playsImmediately);
}

// While the tracks for races are selected, the type is ignored. Otherwise, a type without a case,
// such as BgmGamePlay, gives an empty list and no track starts. The empty list is static because a
// reference to it is returned.
const BGMGroupMixer::Tracks& BGMGroupMixer::TracksFor(SoundType type) const {
    static const Tracks noTracks;
    if (isGamePlayBGM) return audioInGamingList;
    switch (type) {
    case SoundType::LoginScreenBgm: return audioInLoginScreenList;
    case SoundType::GarageBGM: return audioIngarageList;
    case SoundType::BgmNormal: return audioNonGamingList;
    default: return noTracks;
    }
}

int BGMGroupMixer::NextTrackIndex(int trackCount) const {
    // With 3 tracks, the index goes 0, 1, 2 and then back to 0.
    if (playOrder == BgmPlayOrder::InOrder) return (nextClip + 1) % trackCount;
    if (playOrder == BgmPlayOrder::Reverse) return (nextClip + trackCount - 1) % trackCount;
    // With a single track, the loop below would never end once nextClip is 0.
    if (trackCount == 1) return 0;
    int randomIndex = nextClip;
    while (randomIndex == nextClip) randomIndex = Random::Range(0, trackCount); // never play the same track twice in a row
    return randomIndex;
}

std::shared_ptr<const AudioData> BGMGroupMixer::GetAudioClip(SoundType type) {
    const Tracks& tracks = TracksFor(type);
    if (tracks.empty()) return nullptr;
    nextClip = NextTrackIndex(int(tracks.size()));
    const std::shared_ptr<AudioData> track = tracks[size_t(nextClip)];
    // This changes the group's own copy of the data, not the entry in the collection asset.
    track->transitionMode = transitionMode;
    track->transitionDelay = transitionDelay;
    track->fadeDuration = fadeDuration;
    return track;
}

// ---- stopping and pausing ----

void BGMGroupMixer::FadeOut(SoundEffect* sound, float seconds, Action onFaded) {
    fade.Stop();
    const bool isPlaying = sound && sound->audioSource && sound->audioSource->IsPlaying();
    if (!isPlaying) return onFaded();
    AudioSource& source = *sound->audioSource;
    // If an earlier fade was interrupted, the volume is already lower and the fade takes less time.
    const float remainingShare = sound->currentData ? source.volume / sound->currentData->volumeScale : 1;
    const auto setVolume = [&source](float volume) { source.volume = volume; };
    // Example: if seconds is 2.5, volumeScale is 0.8 and the volume is still 0.4, the share is 0.5
    // and the fade takes 1.25 seconds.
    fade = TweenBetween(source.volume, 0.0f, seconds * remainingShare, setVolume, &source).Then(std::move(onFaded));
}

void BGMGroupMixer::Stop() {
    fade.Stop();
    if (musicPlayer) musicPlayer->StopSource();
}

void BGMGroupMixer::Pause() {
    if (musicPlayer) musicPlayer->ToggleAudioPause(true);
}

void BGMGroupMixer::Resume() {
    if (musicPlayer) musicPlayer->ToggleAudioPause(false);
}

} // namespace zento
