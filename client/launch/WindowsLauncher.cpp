/*
 * Lets a developer choose a content version, then points the game at it and hands over to
 * `Launcher`. `Start` either skips the view and goes straight to `EnterWith`, or opens the view
 * and runs `FindVersions`, which fills the drop-down through `ShowVersions`. The choice is kept in
 * `m_CurSelectedVer`, and both buttons pass it to `EnterWith` by way of `Enter`. `OpenView` must
 * come before `FindVersions`, which writes to the text and the drop-down without testing them.
 */
#include "client/launch/WindowsLauncher.h"

#include "client/core/AssetDefine.h"
#include "client/core/LocalPrefs.h"
#include "client/core/XConfig.h"
#include "client/core/XFileUtility.h"
#include "client/core/XWebUtility.h"
#include "client/launch/DevelopmentServer.h"
#include "client/launch/LaunchArguments.h"
#include "client/launch/Launcher.h"
#include "client/launch/UpdateUtility.h"
#include "engine/assets/Resources.h"
#include "engine/assets/WebRequest.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/io/Text.h"
#include "engine/media/VideoPlayer.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/ui/Button.h"

using AssetManagement::AssetDefine;

REGISTER(WindowsLauncher, Component)
{
    c.Constructor();
}

namespace
{
constexpr const char* CACHE_KEY = "last_selected_data";

/// "-name value" pairs.
void LogOptions()
{
    // The name stays until another argument begins with a dash, so "-a b c" logs both "a" with b
    // and "a" with c, dash included. A name without a value logs nothing.
    std::string name;
    for (const std::string& argument : Device::commandLine)
        if (argument.starts_with('-'))
            name = LaunchArguments::Trim(argument);
        else if (!name.empty() && !argument.empty())
            Log::Info(Format("{0}:{1}", name,
                             XWebUtility::IsSecret(name) ? "***" : LaunchArguments::Trim(argument)));
}

template <class T>
T* Part(SceneObject& view, const char* path)
{
    // A missing path and a missing component both throw, so callers use the result without a test.
    Transform* place = view.transform()->Find(path);
    T* part = place ? place->GetComponent<T>() : nullptr;
    if (!part)
        throw std::runtime_error(Format("The view {0} has no {1}", view.name(), path));
    return part;
}
} // namespace

void WindowsLauncher::Start()
{
    LogOptions();
    Application::developerConsole = false;
    const Ref<XConfig> config = XConfig::ReadConfigAtFile();
    // A missing config skips the view as well. The address is then the first test address, if
    // there is a config that has one, or else the default.
    if (!config || config->m_NoPcStrup)
    {
        EnterWith(config && !config->m_TestDownloadUrls.empty() ? config->m_TestDownloadUrls[0]
                                                                : AssetDefine::RemoteDownloadUrl,
                  false);
        XFileUtility::WriteText(AssetDefine::dataPath() + "/../udid.txt", Device::uniqueId());
        return;
    }
    OpenView();
    StartRoutine(FindVersions());
}

void WindowsLauncher::OpenView()
{
    auto* view = Resources::Load<SceneObject>(m_ViewPath);
    if (!view)
        throw std::runtime_error("There is no view " + m_ViewPath);
    m_ViewGameObject = Instantiate(view, transform());
    m_TipText = Part<Text>(*m_ViewGameObject, "Canvas/Text");
    m_Dropdown = Part<Dropdown>(*m_ViewGameObject, "Canvas/Dropdown");
    m_Dropdown->setOptions({});
    m_Dropdown->onValueChanged->AddListener(
        [this](int place)
        {
            // The entries stand in the order of `m_VersionsList`, so the place serves as an index
            // into it. The test covers a negative place and a list that is still empty.
            if (place >= 0 && static_cast<std::size_t>(place) < m_VersionsList.size())
                m_CurSelectedVer = m_VersionsList[static_cast<std::size_t>(place)];
        });
    Part<Button>(*m_ViewGameObject, "Canvas/Dropdown/Button")->onClick->AddListener([this] { Enter(false); });
    Part<Button>(*m_ViewGameObject, "Canvas/Dropdown/Button_editor")
        ->onClick->AddListener([this] { Enter(true); });

    auto* video = Part<VideoPlayer>(*m_ViewGameObject, "Video Player");
    // The handler holds its own reference to the text instead of `this`, since the launcher may
    // have handed over by the time the video is ready.
    video->onPrepared.Add(
        [text = m_TipText](VideoPlayer*)
        {
            if (text)
                text->setText("");
        });
    video->setAddress(DevelopmentServer(AssetDefine::RemoteDownloadUrl).root + "/welcome.mp4");
}

