#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/ui/UIElement.h"

namespace XGUI
{

/// Plays a short animation where the player touches the screen. Place it on a rectangle that covers the screen.
class XScreenTouchEffect : public UIElement
{
    REGISTERED(XScreenTouchEffect)

public:
    float effectLifeTime = 0.8f; ///< duration of an effect, in seconds
    float intervalTime = 0.15f;  ///< minimum time between two effects, in seconds
    std::string prefabName = "GUI_SEQ_UI_PINGMUDIANJI.prefab"; ///< loaded once, at the start

protected:
    void Start() override;
    void Update() override;
    void OnDisable() override;

private:
    Ref<Routine> LoadTemplate();
    Transform* TakeEffect();
    void ShowEffect(Vector2 screen);
    Ref<Routine> HideLater(Ref<Transform> effect);

    AssetManagement::HeldAsset<SceneObject> rawGameObject; ///< template
    std::vector<Ref<Transform>> m_Pool;                    ///< unused effects
    std::vector<Ref<Transform>> m_shown;
    double m_LastTime = 0;
};

} // namespace XGUI
