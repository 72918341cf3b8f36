/*
 * Loads the logos of sponsors in the background, fades them in within a frame, and builds two
 * short texts for leaderboards. Show() empties the strip and requests the logos; OnLogosLoaded()
 * later fills the pictures and keeps the handles until ReleaseLogos(). Since a reply can arrive
 * after the strip has been cleared, refilled or destroyed, loadNumber tells whether it still
 * belongs to what is shown.
 */
#include "game/menus/TableParts.h"

#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/content/AddressableManager.h"

namespace zento {

static const RegisterComponent<SponsorStrip> sponsorStrip("SponsorStrip");

void SponsorStrip::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("sponsorBorder_Img", sponsorBorder_Img)("sponsersImg", sponsersImg);
}

static void ReleaseHandles(const std::vector<ContentOperation>& handles) {
    if (!AddressableManager::instance) return;
    for (const ContentOperation& handle : handles) AddressableManager::instance->Release(handle);
}

void SponsorStrip::Show(const SponsersData& sponsors) {
    Clear();
    std::vector<std::string> logoKeys;
    for (const std::string& name : sponsors.names)
        if (!name.empty()) logoKeys.push_back(name);
    if (logoKeys.empty()) return;

    // Clear() has already raised loadNumber, so the number captured here is that of this load. The
    // sponsors are copied, because the caller's record may be gone when the logos arrive.
    const auto onLoaded = [self = Ref(this), number = loadNumber, sponsors](bool isSuccess, const LogosByKey& logos,
                                                                            const std::vector<ContentOperation>& handles) {
        if (!isSuccess) return;
        // If the strip is gone or has moved on, nobody else would give these handles back, so they
        // are released here.
        const bool isLatestLoad = self && self->loadNumber == number;
        if (isLatestLoad) self->OnLogosLoaded(sponsors, logos, handles);
        else ReleaseHandles(handles);
    };
    AddressableManager::instance->LoadResourceLocations<Sprite>(logoKeys, onLoaded);
}

void SponsorStrip::OnLogosLoaded(const SponsersData& sponsors, const LogosByKey& logos, const std::vector<ContentOperation>& handles) {
    handler = handles;
    Colour frameColour = Colour::White();
    Colour::Parse(sponsors.color_code, frameColour); // stays white if this isn't a colour
    sponsorBorder_Img->SetColour(frameColour);
    for (size_t i = 0; i < sponsersImg.size(); ++i) {
        const auto logo = i < sponsors.names.size() ? logos.find(sponsors.names[i]) : logos.end();
        const bool hasLogo = logo != logos.end();
        sponsersImg[i]->object.SetActive(hasLogo);
        if (hasLogo) sponsersImg[i]->SetSprite(logo->second);
    }

    // Comes before the strip is activated; otherwise it could appear at full strength before the
    // fade begins.
    SponsorImageResetAlpha();
    object.SetActive(true);
    constexpr float fadeSeconds = 0.25f;
    TweenAlpha(*sponsorBorder_Img, 1, fadeSeconds).InRealTime();
    for (const Ref<Picture>& logo : sponsersImg) TweenAlpha(*logo, 1, fadeSeconds).InRealTime();
}

void SponsorStrip::SponsorImageResetAlpha() {
    if (sponsorBorder_Img) sponsorBorder_Img->SetAlpha(0);
    for (const Ref<Picture>& logo : sponsersImg)
        if (logo) logo->SetAlpha(0);
}

void SponsorStrip::Clear() {
    object.SetActive(false);
    ReleaseLogos();
}

void SponsorStrip::ReleaseLogos() {
    ++loadNumber; // a load that is still running must not show its logos
    // The pictures let go of their sprites before the handles are released, so that none still
    // shows a logo that may be unloaded.
    for (const Ref<Picture>& logo : sponsersImg)
        if (logo) logo->SetSprite(nullptr);
    ReleaseHandles(handler);
    // Without this, the next Clear() or Destroyed() would release the same handles a second time.
    handler.clear();
}

std::string RankText(int rank) { return rank > 0 ? std::to_string(rank) : "-"; }
std::string RemainingTimeText(int seconds, bool hasHours) { return "[REMAINING TIME " + ClockText(seconds, hasHours) + "]"; }

} // namespace zento
