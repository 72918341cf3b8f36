#pragma once
#include "game/Game.h"

namespace zento {

class CustomButton;

// In the shop: which maker of videos and the like the player supports.
class CreatorCode : public Component {
public:
    void Init(const std::string& code, const std::string& infoMsg); // code: empty when nobody is supported
    void OnChangeCode();
    void ChangeCode();
    void SubmitCode();
    void StopSupporting();
    void ShowInfo();
    void FirstFrame() override;
    void Describe(Fields& fields) override;

private:
    void ShowSupported(const std::string& supported);
    void ShowNobody();
    void OpenInput();
    void Send(const std::string& action, const std::string& sent, Action onDone);

    std::string code, info;
    Ref<InputField> inp;
    Ref<Label> codeTxt, messageTxt;
    Ref<SceneObject> SubmitPanel, ChangePanel;
    Ref<CustomButton> SubmitBtn;
    static constexpr Colour textColor{0.698f, 0.698f, 0.698f}, greenColor{0.365f, 0.878f, 0.4f};
};

} // namespace zento
