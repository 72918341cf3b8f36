#pragma once
#include "engine/object/Event.h"

#include <functional>
#include <string>

namespace engine {

struct DynamicLink {
    std::string target; // "https://.../?type=refer&code=..."
    std::string domain; // of the short link
    std::string androidPackage, iosBundle;
    std::string title, description, picture; // of the preview
};

// Links that open the game at a place. Here the target itself serves as the short link.
class DynamicLinks {
public:
    enum class Outcome { Made, Canceled, Failed };

    static void Create(const DynamicLink& link, std::function<void(Outcome, const std::string& address)> onDone); // in a later frame
    static inline Event<const std::string&> received;                                                             // the link that the game was opened with
    static void ClearReceived();
    static void Receive(const std::string& address); // any thread

    // For tests.
    static inline Outcome nextOutcome = Outcome::Made;
    static inline float answerTime = 0; // real seconds
};

} // namespace engine
