#include "game/social/FriendsScreen.h"

#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiRect.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/social/ChatScreen.h"
#include "game/social/FriendDetails.h"
#include "game/social/NotificationsCount.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<FriendsScreen> friendsScreen("FriendsScreen");

void FriendsScreen::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("toggles", toggles)("friendsListPanel", friendsListPanel)("chatScreen", chatScreen);
    fields("searchFriendsInputFieldObj", searchFriendsInputFieldObj)("searchInputField", searchInputField)("searchButton", searchButton);
    fields("titleText_", titleText_)("playersListBGRect", playersListBGRect)("floaterBGRect", floaterBGRect);
    fields("notificationsCountText", notificationsCountText)("notificationsCountBGObj", notificationsCountBGObj);
    fields.Operation("OnClick_Tab", &FriendsScreen::OnClick_Tab, this);
    fields.Operation("OnClick_FindFriends", &FriendsScreen::OnClick_FindFriends, this);
    fields.Operation("OnClick_SearchButton", &FriendsScreen::OnClick_SearchButton, this);
    fields.Operation("OnValueChangeInSearchInputField", &FriendsScreen::OnValueChangeInSearchInputField, this);
    fields.Operation("OnClick_Hide_Search", &FriendsScreen::OnClick_Hide_Search, this);
    fields.Operation("OnClickChatCloseButton", &FriendsScreen::OnClickChatCloseButton, this);
}

// ---- opening and closing ----

void FriendsScreen::Created() {
    RemoveSpaces(*searchInputField);
    Screen_Base_Anim::Created();
}

void FriendsScreen::OnReceiveMessage(const Parameters& _params) {
    deepLinkTabIndex = std::clamp(ParameterAt<int>(_params, 1), 0, int(toggles.size()) - 1);
    PlaceBeside(ParameterAt<Vector3>(_params, 0));
    if (!isActive) return;
    if (isChatActive) OnClickChatCloseButton();
    toggles[size_t(deepLinkTabIndex)]->SetIsOn(true);
}

void FriendsScreen::PlaceBeside(Vector3 icon) {
    constexpr float toTheSide = 70, above = 45, edge = 10;
    const UiRect& room = *floaterBGRect->Parent();
    const Vector2 half = floaterBGRect->Size() / 2;
    const auto within = [](float place, float limit) { return std::clamp(place, -std::max(limit, 0.0f), std::max(limit, 0.0f)); };
    Vector2 place = room.ToLocalPoint({icon.x, icon.y});
    place.x += place.x < 0 ? half.x + toTheSide : -(half.x + toTheSide);
    place.y += above - half.y;
    place = {within(place.x, room.Width() / 2 - half.x - edge), within(place.y, room.Height() / 2 - half.y - edge)};
    floaterBGRect->transform.SetLocalPosition({place.x, place.y, 0});
}

bool FriendsScreen::IsPanelOnTheRight() const { return floaterBGRect->transform.LocalPosition().x > 0; }

void FriendsScreen::Show() {
    previousSearchedName.clear();
    GameManager::instance->NotifiCationCLoseAnimation(); // it would cover the tabs
    Screen_Base_Anim::Show();
    previousSelectedIndex = -1;
    CustomToggle& tab = *toggles[size_t(deepLinkTabIndex)];
    tab.SetOnWithoutNotify(true);
    tab.onValueChanged.Raise(true);
}

void FriendsScreen::ShowAgain(ScreenName) {
    const bool wasHidden = !object.IsActiveSelf(); // its lists are forgotten then
    object.SetActive(true);
    if (wasHidden) friendsListPanel->Reload();
    else friendsListPanel->RefreshUI(); // with what has come meanwhile
}

void FriendsScreen::DeviceBack() {
    PlaySfx(SoundType::ButtonClick_Light);
    if (isChatActive) OnClickChatCloseButton();
    if (isSearchActive) OnClick_Hide_Search();
    else searchInputField->SetText("");
    Screen_Base_Anim::DeviceBack();
}

bool FriendsScreen::CanLeaveWhileLoading() const { return friendsListPanel->IsWaiting() || chatScreen->IsWaiting() || FriendDetails::IsLoadingProfile(); }

void FriendsScreen::Hide(Action OnAnimComplete) {
    FriendDetails::CancelProfileRequest();
    if (isChatActive) OnClickChatCloseButton();
    if (isSearchActive) EndSearch();
    else searchInputField->SetText("");
    friendsListPanel->Clear();
    chatScreen->Clear();
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));
}

// ---- tabs ----

