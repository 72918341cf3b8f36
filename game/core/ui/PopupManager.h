#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"

#include <deque>

namespace zento {

// The one message box of a scene. The action of the way out that was taken runs once the box has slid away. Boxes that come
// meanwhile wait, so that each is answered.
class PopupManager : public Component {
public:
    static inline Ref<PopupManager> instance;

    // Without `noText` the box has one button, whose action every way out runs.
    void ShowPopup(const std::string& msg, const std::string& title, const std::string& yesText, const std::string& noText = {}, bool showCloseButton = false,
                   Action yesAction = {}, Action noAction = {}, Action closeAction = {}, bool disableBack = false);
    // The actions run only while their owner is there.
    void ShowPopup(const Object* owner, const std::string& msg, const std::string& title, const std::string& yesText, const std::string& noText = {},
                   bool showCloseButton = false, Action yesAction = {}, Action noAction = {}, Action closeAction = {}, bool disableBack = false) {
        ShowPopup(msg, title, yesText, noText, showCloseButton, WhileAlive(owner, std::move(yesAction)), WhileAlive(owner, std::move(noAction)),
                  WhileAlive(owner, std::move(closeAction)), disableBack);
    }
    // Adds to the box just shown when a maintenance ends: in days, or counting down seconds.
    void UpdateTimerMessage_Maintenance(bool inDays, int time);
    void OnClick_Yes();
    void OnClick_No();
    void OnClick_Close();
    void HidePopup();  // as the close button, whatever `disableBack` says
    void DismissAll(); // the open box and those that wait, unanswered: the game ends or starts anew
    bool isActive() const { return isShown; }
    bool disableBack = false;

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;

private:
    struct Box {
        std::string msg, title, yesText, noText;
        bool showCloseButton = false;
        Action yesAction, noAction, closeAction;
        bool disableBack = false;
    };
    void Open(const Box& box);
    void SlideOut();
    void ShowRemainingTime(int seconds);
    void OfferRestart(); // when the maintenance is over
    void EndMaintenanceCountdown();

    bool isShown = false;
    bool isClosing = false; // sliding out; the way out is chosen
    std::deque<Box> waiting;
    Ref<UiRect> animBGRect;
    Ref<SceneObject> titleBGObj;
    Ref<Label> titleText, msgText, yesButtonText, noButtonText;
    Ref<SceneObject> noBtnObj, closeBtnObj;
    Ref<Toggle> checkerBox_Toggle;
    Action yesButtonAction, noButtonAction, closeButtonAction;
    Sequence sq;
    std::string temp_Msg;
};

// In the box of the scene, if it has one.
void ShowMessageBox(const std::string& text, const std::string& title, const std::string& yes, Action onYes = {}, const std::string& no = {}, Action onNo = {});

} // namespace zento
