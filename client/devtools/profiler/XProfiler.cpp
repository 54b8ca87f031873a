/*
 * Runs the overlay through three objects copied from package templates when first needed: the
 * touch button, the window and the download monitor. ActivedProfiler finds or makes the component,
 * and OnCreate notes the screen size, starts the log and shows the button. Enough taps lead
 * through OnTouch to Show, which flips m_IsShow, and the button is hidden while the window is
 * open. The window's close button and the Escape key shut it and bring the touch button back. The
 * three objects outlive scene changes apart from the component, so OnDestroy removes them itself.
 */
#include "client/devtools/profiler/XProfiler.h"

#include "client/core/EngineExtension.h"
#include "client/devtools/profiler/XProfilerLoggerPage.h"
#include "client/gui/controls/XButton.h"
#include "engine/assets/Resources.h"
#include "engine/device/Input.h"
#include "engine/device/PerformanceProfiler.h"
#include "engine/device/Screen.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

REGISTER(XProfiler, Component)
{
    c.Operation<&XProfiler::ActivedProfiler>("ActivedProfiler");
    c.Operation<&XProfiler::ActivedPerfSdk>("ActivedPerfSdk");
    c.Operation<[] {}>("ActivedPerfSdkUploader"); // scripts call it; there is nothing to do
    c.Property<&XProfiler::resolution, &XProfiler::setResolution>("resolution");
    c.Operation<&XProfiler::EnabledProfiler>("EnabledProfiler");
    c.Operation<&XProfiler::Show>("Show");
    c.Operation<&XProfiler::ShowDownloadDetails>("ShowDownloadDetails");
    c.Operation<&XProfiler::ShowView>("ShowView");
    c.Operation<[](XProfiler&) {}>("OnExportNetworkExcel");
    c.Operation<[](XProfiler&) {}>("OnSingleExportNetworkExcel");
}

State<std::optional<Vector2>> XProfiler::s_resolution;

/// Of a template that is built into the package. Scene changes leave it alone. None, with a warning, without one.
static SceneObject* MakePersistent(std::string_view name)
{
    const auto* original = Resources::Load<SceneObject>(name);
    if (!original)
    {
        Log::Warning("The package has no " + std::string(name));
        return nullptr;
    }
    SceneObject* copy = Instantiate(original);
    Scenes::Persist(copy);
    return copy;
}

// T is the button class the template uses, as the touch button and the window's close button
// differ in it. Without the object or the part nothing is hooked, and no error is raised.
template <class T>
static void Bind(const SceneObject* object, std::string_view path, Action<> onClick)
{
    if (T* button = object ? EngineExtension::FindComponent<T>(*object->transform(), path) : nullptr)
        button->onClick->AddListener(onClick);
}

void XProfiler::ActivedProfiler(bool value)
{
    auto* profiler = Scenes::FindComponent<XProfiler>();
    if (!profiler)
    {
        SceneObject* object = SceneObject::Make("XProfiler");
        profiler = object->AddComponent<XProfiler>();
        Scenes::Persist(object);
    }
    profiler->EnabledProfiler(value);
}

void XProfiler::ActivedPerfSdk()
{
    PerformanceProfiler::Start(false);
}

Vector2 XProfiler::resolution()
{
    // A size given to setResolution earlier is kept; the screen is asked only when there is none.
    if (!s_resolution)
        s_resolution = Vector2(Screen::width(), Screen::height());
    return *s_resolution;
}

void XProfiler::setResolution(Vector2 resolution)
{
    s_resolution = resolution;
}

void XProfiler::OnCreate()
{
    // Called for its effect alone: it stores the screen's size now, unless one is stored already.
    resolution();
    XProfilerLoggerPage::EnableLogger();
    EnabledProfiler(true);
}

// The touch button is made the first time this is called with true. A call with false before that
// makes nothing, and later calls only show or hide what exists.
void XProfiler::EnabledProfiler(bool value)
{
    m_IsEnabled = value;
    if (!m_TouchGameObject && value)
    {
        m_TouchGameObject = MakePersistent("MobileTouch");
        Bind<Button>(m_TouchGameObject, "Canvas/Root/Button", {this, &XProfiler::OnTouch});
    }
    ShowTouch(value);
    if (m_DownloadDetailsGO) // it stands in the way of whoever only plays
        m_DownloadDetailsGO->SetActive(value);
    if (!value)
        XProfilerLoggerPage::DisabledLogger();
}

void XProfiler::ShowTouch(bool shown)
{
    if (m_TouchGameObject)
        m_TouchGameObject->SetActive(shown);
}

void XProfiler::OnTouch()
{
    // With m_ShowViewCount at 5, taps one to four only raise the count to 4, and the fifth fails
    // the test and opens the window. While the window is open the count is not touched, and a
    // single tap goes straight on to close it.
    if (!m_IsShow && ++m_ClickTouchCount < m_ShowViewCount)
        return;
    Show();
    ShowDownloadDetails();
    m_ClickTouchCount = 0;
    ShowTouch(!m_IsShow); // a script may have opened the window beside it
}

void XProfiler::Update()
{
    if (!Input::GetKeyDown(Key::Escape))
        return;
    // ShowView flips the state, so it may be called only while the window is open; otherwise
    // Escape would open it.
    if (m_IsShow)
        ShowView();
    // Tested after the closing above, so the same key press also brings the button back. Switched
    // off, the button stays hidden.
    if (m_IsEnabled && !m_IsShow)
        ShowTouch(true);
}

// The buttons in these objects call methods of this component, so they must not outlive it.
void XProfiler::OnDestroy()
{
    // Nobody could close them any more, and the next one has its own.
    DestroyNow(m_UIGameObject);
    DestroyNow(m_DownloadDetailsGO);
    DestroyNow(m_TouchGameObject);
    XProfilerLoggerPage::DisabledLogger();
}

void XProfiler::Show()
{
    if (!m_UIGameObject)
    {
        m_UIGameObject = MakePersistent("XProfiler");
        Bind<XGUI::XButton>(m_UIGameObject, "Canvas/Root/ListView/closeBtn", {this, &XProfiler::Close});
    }
    // Without the template m_IsShow stays false, so the state never claims a window that is not
    // there, and the next call tries to load it again.
    if (!m_UIGameObject)
        return;
    m_IsShow = !m_IsShow;
    m_UIGameObject->SetActive(m_IsShow);
}

// The window is open when its own button is clicked, so the flip in Show closes it. The touch
// button was hidden on opening and has to come back here.
void XProfiler::Close()
{
    Show();
    ShowTouch(true);
}

// Unlike Show this does not flip anything: while the monitor exists, further calls leave it as it
// is.
void XProfiler::ShowDownloadDetails()
{
    if (!m_DownloadDetailsGO)
        m_DownloadDetailsGO = MakePersistent("DownloadDetails");
}

void XProfiler::ShowView()
{
    Show();
    ShowDownloadDetails();
}
