/*
 * Runs the friends screen: its tabs, the player search and the chat, which share one panel beside
 * the floating button. OnReceiveMessage() stores the requested tab and places the panel; Show()
 * then raises the event of that tab, and OnClick_Tab() has the list panel load it. A search
 * replaces the list of the tab, and a chat hides the list without closing it. isChatActive and
 * isSearchActive record what is on top, so each way out of the screen undoes them, the chat first.
 * Notifications go to the chat or to the lists, depending on their type.
 */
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
    RejectExtraSpaces(*searchInputField);
    Screen_Base_Anim::Created();
}

void FriendsScreen::OnReceiveMessage(const Parameters& _params) {
    const int lastTab = int(toggles.size()) - 1;
    // A tab that doesn't exist is replaced by the nearest one: with five tabs, 7 becomes 4 and -1
    // becomes 0. Without toggles the range would be invalid, so there has to be at least one.
    deepLinkTabIndex = std::clamp(ParameterAt<int>(_params, 1), 0, lastTab);
    PlacePanelBesideButton(ParameterAt<Vector3>(_params, 0));

    // If the screen is not open yet, Show() opens the tab.
    if (!isActive) return;
    // Close the chat even if the requested tab is already on, because the player would otherwise
    // still see the chat instead of the list.
    if (isChatActive) OnClickChatCloseButton();
    toggles[size_t(deepLinkTabIndex)]->SetIsOn(true);
}

void FriendsScreen::PlacePanelBesideButton(Vector3 buttonPosition) {
    constexpr float distanceFromButton = 70, heightAboveButton = 45, screenMargin = 10; // canvas units
    const UiRect& screenArea = *floaterBGRect->Parent();
    const Vector2 halfPanel = floaterBGRect->Size() / 2;
    const Vector2 button = screenArea.ToLocalPoint({buttonPosition.x, buttonPosition.y});

    // Place the panel on the side of the button where there is more space.
    const float distanceBetweenCentres = halfPanel.x + distanceFromButton;
    // Local coordinates start at the centre of the area, so a negative x is the left half.
    // Example: with a panel 400 wide, the centres are 200 + 70 = 270 apart, and a button at -300
    // puts the panel's centre at -30.
    const float x = button.x + (button.x < 0 ? distanceBetweenCentres : -distanceBetweenCentres);
    // This puts the upper edge of the panel 45 units above the button's position, whatever the
    // height of the panel.
    const float y = button.y + (heightAboveButton - halfPanel.y);

    // Keep the panel on the screen. If it is too big for the screen, centre it.
    const float maxX = std::max(screenArea.Width() / 2 - halfPanel.x - screenMargin, 0.0f);
    const float maxY = std::max(screenArea.Height() / 2 - halfPanel.y - screenMargin, 0.0f);
    floaterBGRect->transform.SetLocalPosition({std::clamp(x, -maxX, maxX), std::clamp(y, -maxY, maxY), 0});
}

bool FriendsScreen::IsPanelOnTheRight() const { return floaterBGRect->transform.LocalPosition().x > 0; }

void FriendsScreen::Show() {
    previousSearchedName.clear();
    GameManager::instance->NotifiCationCLoseAnimation(); // the notification card would cover the tabs
    Screen_Base_Anim::Show();

    // Raise the event even if the tab was already on, so that its list is loaded.
    previousSelectedIndex = -1;
    CustomToggle& tab = *toggles[size_t(deepLinkTabIndex)];
    // Switch the toggle on silently and raise the event by hand, so that it comes exactly once
    // whether or not the toggle was on before. The toggle has to be on first, since OnClick_Tab()
    // ignores a tab that is off.
    tab.SetOnWithoutNotify(true);
    tab.onValueChanged.Raise(true);
}

void FriendsScreen::ShowAgain(ScreenName) {
    // Read this before the object is activated, because it decides between loading the list again
    // and only showing the cache.
    const bool wasHidden = !object.IsActiveSelf();
    object.SetActive(true);
    if (wasHidden) friendsListPanel->Reload(); // Hide() has cleared the lists
    else friendsListPanel->RefreshUI();        // notifications may have changed the list
}