Ref<Routine> WindowsLauncher::FindVersions()
{
    const DevelopmentServer server(AssetDefine::RemoteDownloadUrl);
    const Ref<WebRequest> page = WebRequest::Get(server.project);
    co_await UpdateUtility::Fetch(page);
    if (!page->error().empty())
    {
        m_TipText->setText(page->error());
        co_return;
    }
    // A page that loads but names no versions is no error; the server's list is then asked as a
    // second source.
    m_VersionsList = DevelopmentServer::VersionsOnPage(page->text());
    if (m_VersionsList.empty())
    {
        const Ref<WebRequest> list = WebRequest::Get(server.listAddress());
        co_await UpdateUtility::Fetch(list);
        if (!list->error().empty())
            co_return;
        m_VersionsList = DevelopmentServer::VersionsInList(list->text());
    }
    ShowVersions();
}

void WindowsLauncher::ShowVersions()
{
    std::vector<Dropdown::Option> options;
    for (const std::string& version : m_VersionsList)
        options.push_back({.text = version});
    // Keep the order of the list: the drop-down's listener and the lookup below both rely on equal
    // places.
    m_Dropdown->setOptions(std::move(options));
    if (m_VersionsList.empty())
        return;
    // Selects the version that was entered last time, if the server still has it. When that is the
    // third of three, `setValue(2)` makes the listener set `m_CurSelectedVer`.
    const auto last =
        std::find(m_VersionsList.begin(), m_VersionsList.end(), LocalPrefs::GetString(CACHE_KEY));
    if (last != m_VersionsList.end())
        m_Dropdown->setValue(static_cast<int>(last - m_VersionsList.begin()));
    // The drop-down tells of changes only, and shows the first entry already.
    if (last == m_VersionsList.begin() || m_VersionsList.size() == 1)
        m_CurSelectedVer = m_VersionsList[0];
}

void WindowsLauncher::Enter(bool isEditorModel)
{
    // Nothing is chosen while the versions are still being fetched, or when none were found; the
    // buttons then do nothing.
    if (m_CurSelectedVer.empty())
        return;
    LocalPrefs::SetString(CACHE_KEY, m_CurSelectedVer);
    EnterWith(DevelopmentServer(AssetDefine::RemoteDownloadUrl).Join(m_CurSelectedVer), isEditorModel);
}

void WindowsLauncher::EnterWith(std::string contentAddress, bool isEditorModel)
{
    // The config and the default address must both be changed before `Launcher` is added, so that
    // it finds the chosen address in either place. Each test address gets the same value, and
    // their number stays as it was.
    if (XConfig* config = XConfig::s_DefaultConfig)
    {
        config->isEditorModel = isEditorModel;
        for (std::string& address : config->m_TestDownloadUrls)
            address = contentAddress;
    }
    // The move has to follow the loop, which still copies from `contentAddress`.
    AssetDefine::RemoteDownloadUrl = std::move(contentAddress);
    // There is no view when `Start` went straight to the game.
    if (m_ViewGameObject)
        Destroy(m_ViewGameObject);
    AddComponent<Launcher>();
    Destroy(this);
}
