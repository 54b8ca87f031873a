#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/ui/UIElement.h"

namespace XGUI
{

/// Plays a short animation where the player touches the screen. Stands on a rectangle over the whole of it.
class XScreenTouchEffect : public UIElement
{
    REGISTERED(XScreenTouchEffect)

public:
    float effectLifeTime = 0.8f;                               ///< seconds that an effect stays
    float intervalTime = 0.15f;                                ///< least time between two of them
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

    AssetManagement::HeldAsset<SceneObject> rawGameObject; ///< the template
    std::vector<Ref<Transform>> m_Pool;                    ///< idle effects; the last one goes first
    std::vector<Ref<Transform>> m_shown;
    double m_LastTime = 0;
};

} // namespace XGUI