void FriendsScreen::OnClick_Tab(int index) {
    if (isChatActive) OnClickChatCloseButton();
    if (isSearchActive) OnClick_Hide_Search();
    else searchInputField->SetTextWithoutNotify("");
    if (index == previousSelectedIndex || !toggles[size_t(index)]->isOn()) return;

    friendsListPanel->OnDisable_Custom();
    GameManager::instance->FirebaseLogEvent("zen_social", "tab_index_" + std::to_string(index), "clicked");
    const bool hasSearch = index == findFriends;
    constexpr float below = -233, belowSearch = -298;
    playersListBGRect->SetOffsets(playersListBGRect->OffsetMin(), {playersListBGRect->OffsetMax().x, hasSearch ? belowSearch : below});
    searchFriendsInputFieldObj->SetActive(hasSearch);
    searchButton->SetInteractable(false);
    titleText_->SetText(Titles[size_t(index)]);
    friendsListPanel->OnEnable_Custom(FriendsListType(index));
    previousSelectedIndex = index;
}

void FriendsScreen::OnClick_FindFriends() { toggles[findFriends]->SetIsOn(true); }

// ---- the search ----

void FriendsScreen::RemoveSpaces(InputField& field) {
    field.validate = [](const std::u32string& text, int position, char32_t character) -> char32_t {
        const bool isFirstSpace = character == U' ' && position == 0;
        return isFirstSpace || InputField::IsSecondSpace(text, position, character) ? 0 : character;
    };
}

void FriendsScreen::OnClick_SearchButton() {
    const std::string text = searchInputField->Text();
    if (text.empty() || text == previousSearchedName) return;
    isSearchActive = true;
    friendsListPanel->UpdateSearchText(text);
    friendsListPanel->OnEnable_Custom(FriendsListType::SearchList);
    previousSearchedName = text;
    GameManager::instance->FirebaseLogEvent("zen_social", "find_friends", "search_friend");
}

void FriendsScreen::OnValueChangeInSearchInputField() {
    constexpr size_t shortest = 3;
    const std::string text = searchInputField->Text();
    searchButton->SetInteractable(DecodeUtf8(text).size() >= shortest);
    if (!isSearchActive || !text.empty()) return;
    OnClick_Hide_Search();
    friendsListPanel->OnEnable_Custom(FriendsListType::FindFriends);
}

void FriendsScreen::OnClick_Hide_Search() {
    friendsListPanel->OnDisable_Custom();
    EndSearch();
    searchInputField->SetTextWithoutNotify("");
}

void FriendsScreen::EndSearch() {
    isSearchActive = false;
    previousSearchedName.clear();
}

// ---- chats ----

void FriendsScreen::OnClickChatButton(const FriendInfo& info) {
    friendsListPanel->object.SetActive(false);
    chatScreen->Show(info);
    isChatActive = true;
    const auto isRead = [userId = info.user_id](const FriendInfo& news) {
        return news.user_id == userId && news.msg_type == Friend_Message_Types::ChatMessage;
    };
    GameManager::instance->DismissNotificationsIf(isRead);
    GameManager::instance->FirebaseLogEvent("zen_social", "player", "chat_friend");
}

void FriendsScreen::OnClickChatCloseButton() {
    isChatActive = false;
    friendsListPanel->object.SetActive(true);
    chatScreen->Hide();
    friendsListPanel->RefreshUI(); // with what has come meanwhile
}

bool FriendsScreen::IsShowingChatWith(int userId) const { return isActive && isChatActive && chatScreen->Friend() == userId; }

void FriendsScreen::GetChat(int userId, Friends_ListData<ChatMessageDetails>& chat) const { chatScreen->GetChat(userId, chat); }

// ---- news ----

void FriendsScreen::UpdateDataReceivedFromNotification(const FriendInfo& info) {
    if (info.msg_type == Friend_Message_Types::ChatMessage) chatScreen->OnReceiveMessageFromFriend(info.user_id, {info.msg, info.t, 0});
    else friendsListPanel->OnReceiveNotificationUpdateThisScreen(info);
}

void FriendsScreen::UpdateNotificationsCountText(int count) { ShowNotificationsCount(count, *notificationsCountBGObj, *notificationsCountText); }

void FriendsScreen::Activated() {
    GameManager& game = *GameManager::instance;
    UpdateNotificationsCountText(game.FriendNotiCount());
    game.OnFriendNotificationCountChange.Add(this, &FriendsScreen::UpdateNotificationsCountText);
    MySocketManager::instance->socialRegister.Add(this, &FriendsScreen::OnSocialConnectionChange);
}

void FriendsScreen::Deactivated() {
    if (GameManager::instance) GameManager::instance->OnFriendNotificationCountChange.Remove(this);
    if (MySocketManager::instance) MySocketManager::instance->socialRegister.Remove(this);
}

// News that came while the line was lost are known to the server alone.
void FriendsScreen::OnSocialConnectionChange(bool isConnected) {
    if (!isConnected) return;
    friendsListPanel->Reload();
    chatScreen->Reload();
}

} // namespace zento
