#pragma once
#include "engine/data/Fields.h"

#include <string>
#include <vector>

// Daily rewards, the spin wheel, missions, achievements and the inbox.
namespace zento {

struct DailyRewardsData {
    int day = 0;
    std::string reward, img, btn;
    int r_status = 0; // 1 past, 2 today, 3 to come
    int c_status = 0; // 0 claimed, 1 not claimed
    void Describe(engine::Fields& fields) { fields("day", day)("reward", reward)("img", img)("btn", btn)("r_status", r_status)("c_status", c_status); }
};

struct DailyRewards {
    int next_reward = 0; // seconds until then
    std::string week_reset, c_day;
    std::string claim;    // "Y": today's can be claimed
    std::string show_ad;  // "Y": by watching an advertisement
    int animation_id = 0; // 0 coins, 1 the wheel's victory
    int r_value = 0, r_type = 0;
    std::vector<DailyRewardsData> data;
    void Describe(engine::Fields& fields) {
        fields("next_reward", next_reward)("week_reset", week_reset)("c_day", c_day)("claim", claim)("show_ad", show_ad);
        fields("animation_id", animation_id)("r_value", r_value)("r_type", r_type)("data", data);
    }
};

struct SpinWheelSlotImg {
    int id = 0;
    std::string img;
    void Describe(engine::Fields& fields) { fields("id", id)("img", img); }
};

struct SpinWheelData {
    int spin_left = 0, reward_slot_id = 0, animation_id = 0;
    int next_spin_time = 0; // seconds until new spins
    int sp_k = 0;           // which set of pictures
    std::string is_iap, product_id, c_s_time, c_s_iap;
    int reward_type = 0;
    std::string free_spin, show_ad;
    std::vector<SpinWheelSlotImg> slot_imgs;
    void Describe(engine::Fields& fields) {
        fields("spin_left", spin_left)("reward_slot_id", reward_slot_id)("animation_id", animation_id)("next_spin_time", next_spin_time);
        fields("sp_k", sp_k)("is_iap", is_iap)("product_id", product_id)("c_s_time", c_s_time)("c_s_iap", c_s_iap);
        fields("reward_type", reward_type)("free_spin", free_spin)("show_ad", show_ad)("slot_imgs", slot_imgs);
    }
};

struct Mission {
    int id = 0;
    std::string mission;
    int ut_bonus = 0; // ZC
    int c_progress = 0, t_progress = 0, p_percent = 0;
    int end_time = 0; // seconds left
    int btn_status = 0;
    std::string trans_id; // claims the reward
    void Describe(engine::Fields& fields) {
        fields("id", id)("mission", mission)("ut_bonus", ut_bonus)("c_progress", c_progress)("t_progress", t_progress);
        fields("p_percent", p_percent)("end_time", end_time)("btn_status", btn_status)("trans_id", trans_id);
    }
};

struct AchievementsReward {
    std::string t; // "ZC", "QP", "XP" or "LI"
    std::string v;
    void Describe(engine::Fields& fields) { fields("t", t)("v", v); }
};

struct Achievements {
    int id = 0;
    std::string title, sub_title;
    std::vector<AchievementsReward> rewards; // the first two are shown
    int level = 0;                           // up to 3
    int cur = 0, max = 0;
    int btn_status = 0;   // 1: can be claimed
    std::string trans_id; // claims the reward
    void Describe(engine::Fields& fields) {
        fields("id", id)("title", title)("sub_title", sub_title)("rewards", rewards)("level", level)("cur", cur)("max", max);
        fields("btn_status", btn_status)("trans_id", trans_id);
    }
};

struct InboxActionData {
    std::string to; // address of a mail
    std::string s;  // its subject, or a store
    std::string v;  // an address, text, code or claim, as the action says
    int c_bonus = 0;
    void Describe(engine::Fields& fields) { fields("to", to)("s", s)("v", v)("c_bonus", c_bonus); }
};

struct InboxAction {
    std::string type; // "PS" store, "SH" share, "GN" a screen, "NTY" notify, "E" mail, "C" claim, "W" web page, "NONE"
    std::string btn_txt;
    InboxActionData data;
    void Describe(engine::Fields& fields) { fields("type", type)("btn_txt", btn_txt)("data", data); }
};

// "Y" shows the button.
struct InboxBtns {
    std::string cs_back, cs_delete, cs_action;
    void Describe(engine::Fields& fields) { fields("cs_back", cs_back)("cs_delete", cs_delete)("cs_action", cs_action); }
};

// A message to the player.
struct InboxList {
    int msg_id = 0;
    std::string title, date, subtitle, desc, is_read;
    InboxAction action;
    InboxBtns btn;
    void Describe(engine::Fields& fields) {
        fields("msg_id", msg_id)("title", title)("date", date)("subtitle", subtitle)("desc", desc)("is_read", is_read)("action", action);
        fields("btn", btn);
    }
};

} // namespace zento
