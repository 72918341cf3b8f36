/*
 * Builds a "mailto:" address that opens a message to the support team with subject and text filled
 * in. The recipient, the subject and the opening text come from the stored settings reply, so
 * GameDataManager::instance has to exist. Details of the game, the user and the device follow.
 */
#include "game/online/config/SupportMail.h"

#include "engine/device/Device.h"
#include "engine/net/Http.h"
#include "engine/time/LocalTime.h"
#include "game/core/GameDataManager.h"
#include "game/online/config/GameConfigSO.h"

namespace zento {

std::string SupportMailUrl(const std::string& versionTitle, const std::string& userId) {
    const ContactUsApi& support = GameDataManager::instance->gameData->settingApiContent.contact_us;
    const DeviceInfo device = Device::Info();
    const std::string separator = "***************************";
    // The density loses its decimals, so 420.6 becomes 420. An unknown UTC offset is shown as 0.
    const std::string lines[] = {
        support.b,
        "",
        separator,
        versionTitle + " : " + std::to_string(GameConfigSO::Instance().appVersionCode),
        "User ID : " + userId,
        "Device Model : " + device.model,
        "Device Width : " + std::to_string(device.width),
        "Device Height : " + std::to_string(device.height),
        "Device Density : " + std::to_string(int(device.dotsPerInch)),
        "Network Type : " + device.reachability,
        "Time zone : UTC offset: " + UtcOffsetText(device.utcOffset.value_or(0)),
        "Android OS : " + device.operatingSystem,
        "RAM : " + std::to_string(device.memoryMegabytes),
        "Available Memory : " + std::to_string(device.freeMegabytes),
        "CPU Model : " + device.processor,
        "CPU core : " + std::to_string(device.processorCores),
        "GPU : " + device.graphics,
        separator,
    };
    std::string body;
    for (const std::string& line : lines) body += line + "\n";
    body += "-- Above details will help us to serve you better --";
    // Subject and body have to be encoded: an unencoded "&" in the text would end the body and
    // start another field.
    return "mailto:" + support.to + "?subject=" + UrlEncode(support.s) + "&body=" + UrlEncode(body);
}

} // namespace zento
