/*
 * Fills a card with the texts of a map and loads its picture while the card is shown. Init derives
 * the content key from the map's number but doesn't load anything; Activated starts LoadPicture,
 * and Deactivated stops it. The loaded picture is held in handler until the next load or Clear.
 */
#include "game/garage/TrackReference_Container.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<TrackReference_Container> trackReference("TrackReference_Container");

void TrackReference_Container::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("defaultBG_Image", defaultBG_Image)("trackBG_Image", trackBG_Image)("trackName_Text", trackName_Text)("trackType_Text", trackType_Text);
    fields("trackTime_Text", trackTime_Text)("trackEarnedUT_Text", trackEarnedUT_Text)("trackRacesHeld_Text", trackRacesHeld_Text);
    fields("trackCount_Text", trackCount_Text);
    fields.Property(
        "mapData", [this] { return mapData ? *mapData : MapDetails(); }, [this](const MapDetails& map) { mapData = std::make_shared<const MapDetails>(map); });
}

// The map must not be null, because it is read at once.
void TrackReference_Container::Init(std::shared_ptr<const MapDetails> map) {
    mapData = std::move(map);
    const MapAttributes& attributes = mapData->mapAttributes;
    trackName_Text->SetText(attributes.name);
    trackType_Text->SetText(attributes.type);
    trackTime_Text->SetText(attributes.time);
    trackEarnedUT_Text->SetText(std::to_string(attributes.earned));
    trackRacesHeld_Text->SetText(std::to_string(attributes.races_held));
    trackCount_Text->SetText(std::to_string(attributes.qty));
    keyName = "Map_" + std::to_string(mapData->map_id);
}

void TrackReference_Container::Activated() {
    // The map can also be set through the "mapData" property, which doesn't call Init. An empty
    // key shows that the texts are still to be filled in.
    if (mapData && keyName.empty()) Init(mapData);
    pictureLoading.Stop();
    retryAttempt = 0;
    pictureLoading = StartRoutine(LoadPicture());
}
void TrackReference_Container::Deactivated() { pictureLoading.Stop(); }

Routine TrackReference_Container::LoadPicture() {
    constexpr float firstDelay = 0.1f;     // seconds
    constexpr float retryAttemptDelay = 2; // seconds
    constexpr int maxRetries = 3;
    // The key is read only after this delay, so an Init shortly after the activation still counts.
    co_await RealSeconds(firstDelay);
    while (!keyName.empty()) {
        handler.Release();
        handler = AddressableManager::instance->LoadAssetHandler<Sprite>(keyName);
        co_await handler;
        if (handler.HasSucceeded()) {
            trackBG_Image->SetSprite(handler.Result());
            co_return;
        }
        // The first attempt and 3 retries make 4 attempts in all before the error is shown.
        if (retryAttempt == maxRetries) {
            GameManager::instance->ShowAddressableException("Make sure you have proper internet and enough available space");
            co_return;
        }
        ++retryAttempt;
        co_await RealSeconds(retryAttemptDelay);
    }
}

void TrackReference_Container::Clear() {
    pictureLoading.Stop();
    retryAttempt = 0;
    keyName.clear();
    mapData = nullptr;
    // The card has to stop using the loaded picture before the handle to it is released.
    trackBG_Image->SetSprite(defaultBG_Image.value);
    handler.Release();
    handler = {};
}

} // namespace zento
