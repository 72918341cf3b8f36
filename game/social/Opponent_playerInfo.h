#pragma once
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/multiplayer/FriendRecords.h"

namespace zento {

class CustomButton;
class CustomToggle;
class IFriendDetails;

// What a player tells of another one.
struct Report {
    std::string opp_Token; // of the racer, from the race's result
    int user_id = 0;
    std::string race_Id, report_Msg, report_Type; // types: "1" cheating, "2" griefing, or "1,2"
    std::string ToJs() const;                     // about a racer
    std::string ToJs_2() const;                   // about somebody from a list of friends
};

// Another player's card, with what can be done: to be friends, to block, and to report. It opens from the result of a race,
// and then asks for all of that itself, or from a row of friends, which does it for the card.
class Opponent_playerInfo : public Screen_Base_Anim {
public:
    OpponentProfileInfo info;
    bool isResult = false;

    void CacheProfileInfoDetails(const OpponentProfileInfo& profile, std::shared_ptr<IFriendDetails> detailsScript); // of the row, or none
    void UpdateStatus(int userId, FriendConnectionStatus status, int isBlocked);

    void ShowPlayerContentPanel();
    void ShowReportContentPanel();
    void OnSaveButtonClick();
    void OnClick_FriendConnectionButton();
    void OnClick_Block_Or_Unblock();

    void Created() override;
    void Show() override;
    void Describe(Fields& fields) override;

private:
    void UpdatePlayerInfo();
    void LoadPicture();
    void UpdateButtonsUI();
    void SetStatus(FriendConnectionStatus status, int isBlocked);
    bool Shows(int userId) const { return isActive && info.user_id == userId; } // an answer may come too late

    void ShowPanel(bool isReport);
    void SendToBackend(const Report& report);
    void SendToFriendsServer(const Report& report);
    void SetAsReported();

    Action OfferAgain(Action retry); // when a request brings no answer
    void Ask(const char* event, FriendConnectionStatus statusAfter);
    void Block();
    void Unblock();

    std::shared_ptr<IFriendDetails> friendDetailsScript; // of the row that it was opened from
    std::string cheetingType = "1";
    Ref<CustomToggle> cheetingToggle, grefingToggle;
    Ref<InputField> report_Msg;
    Ref<CustomButton> reportBtn, reportSendBtn, blockBtn, friendConnectionBtn, closeBtn;
    Ref<Label> friend_ConnectionStatusText, block_or_unblockButtonText, titletxt, nameText, levelText, leagueText, winsText, winRatioText;
    Ref<Picture> playerPic, badge_Img;
    Ref<SceneObject> Playercontent, reportContent;
};

} // namespace zento
