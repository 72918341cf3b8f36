#pragma once
#include "game/Game.h"

// What the core calls of the multiplayer race. While it is missing, its `instance` is none.
namespace zento {

// The client of the race server.
class MySocketManager : public Component {
public:
    static inline Ref<MySocketManager> instance;
    virtual void CloseSocketConnection() = 0;
};

} // namespace zento
