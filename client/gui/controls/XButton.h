#pragma once

#include "client/gui/base/XIEvent.h"
#include "engine/ui/Button.h"

class Tween;

namespace XGUI
{

class XButtonGroup;
class XHotSpot;
class XImage;
class XTextMesh;

/// The button of every view. It can stay selected, alone or as the one of its group, and shows that.
class XButton : public Button, public XIEvent
{
    REGISTERED(XButton)

public:
    // The sprites of the two common looks, by which click sounds are chosen.
    static constexpr const char* s_CommonBtnImgName1 = "common_btn_an05";
    static constexpr const char* s_CommonBtnImgName2 = "common_btn_an06";

    /// How the selected graphic comes and goes.
    enum class ToggleTransition : std::int32_t
    {
        None = 0, ///< at once
        Fade = 1
    };
    using OnSelectEvent = Event<>;
    using OnPointDownEvent = Event<>;

    /// It became selected in its group; without `enableSelect`, a click asks for that.
    Ref<OnSelectEvent> onSelect = New<OnSelectEvent>();
    void AddSelectEvent(Action<> action)
    {
        if (onSelect)
            onSelect->listeners.Add(std::move(action));
    }
    Ref<OnPointDownEvent> onPointDown = New<OnPointDownEvent>(); ///< each press

    bool isSelected() const { return m_IsSelected; }
    void setIsSelected(bool value) { SetSelected(value, true); }
    void SetSelected(bool value, bool sendCallback);
    bool enableSelect = true; ///< a click selects it

    XButtonGroup* group() const;
    /// The old group goes on treating the button as its own, and the new one deselects nothing yet.
    void setGroup(Ref<XButtonGroup> group);

    // What shows the state.
    ToggleTransition toggleTransition = ToggleTransition::Fade;
    Graphic* selectedGraphic() const { return m_SelectedGraphic; }
    void setSelectedGraphic(Ref<Graphic> graphic);
    Ref<SceneObject> selectedGameObject;
    Ref<SceneObject> unSelectedGameObject;
    bool isSelectChangeColor = false; ///< the texts too, by their colour
    Color SelectColor{0.38f, 0.18f, 0.02f, 1};

    /// Of the label; none without one. Unless set, the label is the text on the child "Text".
    std::optional<std::string> label();
    void setLabel(const std::string& text);
    Ref<XTextMesh> m_LabelTextMesh;

    /// Of the image; none without one. Unless set, the image is the one on the button's own object.
    std::optional<std::string> spriteAssetName();
    void setSpriteAssetName(const std::string& name);
    Ref<XImage> BtnImage;

    Ref<XHotSpot> hotSpot; ///< kept for scripts

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    /// It raises nothing from then on.
    void ClearEvent() override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void Start() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    XTextMesh* FindLabel();
    XImage* FindImage();
    void Select();
    bool BeginCoolDown();
    void EndCoolDown() { m_timerId = 0; }

    void ShowSelected(bool instant);
    void ShowStateObject(SceneObject* object, bool shown) const;
    void RecolorTexts();

    bool m_IsSelected = false;
    Ref<XButtonGroup> m_Group;
    Ref<Graphic> m_SelectedGraphic;
    bool m_IsSlectImgScale = false;      ///< the selected object pops up
    bool m_ZoomSelectGameObject = false; ///< the state objects stay active and are scaled to nothing instead
    bool m_isShowing = false;
    Ref<Tween> m_pop;
    std::unordered_map<int, Color> m_cacheColors; ///< of the texts before they were first recoloured, by id

    bool m_IsHasCD = false; ///< clicks must lie `m_CDSecond` apart
    float m_CDSecond = 0.2f;
    std::int32_t m_timerId = 0; ///< while clicks are dropped
};

} // namespace XGUI

ENUMERATION(XGUI::XButton::ToggleTransition)
