#include "client/devtools/profiler/XProfilerDebugPage.h"

#include "client/core/AssetDefine.h"
#include "client/core/ClientSettings.h"
#include "client/core/LocalPrefs.h"
#include "client/core/XLogger.h"
#include "client/devtools/profiler/AssetProfilerDetail.h"
#include "client/devtools/profiler/Part.h"
#include "client/devtools/profiler/XProfiler.h"
#include "client/devtools/profiler/XProfilerLongClick.h"
#include "client/devtools/profiler/XProfilerModuleAllView.h"
#include "client/scripts/LuaEnvironment.h"
#include "engine/assets/Resources.h"
#include "engine/assets/WebRequest.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Signature.h"
#include "engine/io/Text.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"

#include <charconv>

using Page = XProfilerDebugPage;

REGISTER(XProfilerDebugPage, Component)
{
    c.Constant("InjectCacheKey", std::string(Page::InjectCacheKey));
}

static bool hasScripts()
{
    return LuaEnvironment::Instance() && LuaState::isOpen();
}

/// The script below its first line, which holds the signature of the rest as a comment. None when it does not fit.
static std::optional<std::string_view> Verified(std::string_view reply)
{
    constexpr std::string_view c_mark = "-- signed: ";
    const std::size_t end = reply.find('\n');
    if (!reply.starts_with(c_mark) || end == reply.npos)
        return {};
    const std::string_view script = reply.substr(end + 1);
    const std::string_view signature = reply.substr(c_mark.size(), end - c_mark.size());
    return IsSigned(script, signature, ClientSettings::Get().injectKey) ? std::optional(script)
                                                                        : std::nullopt;
}

void Page::Start()
{
    m_InjectText = &Part<InputField>(*this, "InjectBtn/InputField");
    if (const std::string host = LocalPrefs::GetString(InjectCacheKey, ""); !host.empty())
        m_InjectText->setText(host);
    m_ProfilerBtnText = &Part<Text>(*this, "SProfiler/Text");
    BindButton("InjectBtn", &Page::Inject);
    BindButton("SProfiler", &Page::OnProfiler);
    BindButton("AssetProfiler", &Page::RecordAssets);
    BindButton("Hierarchy", &Page::OpenHierarchy);
    BindButton("LuaDebugBtn", &Page::StartAssertions);
    BindButton("TimerProfiler", &Page::OpenTimers);
    BindButton("EventProfiler", &Page::OpenEvents);
    BindResolution();
}

/// A template may leave buttons out.
void Page::BindButton(std::string_view path, void (Page::*action)())
{
    if (auto* button = EngineExtension::FindComponent<Button>(*transform(), path))
        button->onClick->AddListener(this, action);
}

void Page::BindResolution()
{
    m_Res_InputField = &Part<InputField>(*this, "Resolution/InputField");
    const Vector2 whole = XProfiler::resolution();
    Part<Text>(*this, "Resolution/Text").setText(Format("{0} x {1}", whole.x, whole.y));
    Widen("Resolution/AddButton", 1);
    Widen("Resolution/AddButton_2", -1);
    m_Res_InputField->onEndEdit->AddListener(this, &Page::OnResolutionTyped);
    SetWidth(whole.x);
}

/// A click makes one step; a long press goes on, and faster after a while.
void Page::Widen(std::string_view button, float direction)
{
    auto step = [self = Ref<Page>(this), direction](float pixels)
    {
        if (self)
            self->SetWidth(self->m_Res_CurResolution.x + direction * pixels);
    };
    Part<Button>(*this, button).onClick->AddListener([step] { step(1); });
    Part<XProfilerLongClick>(*this, button).onLongFrameTrigger = [step](float since)
    {
        constexpr double c_slowSeconds = 3;
        step(Clock::gameTime() - since > c_slowSeconds ? 10 : 1);
    };
}

void Page::SetWidth(float width)
{
    constexpr float c_narrowest = 320, c_widest = 16384; // fingers must still hit this page
    const Vector2 whole = XProfiler::resolution();
    width = std::clamp(width, std::clamp(whole.x, 1.0f, c_narrowest), c_widest);
    const float height = std::clamp(std::floor(whole.y * width / std::max(whole.x, 1.0f)), 1.0f, c_widest);
    m_Res_CurResolution = {width, height};
    m_Res_InputField->SetTextWithoutNotify(Format("{0} x {1}", width, height));
    Screen::SetResolution(static_cast<int>(width), static_cast<int>(height), Device::isMobile());
}

void Page::OnResolutionTyped(std::string text)
{
    int width = static_cast<int>(m_Res_CurResolution.x);
    const char* end = text.data() + text.size();
    if (auto [at, error] = std::from_chars(text.data(), end, width);
        text.empty() || (error == std::errc() && at == end))
        SetWidth(static_cast<float>(width));
}

void Page::Inject()
{
    const std::string host = m_InjectText->text();
    if (!Device::facts.developmentBuild || host.empty())
        return;
    LocalPrefs::SetString(InjectCacheKey, host);
    StartRoutine(FetchInject(host));
}

/// Runs what a developer's machine gives out, if it is signed by one.
Ref<Routine> Page::FetchInject(std::string host)
{
    Ref<WebRequest> request = WebRequest::Get("http://" + host + "/res/Inject/LuaMain.lua")->Send();
    co_await request;
    if (!request->error().empty())
    {
        XLogger::ERROR(request->error());
        co_return;
    }
    if (request->data().empty() || !LuaState::isOpen())
        co_return;
    if (const std::optional<std::string_view> script = Verified(request->data()))
        LuaState::Run(*script, "Inject");
    else
        XLogger::ERROR("The injected script is not signed by a developer: " + host);
}

void Page::OnProfiler()
{
    if (!hasScripts())
        return;
    m_IsStartProfiler = !m_IsStartProfiler;
    m_ProfilerBtnText->setText(m_IsStartProfiler ? "StopSave" : "LuaProfiler");
    LuaState::Run(std::string("local profiler = require('perf.profiler') profiler.") +
                      (m_IsStartProfiler ? "start()" : "save()"),
                  "chunk");
}

void Page::RecordAssets()
{
    const std::string path = Format("{0}/AssetCacheProfiler/{1:yyyyMMddHHmmss}.assetcache",
                                    AssetManagement::AssetDefine::persistentDataPath(), Clock::wallTime());
    OrThrow(Files::CreateFoldersFor(path));
    Log::Info("sava path: " + path);
    AssetProfilerDetail::Serialize(path);
}

void Page::OpenHierarchy()
{
    if (const auto* inspector = Resources::Load<SceneObject>("RuntimeHierarchyRoot"))
        Scenes::Persist(Instantiate(inspector));
}

void Page::StartAssertions()
{
    const auto* command = EngineExtension::FindComponent<InputField>(*transform(), "LuaDebugBtn/InputField");
    if (!command || command->text().empty() || !hasScripts())
        return;
    if (const auto start = LuaState::Get<LuaValue>("g_start_assertions"))
        start.Call(command->text());
}

void Page::OpenTimers()
{
    XProfilerModuleAllView::OpenCloseView("XeditorTimerProfilerView");
}

void Page::OpenEvents()
{
    XProfilerModuleAllView::OpenCloseView("XeditorEventProfilerView");
}
