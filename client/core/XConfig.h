#pragma once

#include "engine/objects/Routine.h"
#include "engine/objects/State.h"

/// The client configuration: one JSON file in the package, read once at the very start. Its keys are the
/// fields' names. Code reads the fields, scripts the properties.
class XConfig : public Counted
{
    REGISTERED(XConfig)

public:
    bool isEditorModel = false; ///< starts the game through the main module's editor entry
    bool useOldFightModel = false;

    std::string m_CenterUrl; ///< web back end; see centerUrl()
    std::string m_CenterUrlTest;
    std::string m_CodeVer;
    std::vector<std::string> m_TestDownloadUrls; ///< content servers, the main one first
    std::string m_VerifyAppUrl;
    std::string m_MonitorAppUrl;
    std::string m_ChannelName;
    std::string m_ChannelId;
    std::string m_XXGameId;
    std::optional<std::string> m_ResourceCode = ""; ///< none where the SDK knows the channel
    std::vector<std::string> m_startScreenImgs;
    std::vector<std::string> m_startLoadImgs;
    bool m_IsDllUpdate = false;
    std::string m_UploadUrl;
    std::int32_t m_InitDownloadTag = -1;
    float m_DownloadSizeFactor = 1;
    bool m_BackgroundDownload = false;
    bool m_SDKPattern = false;
    bool m_NewSDKVerify = false;
    bool m_GetUrlByPHP = false;
    std::vector<std::string> m_BuglyAppIDs; ///< iOS, Android, Android development build
    bool m_usePAD = false;
    bool m_NoPcStrup = false;
    bool m_IsGameMonitor = false;
    bool m_NoXProfilerUsed = false;
    bool m_UseTestUrl = false;
    std::string m_Extension;
    std::int32_t m_EntryMode = 0;
    std::string m_luaAssetBundleName;
    std::string m_loadbackgroundName;
    std::string m_imgloadName;

    /// Empty until a read has succeeded.
    static inline State<Ref<XConfig>> s_DefaultConfig;
    /// The same for those who cannot do without: an error before it is read.
    static const XConfig& Get();
    static std::string c_Path();

    /// The configuration; reads the file when that has not succeeded yet. None when it cannot be read.
    static Ref<XConfig> ReadConfigAtFile();
    /// The same through a web request.
    static Ref<Routine> ReadConfigAtUrl();
    /// From any file, without becoming the configuration. An error when it cannot be read.
    static Ref<XConfig> ReadConfig(const std::string& data);
    /// Writes the package's file anew, for tools.
    static void CreateConfig(const XConfig* cfg);

    /// The web back end's base address.
    const std::string& centerUrl() const;

private:
    void Install();
};
