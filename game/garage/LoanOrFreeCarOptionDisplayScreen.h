#pragma once
#include "game/core/ui/Screen_Base.h"

namespace zento {

// Offers a new player a car, on loan or for free, for as long as the clock runs.
class LoanOrFreeCarOptionDisplayScreen : public Screen_Base {
public:
    void Show() override;
    void LateFrame() override;
    void Deactivated() override;
    void DeviceBack() override {}                              // the offer waits for an answer
    void OnReceiveMessage(const Parameters& _params) override; // [is it a loan?, title, description, seconds]
    void OnClick_Accept();
    void OnClick_Reject();
    void Describe(Fields& fields) override;

private:
    void Answer(const std::string& endpoint, Action again);
    void StartCountdown();
    void ShowTime(int seconds);

    struct Panel {
        Ref<SceneObject> panel;
        Ref<Label> title, description, timer;
        void Describe(Fields& fields) { fields("panel", panel)("title", title)("description", description)("timer", timer); }
    };
    Panel loan, free;
    bool isLoanCar = false;
    int ClaimTime = 0; // s
};

} // namespace zento
