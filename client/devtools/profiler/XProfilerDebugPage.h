#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

class InputField;
class Text;

/// What developers do to the running game: another resolution, a record of the assets, the scripts' own profilers, a
/// look at the scene's objects, and scripts from their own machine.
class XProfilerDebugPage : public Component
{
    REGISTERED(XProfilerDebugPage)

public:
    static constexpr const char* InjectCacheKey =
        "XProfilerDebugPage.INjectCacheKey"; ///< preference: the last host

protected:
    void Start() override;

private:
    void BindButton(std::string_view path, void (XProfilerDebugPage::*action)());
    void BindResolution();
    void Widen(std::string_view button, float direction);
    void SetWidth(float width);
    void OnResolutionTyped(std::string text);

    void Inject();
    Ref<Routine> FetchInject(std::string host);
    void OnProfiler();
    void RecordAssets();
    void OpenHierarchy();
    void StartAssertions();
    void OpenTimers();
    void OpenEvents();

    Ref<InputField> m_InjectText;
    Ref<Text> m_ProfilerBtnText;
    bool m_IsStartProfiler = false;
    Ref<InputField> m_Res_InputField;
    Vector2 m_Res_CurResolution{0};
};
