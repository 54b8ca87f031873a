#include "client/core/ClientSettings.h"

#include "client/core/AssetDefine.h"
#include "client/core/XFileUtility.h"
#include "engine/assets/JsonRecord.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(ClientSettings)
{
    c.Field<&ClientSettings::signingKey>("signingKey", Marks::Content);
    c.Field<&ClientSettings::replySuffix>("replySuffix", Marks::Content);
    c.Field<&ClientSettings::payloadKey>("payloadKey", Marks::Content);
    c.Field<&ClientSettings::imageService>("imageService", Marks::Content);
    c.Field<&ClientSettings::voiceService>("voiceService", Marks::Content);
    c.Field<&ClientSettings::gameKey360>("gameKey360", Marks::Content);
    c.Field<&ClientSettings::payKey360>("payKey360", Marks::Content);
    c.Field<&ClientSettings::injectKey>("injectKey", Marks::Content);
    c.Field<&ClientSettings::crashReportIds>("crashReportIds", Marks::Content);
}

namespace
{
State<std::optional<ClientSettings>> s_settings;

ClientSettings ReadSettings()
{
    Result<std::string> text =
        XFileUtility::ReadPackage(AssetManagement::AssetDefine::streamingAssetsPath() + "/client.settings");
    Result<ClientSettings> settings = text ? FromJson<ClientSettings>(*text) : Failure{text.error()};
    if (!settings)
        Log::Warning("There are no client settings: " + settings.error());
    return std::move(settings).ValueOr({});
}
} // namespace

const ClientSettings& ClientSettings::Get()
{
    if (!s_settings)
        s_settings = ReadSettings();
    return *s_settings;
}

void ClientSettings::Refresh()
{
    s_settings.reset();
}
