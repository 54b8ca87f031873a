#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/objects/State.h"

/// The developers' window inside the running game: a small button that opens it with the fifth tap, its tabs and pages,
/// and a monitor of downloads. Closed, it only collects the log.
class XProfiler : public Component
{
    REGISTERED(XProfiler)

public:
    /// Makes one if there is none.
    static void ActivedProfiler(bool value);
    static void ActivedPerfSdk();

    /// Of the screen when the class was first used.
    static Vector2 resolution();
    static void setResolution(Vector2 resolution);

    /// Shows the button or hides it. Switched off, the log is not collected any more.
    void EnabledProfiler(bool value);
    /// Opens the window, or closes it.
    void Show();
    void ShowDownloadDetails();
    void ShowView();

    bool isShown() const { return m_IsShow; }

protected:
    void OnCreate() override;
    void Update() override;
    void OnDestroy() override;

private:
    void OnTouch();
    void Close();
    void ShowTouch(bool shown);

    static State<std::optional<Vector2>> s_resolution;

    bool m_IsEnabled = true;
    Ref<SceneObject> m_UIGameObject;
    Ref<SceneObject> m_DownloadDetailsGO;
    Ref<SceneObject> m_TouchGameObject;
    bool m_IsShow = false;
    std::int32_t m_ClickTouchCount = 0;
    std::int32_t m_ShowViewCount = 5;
};
