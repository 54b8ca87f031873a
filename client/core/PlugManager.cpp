/*
 * Creates the single PlugManager on first request and starts crash reporting with ids from the
 * settings or the configuration.
 */
#include "client/core/PlugManager.h"

#include "client/core/ClientSettings.h"
#include "client/core/PersistentObject.h"
#include "client/core/XConfig.h"
#include "engine/device/CrashReports.h"
#include "engine/device/Device.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

REGISTER(PlugManager, Component)
{
    c.Property<&PlugManager::Instance>("Instance");
    c.Operation<&PlugManager::InitBugly>("InitBugly");
}

PlugManager* PlugManager::Instance()
{
    if (!s_Instance)
    {
        // Without an object of this name the manager is created with no parent.
        SceneObject* program = Scenes::FindObject("virad");
        s_Instance = MakePersistentObject("PlugManager", program ? program->transform() : nullptr)
                         ->AddComponent<PlugManager>();
    }
    return s_Instance;
}

void PlugManager::InitBugly()
{
    std::vector<std::string> ids = ClientSettings::Get().crashReportIds;
    // The configured ids replace those of the settings only as a complete set: with two entries,
    // the settings still apply.
    if (XConfig::s_DefaultConfig && XConfig::s_DefaultConfig->m_BuglyAppIDs.size() == 3)
        ids = XConfig::s_DefaultConfig->m_BuglyAppIDs;
    // Fills a short list with empty strings, so the three indexes below are valid.
    ids.resize(3);
    BuglyAppIDForiOS = ids[0];
    BuglyAppIDForAndroid = ids[1];
    BuglyAppIDForAndroidTest = ids[2];
    CrashReports::Initialize(Device::facts.developmentBuild ? BuglyAppIDForAndroidTest
                                                            : BuglyAppIDForAndroid);
    CrashReports::EnableExceptionHandler();
}
