#include "engine/ui/Label.h"
#include "game/core/ui/Screen_Base.h"

namespace zento {

// The popup that covers the race while the connection is lost. The player can't close it. MySocketManager closes it when the client is connected
// again.
class MultiplayerReconnectionPopup : public Screen_Base {
public:
    void DeviceBack() override {}
    void OnReceiveMessage(const Parameters& _params) override { // [the new text]
        const std::string text = ParameterAt<std::string>(_params, 0);
        if (_reconnectionText && !text.empty()) _reconnectionText->SetText(text);
    }
    void Describe(Fields& fields) override {
        Screen_Base::Describe(fields);
        fields("_reconnectionText", _reconnectionText);
    }

private:
    Ref<Label> _reconnectionText;
};

static const RegisterComponent<MultiplayerReconnectionPopup> reconnectionPopup("MultiplayerReconnectionPopup");

} // namespace zento
