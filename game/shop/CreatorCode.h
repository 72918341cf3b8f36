#pragma once
#include "game/Game.h"

namespace zento {

class CustomButton;

// The panel in the shop where the player enters the code of a content creator to support them.
class CreatorCode : public Component {
public:
    void Init(const std::string& code, const std::string& infoMsg); // an empty code means that the player doesn't support anybody
    void OnChangeCode();                                            // checks the length of the text in the input field
    void ChangeCode();
    void SubmitCode();
    void StopSupporting();
    void ShowInfo();
    void FirstFrame() override;
    void Describe(Fields& fields) override;

private:
    void SetSupportedCode(const std::string& supportedCode);
    void ClearSupportedCode();
    void UnlockInput();
    void SendRequest(const std::string& action, const std::string& creatorCode, Action onAccepted);

    std::string code; // the code that the player supports; empty if there is none
    std::string info;
    Ref<InputField> inp;
    Ref<Label> codeTxt, messageTxt, hintTxt;
    Ref<SceneObject> SubmitPanel, ChangePanel;
    Ref<CustomButton> SubmitBtn;
    static constexpr Colour textColor{0.698f, 0.698f, 0.698f}, greenColor{0.365f, 0.878f, 0.4f};
};

} // namespace zento
