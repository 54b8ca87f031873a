#pragma once

#include "client/assets/ObjectLoad.h"

class AnimationController;

namespace XGUI
{

/// Covers the screen with clouds while it changes, then opens them.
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

    /// Called when the clouds are closed or could not be loaded, and in every frame while they wait for
    /// `HideCloudEffAnim`.
    Action<> onProgressDone;
    std::string effName = "ui_yun_eff3.prefab";
    std::string startAnimStr = "ui_yun_eff03";
    std::string endAnimStr = "ui_yun_eff04";

    /// Closes the clouds. With `autoHide` they open immediately afterwards, otherwise after ten seconds at the
    /// latest.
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
    float m_currentTime = 0; ///< since they started to close, in seconds
    float m_DurationTime = 1.8f;
    float m_DurationTimeEx = 10;
    bool m_isAutoHide = true;
    EStatusType m_statusType = EStatusType::NORMAM_TYPE;
};

} // namespace XGUI

ENUMERATION(XGUI::XGUIAddCould::EStatusType)
