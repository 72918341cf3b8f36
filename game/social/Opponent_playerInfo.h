#pragma once
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/multiplayer/FriendRecords.h"

namespace zento {

class CustomButton;
class CustomToggle;
class IFriendDetails;

// A report about the behaviour of another player.
struct Report {
    std::string opp_Token; // identifies a racer; comes with the result of the race
    int user_id = 0;
    std::string race_Id, report_Msg;
    std::string report_Type;    // "1": cheating, "2": griefing, "1,2": both
    std::string ToJs() const;   // the text for a report from the race result
    std::string ToJs_2() const; // the text for a report from the friends screen
};

// The profile of another player, with buttons for friend requests, blocking and reporting. It opens from the race result or from a row in the
// friends screen. In the friends screen, the row sends the requests for friends and blocking. After a race, this class sends them itself.
class Opponent_playerInfo : public Screen_Base_Anim {
public:
    OpponentProfileInfo info;
    bool isResult = false; // true if the profile was opened from the race result

    // Call this before the screen is shown. `detailsScript` is null if the profile is opened from the race result.
    void CacheProfileInfoDetails(const OpponentProfileInfo& profile, std::shared_ptr<IFriendDetails> detailsScript);
    void UpdateStatus(int userId, FriendConnectionStatus status, int isBlocked);

    void ShowPlayerContentPanel();
    void ShowReportContentPanel();
    void OnSaveButtonClick(); // sends the report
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
    // Replies can arrive late. Call this to check that the player is still looking at the same profile.
    bool IsShowing(int userId) const { return isActive && info.user_id == userId; }

    enum class Panel { Profile, Report };
    void ShowPanel(Panel panel);
    void SendToBackend(const Report& report);
    void SendToFriendsServer(const Report& report);
    void SetAsReported();

    // Returns a callback for a failed request. The callback lets the player choose to call `retry`.
    Action OfferRetryOnFailure(Action retry);
    void RequestStatusChange(const char* event, FriendConnectionStatus newStatus);
    void Block();
    void Unblock();

    std::shared_ptr<IFriendDetails> friendDetailsScript; // the row that opened the profile; null after a race
    std::string cheetingType = "1";                      // see Report::report_Type
    Ref<CustomToggle> cheetingToggle, grefingToggle;
    Ref<InputField> report_Msg;
    Ref<CustomButton> reportBtn, reportSendBtn, blockBtn, friendConnectionBtn, closeBtn;
    Ref<Label> friend_ConnectionStatusText, block_or_unblockButtonText, titletxt, nameText, levelText, leagueText, winsText, winRatioText;
    Ref<Picture> playerPic, badge_Img;
    Ref<SceneObject> Playercontent, reportContent;
};

} // namespace zento