void FriendsScreen::DeviceBack() {
    PlaySfx(SoundType::ButtonClick_Light);
    // Closing the chat activates the list panel, so the search has to be closed after it; the
    // other way round, the panel would be active again.
    if (isChatActive) OnClickChatCloseButton();
    if (isSearchActive) OnClick_Hide_Search();
    else searchInputField->SetText("");
    Screen_Base_Anim::DeviceBack();
}

bool FriendsScreen::CanLeaveWhileLoading() const { return friendsListPanel->IsWaiting() || chatScreen->IsWaiting() || FriendDetails::IsLoadingProfile(); }

void FriendsScreen::Hide(Action OnAnimComplete) {
    FriendDetails::CancelProfileRequest();
    if (isChatActive) OnClickChatCloseButton();
    // Only the search state is reset here. OnClick_Hide_Search() would also close the list panel,
    // whose lists are cleared below anyway.
    if (isSearchActive) ResetSearch();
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
    const bool isSwitchedOn = toggles[size_t(index)]->isOn();
    // The toggle that was switched off can raise the event as well, so only a tab that is on and
    // not yet open continues.
    if (index == previousSelectedIndex || !isSwitchedOn) return;

    friendsListPanel->OnDisable_Custom();
    GameManager::instance->FirebaseLogEvent("zen_social", "tab_index_" + std::to_string(index), "clicked");

    // Move the upper edge of the list down if the search field is above it.
    const bool hasSearchField = index == findFriendsTab;
    constexpr float listTop = -233, listTopBelowSearchField = -298;
    // Only the upper edge moves, by 65 units; the other three edges keep their offsets.
    playersListBGRect->SetOffsets(playersListBGRect->OffsetMin(), {playersListBGRect->OffsetMax().x, hasSearchField ? listTopBelowSearchField : listTop});
    searchFriendsInputFieldObj->SetActive(hasSearchField);
    // The search field is empty now. OnValueChangeInSearchInputField() enables the button again
    // when there is enough text.
    searchButton->SetInteractable(false);
    titleText_->SetText(Titles[size_t(index)]);
    // The cast needs the toggles to be in the order of FriendsListType: tab 1 opens FindFriends
    // and tab 4 opens BlockedList.
    friendsListPanel->OnEnable_Custom(FriendsListType(index));
    previousSelectedIndex = index;
}

void FriendsScreen::OnClick_FindFriends() { toggles[findFriendsTab]->SetIsOn(true); }

// ---- the search ----

void FriendsScreen::RejectExtraSpaces(InputField& field) {
    // Called for a character before it is added at `position`; returning 0 drops it. Example: of "
    // Ann" the first space is dropped and "Ann" remains.
    field.validate = [](const std::u32string& text, int position, char32_t character) -> char32_t {
        constexpr char32_t rejected = 0;
        const bool isSpaceAtStart = character == U' ' && position == 0;
        const bool isExtraSpace = isSpaceAtStart || InputField::IsSecondSpace(text, position, character);
        return isExtraSpace ? rejected : character;
    };
}

void FriendsScreen::OnClick_SearchButton() {
    const std::string text = searchInputField->Text();
    // The results for the same text are already on the screen. ResetSearch() forgets the text, so
    // the same search is possible again after the results were closed.
    if (text.empty() || text == previousSearchedName) return;
    isSearchActive = true;
    // Set the text before opening the list, because opening it sends the first request with this
    // text.
    friendsListPanel->UpdateSearchText(text);
    friendsListPanel->OnEnable_Custom(FriendsListType::SearchList);
    previousSearchedName = text;
    GameManager::instance->FirebaseLogEvent("zen_social", "find_friends", "search_friend");
}

