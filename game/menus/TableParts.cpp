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

void SponsorStrip::Show(const SponsersData& sponsors) {
    Clear();
    std::vector<std::string> keys;
    std::ranges::copy_if(sponsors.names, std::back_inserter(keys), [](const std::string& name) { return !name.empty(); });
    if (keys.empty()) return;
    using Logos = std::map<std::string, SpriteAsset>;
    using Handles = std::vector<ContentOperation>;
    AddressableManager::instance->LoadResourceLocations<Sprite>(
        keys, [self = Ref(this), wanted = loading, sponsors](bool isSuccess, const Logos& logos, const Handles& handles) {
            if (!isSuccess) return;
            if (self && self->loading == wanted) {
                self->handler = handles;
                return self->Fill(sponsors, logos);
            }
            for (const ContentOperation& handle : handles) AddressableManager::instance->Release(handle);
        });
}

void SponsorStrip::Fill(const SponsersData& sponsors, const std::map<std::string, SpriteAsset>& logos) {
    Colour border = Colour::White();
    Colour::Parse(sponsors.color_code, border);
    sponsorBorder_Img->SetColour(border);
    for (size_t i = 0; i < sponsersImg.size(); ++i) {
        const auto logo = i < sponsors.names.size() ? logos.find(sponsors.names[i]) : logos.end();
        sponsersImg[i]->object.SetActive(logo != logos.end());
        if (logo != logos.end()) sponsersImg[i]->SetSprite(logo->second);
    }
    SponsorImageResetAlpha();
    object.SetActive(true);
    constexpr float fade = 0.25f; // s
    TweenAlpha(*sponsorBorder_Img, 1, fade).InRealTime();
    for (const Ref<Picture>& logo : sponsersImg) TweenAlpha(*logo, 1, fade).InRealTime();
}

void SponsorStrip::SponsorImageResetAlpha() {
    if (sponsorBorder_Img) sponsorBorder_Img->SetAlpha(0);
    for (const Ref<Picture>& logo : sponsersImg)
        if (logo) logo->SetAlpha(0);
}

void SponsorStrip::Clear() {
    object.SetActive(false);
    Release();
}

void SponsorStrip::Release() {
    ++loading;
    for (const Ref<Picture>& logo : sponsersImg)
        if (logo) logo->SetSprite(nullptr);
    for (const ContentOperation& handle : std::exchange(handler, {}))
        if (AddressableManager::instance) AddressableManager::instance->Release(handle);
}

std::string RankText(int rank) { return rank > 0 ? std::to_string(rank) : "-"; }
std::string RemainingTimeText(int seconds, bool hasHours) { return "[REMAINING TIME " + ClockText(seconds, hasHours) + "]"; }

} // namespace zento
