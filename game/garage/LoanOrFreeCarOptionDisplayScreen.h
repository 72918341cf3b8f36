#pragma once
#include "game/core/ui/Screen_Base.h"

namespace zento {

// Offers a new player a car, either on loan or as a gift. If the player doesn't answer in time, the offer is declined.
class LoanOrFreeCarOptionDisplayScreen : public Screen_Base {
public:
    void Show() override;
    void LateFrame() override;
    void Deactivated() override;
    void DeviceBack() override {} // the player has to accept or decline
    // _params: [true for a loan or false for a gift, title, description, seconds to answer]
    void OnReceiveMessage(const Parameters& _params) override;
    void OnClick_Accept();
    void OnClick_Reject();
    void Describe(Fields& fields) override;

private:
    struct Panel {
        Ref<SceneObject> panel;
        Ref<Label> title, description, timer;
        void Describe(Fields& fields) { fields("panel", panel)("title", title)("description", description)("timer", timer); }
    };
    const Panel& VisiblePanel() const { return isLoanCar ? loan : free; }
    void SendAnswer(const std::string& endpoint, Action retry);
    void StartCountdown();
    void ShowTime(int seconds);

    Panel loan, free;
    bool isLoanCar = false;
    int ClaimTime = 0; // seconds to answer
};

} // namespace zento
