/*
 * Answers review requests after a delay with simulated results, and lets each Info open the dialog
 * once.
 */
#include "engine/device/AppReview.h"

#include "engine/data/Log.h"
#include "engine/time/Routine.h"

namespace engine {

struct AppReview::Info {
    bool isUsed = false;
};

static constexpr int invalidRequestError = -2;

void AppReview::Request(std::function<void(std::shared_ptr<Info>, int)> onDone) {
    Log("Request a review");
    // Copied now, so a later change of the simulated error doesn't affect this request.
    const int error = simulatedRequestError;
    CallAfterRealTime(answerDelay, [error, onDone = std::move(onDone)] { onDone(error ? nullptr : std::make_shared<Info>(), error); });
}

void AppReview::Launch(const std::shared_ptr<Info>& info, std::function<void(int)> onDone) {
    const bool isValid = info && !info->isUsed;
    const int error = isValid ? simulatedLaunchError : invalidRequestError;
    // Used up even if the launch fails. A second Launch with the same Info reports -2.
    if (info) info->isUsed = true;
    Log("Ask for a review", error ? Join(": error ", error) : "");
    CallAfterRealTime(answerDelay, [error, onDone = std::move(onDone)] { onDone(error); });
}

} // namespace engine
