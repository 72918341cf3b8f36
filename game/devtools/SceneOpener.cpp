#include "engine/object/SceneLoading.h"
#include "engine/ui/Label.h"
#include "game/Game.h"

namespace zento {

// Opens another scene for developers when a button is pressed.
class SceneOpener : public Component {
public:
    Ref<Label> message; // shows an error if the scene can't be loaded; optional

    void Open(std::string sceneName) { StartRoutine(LoadScene(std::move(sceneName))); }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("message", message);
        fields.Operation("Open", &SceneOpener::Open, this);
    }

private:
    Routine LoadScene(std::string sceneName) {
        const SceneLoadOperation load = SceneLoading::Load(sceneName);
        co_await load;
        if (!load.Result() && message) message->SetText(sceneName + " could not be loaded; the log says why.");
    }
};
static const RegisterComponent<SceneOpener> sceneOpener("SceneOpener");

} // namespace zento
