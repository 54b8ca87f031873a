#pragma once

#include "client/assets/ObjectLoad.h"

class AnimationController;

namespace XGUI
{

/// Closes clouds over the screen while it changes, and opens them again.
class XGUIAddCould : public Component
{
    REGISTERED(XGUIAddCould)

public:
    enum class EStatusType : std::int32_t
    {
        NORMAM_TYPE = 0,
        CLOSE_TYPE = 1,
        OPEN_TYPE = 2
    };

    /// The clouds are closed, or could not be loaded. While they wait for `HideCloudEffAnim`, in every frame.
    Action<> onProgressDone;
    std::string effName = "ui_yun_eff3.prefab";
    std::string startAnimStr = "ui_yun_eff03";
    std::string endAnimStr = "ui_yun_eff04";

    /// Closes them. With `autoHide` they open as soon as they are closed, else at the latest after ten seconds.
    void ShowCloudEffAnim(bool autoHide);
    void HideCloudEffAnim();

protected:
    void Update() override;
    void OnDestroy() override;

private:
    void Take(SceneObject* clouds);
    void PlayStart();

    Ref<SceneObject> effObj;
    Ref<AnimationController> effAnim;
    AssetManagement::ObjectLoad m_load{this};
    bool m_isPlaying = false;
    float m_currentTime = 0; ///< seconds since they began to close
    float m_DurationTime = 1.8f;
    float m_DurationTimeEx = 10;
    bool m_isAutoHide = true;
    EStatusType m_statusType = EStatusType::NORMAM_TYPE;
};

} // namespace XGUI

ENUMERATION(XGUI::XGUIAddCould::EStatusType)