void FriendsScreen::OnValueChangeInSearchInputField() {
    constexpr size_t minLength = 3; // characters
    const std::string text = searchInputField->Text();
    // Count characters and not bytes: "éé" takes four bytes in UTF-8 but has only two characters,
    // so the button stays disabled.
    searchButton->SetInteractable(DecodeUtf8(text).size() >= minLength);

    // When the player clears the input field, show the normal list again instead of the search results.
    if (!isSearchActive || !text.empty()) return;
    // Also resets isSearchActive, so that this method returns early if the text changes again.
    OnClick_Hide_Search();
    friendsListPanel->OnEnable_Custom(FriendsListType::FindFriends);
}

void FriendsScreen::OnClick_Hide_Search() {
    friendsListPanel->OnDisable_Custom();
    ResetSearch();
    // No event is wanted here, because OnValueChangeInSearchInputField() reacts to an empty field
    // by opening a list.
    searchInputField->SetTextWithoutNotify("");
}

void FriendsScreen::ResetSearch() {
    isSearchActive = false;
    previousSearchedName.clear();
}

// ---- chats ----

void FriendsScreen::OnClickChatButton(const FriendInfo& info) {
    // The list is only hidden. Its cache, rows and type stay, so closing the chat brings it back
    // without a request.
    friendsListPanel->object.SetActive(false);
    chatScreen->Show(info);
    isChatActive = true;

    // The player can read the friend's messages in the chat now, so remove their notifications.
    const auto isMessageFromFriend = [userId = info.user_id](const FriendInfo& notification) {
        return notification.user_id == userId && notification.msg_type == Friend_Message_Types::ChatMessage;
    };
    GameManager::instance->DismissNotificationsIf(isMessageFromFriend);
    GameManager::instance->FirebaseLogEvent("zen_social", "player", "chat_friend");
}

void FriendsScreen::OnClickChatCloseButton() {
    isChatActive = false;
    // The panel has to be active before RefreshUI(), which does nothing for an inactive one.
    friendsListPanel->object.SetActive(true);
    chatScreen->Hide();
    friendsListPanel->RefreshUI(); // notifications may have changed the list during the chat
}

// All three conditions are needed, because the chat screen may still hold the ID of a friend whose
// chat was closed.
bool FriendsScreen::IsShowingChatWith(int userId) const { return isActive && isChatActive && chatScreen->FriendId() == userId; }

void FriendsScreen::GetChat(int userId, Friends_ListData<ChatMessageDetails>& chat) const { chatScreen->GetChat(userId, chat); }

// ---- notifications ----

void FriendsScreen::UpdateDataReceivedFromNotification(const FriendInfo& info) {
    const bool isChatMessage = info.msg_type == Friend_Message_Types::ChatMessage;
    // `mine` is 0 because the message was written by the friend. The chat screen gets it even if
    // no chat is open.
    if (isChatMessage) chatScreen->OnReceiveMessageFromFriend(info.user_id, {.m = info.msg, .t = info.t, .mine = 0});
    else friendsListPanel->OnReceiveNotificationUpdateThisScreen(info);
}

void FriendsScreen::UpdateNotificationsCountText(int count) { ShowNotificationsCount(count, *notificationsCountBGObj, *notificationsCountText); }

void FriendsScreen::Activated() {
    GameManager& game = *GameManager::instance;
    // The listener only hears of later changes, so the current count has to be set once by hand.
    UpdateNotificationsCountText(game.FriendNotiCount());
    game.OnFriendNotificationCountChange.Add(this, &FriendsScreen::UpdateNotificationsCountText);
    MySocketManager::instance->socialRegister.Add(this, &FriendsScreen::OnSocialConnectionChange);
}

void FriendsScreen::Deactivated() {
    // When the game shuts down, the managers may be gone before this screen, so both pointers are
    // tested.
    if (GameManager::instance) GameManager::instance->OnFriendNotificationCountChange.Remove(this);
    if (MySocketManager::instance) MySocketManager::instance->socialRegister.Remove(this);
}

// Notifications that were sent while the connection was lost are missing, so load the lists and chats again.
void FriendsScreen::OnSocialConnectionChange(bool isConnected) {
    if (!isConnected) return;
    // If a chat is open, the list is updated behind it and stays hidden.
    friendsListPanel->Reload();
    chatScreen->ReloadAfterReconnect();
}

} // namespace zento
