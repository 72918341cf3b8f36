#pragma once
#include "engine/data/Fields.h"

#include <string>
#include <vector>

// Daily rewards, the spin wheel, missions, achievements and the inbox.
namespace zento {

// The reward of one day.
struct DailyRewardsData {
    int day = 0;        // from 1
    std::string reward; // text, such as "300 ZC"
    std::string img;    // name of the picture
    std::string btn;    // text of the button
    int r_status = 0;   // 1: past, 2: today, 3: future
    int c_status = 0;   // 0: marked as claimed, 1: marked as not claimed, otherwise no mark
    void Describe(engine::Fields& fields) { fields("day", day)("reward", reward)("img", img)("btn", btn)("r_status", r_status)("c_status", c_status); }
};

// The rewards of a week. The player gets one for each day on which the game is started.
struct DailyRewards {
    int next_reward = 0;                // seconds until the next reward
    std::string week_reset;             // not used
    std::string c_day;                  // text, such as "DAY 2 OF 7"
    std::string claim;                  // "Y": today's reward can be claimed
    std::string show_ad;                // "Y": the player has missed a day and can make up for it by watching an advertisement
    int animation_id = 0;               // what happens when the reward is claimed; see DailyLoginRewards::CelebrationKind
    int r_value = 0;                    // amount, if the reward is a currency
    int r_type = 0;                     // currency of the reward: 1 for ZC, 2 for QP, 3 for LI
    std::vector<DailyRewardsData> data; // one entry for each day
    void Describe(engine::Fields& fields) {
        fields("next_reward", next_reward)("week_reset", week_reset)("c_day", c_day)("claim", claim)("show_ad", show_ad);
        fields("animation_id", animation_id)("r_value", r_value)("r_type", r_type)("data", data);
    }
};

struct SpinWheelSlotImg {
    int id = 0;
    std::string img; // address of the picture
    void Describe(engine::Fields& fields) { fields("id", id)("img", img); }
};

// The spin wheel. The backend has already chosen the slot at which the next spin will stop.
struct SpinWheelData {
    int spin_left = 0;              // number of spins that the player has left today
    int reward_slot_id = 0;         // slot at which the wheel will stop, from 0
    int animation_id = 0;           // effect when the wheel stops
    int next_spin_time = 0;         // seconds until the player gets new spins
    int sp_k = 0;                   // number of the set of pictures for the wheel
    std::string is_iap, product_id; // not used
    std::string c_s_time;           // "Y": shows the countdown to `next_spin_time`
    std::string c_s_iap;            // "N": the wheel isn't available
    int reward_type = 0;            // currency of the reward: 1 for ZC, 2 for QP, 3 for LI
    std::string free_spin;          // "N": the slot with the free spin has no effect
    std::string show_ad;            // "Y": the player can get another spin by watching an advertisement
    std::vector<SpinWheelSlotImg> slot_imgs;
    void Describe(engine::Fields& fields) {
        fields("spin_left", spin_left)("reward_slot_id", reward_slot_id)("animation_id", animation_id)("next_spin_time", next_spin_time);
        fields("sp_k", sp_k)("is_iap", is_iap)("product_id", product_id)("c_s_time", c_s_time)("c_s_iap", c_s_iap);
        fields("reward_type", reward_type)("free_spin", free_spin)("show_ad", show_ad)("slot_imgs", slot_imgs);
    }
};

// A task for today, such as "Finish 3 races".
struct Mission {
    int id = 0;
    std::string mission;  // text
    int ut_bonus = 0;     // reward in ZC
    int c_progress = 0;   // how much the player has done
    int t_progress = 0;   // how much has to be done
    int p_percent = 0;    // progress in percent
    int end_time = 0;     // seconds until the mission ends
    int btn_status = 0;   // value of MissionsClaimStatusEnum
    std::string trans_id; // for NetworkManager::GetClaimableUTAction
    void Describe(engine::Fields& fields) {
        fields("id", id)("mission", mission)("ut_bonus", ut_bonus)("c_progress", c_progress)("t_progress", t_progress);
        fields("p_percent", p_percent)("end_time", end_time)("btn_status", btn_status)("trans_id", trans_id);
    }
};

struct AchievementsReward {
    std::string t; // type: "ZC", "QP", "XP" or "LI"
    std::string v; // amount
    void Describe(engine::Fields& fields) { fields("t", t)("v", v); }
};

// A long-term task with three levels.
struct Achievements {
    int id = 0;
    std::string title, sub_title;
    std::vector<AchievementsReward> rewards; // rewards for the next level; the first two are shown
    int level = 0;                           // levels that the player has completed, up to 3
    int cur = 0;                             // how much the player has done
    int max = 0;                             // how much has to be done for the next level
    int btn_status = 0;                      // 1: the reward can be claimed
    std::string trans_id;                    // for NetworkManager::GetClaimableUTAction
    void Describe(engine::Fields& fields) {
        fields("id", id)("title", title)("sub_title", sub_title)("rewards", rewards)("level", level)("cur", cur)("max", max);
        fields("btn_status", btn_status)("trans_id", trans_id);
    }
};

// Details of an InboxAction. Their meaning depends on its type.
struct InboxActionData {
    std::string to;  // for "E": e-mail address; for a leaderboard: its type
    std::string s;   // for "E": subject; for "PS": name of the store; for a leaderboard: number of the event
    std::string v;   // the text, web address, code of a screen, or id of a reward
    int c_bonus = 0; // for "C": reward in ZC
    void Describe(engine::Fields& fields) { fields("to", to)("s", s)("v", v)("c_bonus", c_bonus); }
};

// The button of a message in the inbox.
struct InboxAction {
    // What the button does. "PS" opens the game in the app store, "SH" shares a text, "GN" opens a screen of the game, "NTY" asks for a
    // notification, "E" opens a new e-mail, "C" claims a reward, "W" opens a web page. With "NONE" there is no button.
    std::string type;
    std::string btn_txt; // text of the button
    InboxActionData data;
    void Describe(engine::Fields& fields) { fields("type", type)("btn_txt", btn_txt)("data", data); }
};

// Which buttons a message has: "Y" if the button is visible.
struct InboxBtns {
    std::string cs_back, cs_delete, cs_action;
    void Describe(engine::Fields& fields) { fields("cs_back", cs_back)("cs_delete", cs_delete)("cs_action", cs_action); }
};

// A message in the inbox.
struct InboxList {
    int msg_id = 0;
    std::string title, date, subtitle;
    std::string desc;    // text of the message
    std::string is_read; // "N": the player hasn't opened the message yet
    InboxAction action;
    InboxBtns btn;
    void Describe(engine::Fields& fields) {
        fields("msg_id", msg_id)("title", title)("date", date)("subtitle", subtitle)("desc", desc)("is_read", is_read)("action", action);
        fields("btn", btn);
    }
};

} // namespace zento
