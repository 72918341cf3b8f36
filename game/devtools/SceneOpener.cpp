#include "engine/object/SceneLoading.h"
#include "engine/ui/Label.h"
#include "game/Game.h"

namespace zento {

// Goes from one developers' scene to another.
class SceneOpener : public Component {
public:
    Ref<Label> message;

    void Open(std::string name) { StartRoutine(Load(std::move(name))); }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("message", message);
        fields.Operation("Open", &SceneOpener::Open, this);
    }

private:
    Routine Load(std::string name) {
        const SceneLoadOperation load = SceneLoading::Load(name);
        co_await load;
        if (!load.Result() && message) message->SetText(name + " could not be loaded; the log says why.");
    }
};
static const RegisterComponent<SceneOpener> sceneOpener("SceneOpener");

} // namespace zento
