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

/// Button of all views. It can stay selected, alone or as the only one of its group.
class XButton : public Button, public XIEvent
{
    REGISTERED(XButton)

public:
    // Sprites of the two common styles, by which click sounds are chosen.
    static constexpr const char* s_CommonBtnImgName1 = "common_btn_an05";
    static constexpr const char* s_CommonBtnImgName2 = "common_btn_an06";

    /// Transition of the selected graphic.
    enum class ToggleTransition : std::int32_t
    {
        None = 0, ///< immediate
        Fade = 1
    };
    using OnSelectEvent = Event<>;
    using OnPointDownEvent = Event<>;

    /// Raised when the button becomes selected in its group. Without `enableSelect`, raised by a click.
    Ref<OnSelectEvent> onSelect = New<OnSelectEvent>();
    void AddSelectEvent(Action<> action)
    {
        if (onSelect)
            onSelect->listeners.Add(std::move(action));
    }
    Ref<OnPointDownEvent> onPointDown = New<OnPointDownEvent>(); ///< raised by each press

    bool isSelected() const { return m_IsSelected; }
    void setIsSelected(bool value) { SetSelected(value, true); }
    /// Selects or deselects it, with or without events.
    void SetSelected(bool value, bool sendCallback);
    bool enableSelect = true; ///< whether a click selects it

    XButtonGroup* group() const;
    /// Moves the button to a group. The old group keeps it as a member, and the new one deselects no other button
    /// yet.
    void setGroup(Ref<XButtonGroup> group);

    // Visual state:
    ToggleTransition toggleTransition = ToggleTransition::Fade;
    Graphic* selectedGraphic() const { return m_SelectedGraphic; }
    void setSelectedGraphic(Ref<Graphic> graphic);
    Ref<SceneObject> selectedGameObject;
    Ref<SceneObject> unSelectedGameObject;
    bool isSelectChangeColor = false; ///< whether texts change their colour, too
    Color SelectColor{0.38f, 0.18f, 0.02f, 1};
    /// Colour of a text while the button is not selected.
    struct TextColor
    {
        Ref<XTextMesh> text;
        Color color;

        REGISTERED_VALUE(TextColor)
    };

    /// Text of the label; nil without a label. By default the label is the text on the child "Text".
    std::optional<std::string> label();
    void setLabel(const std::string& text);
    Ref<XTextMesh> m_LabelTextMesh;

    /// Asset name of the image's sprite; nil without an image. By default the image on the button's own object.
    std::optional<std::string> spriteAssetName();
    void setSpriteAssetName(const std::string& name);
    Ref<XImage> BtnImage;

    Ref<XHotSpot> hotSpot; ///< for use by scripts

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    /// Removes all listeners.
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
    bool m_IsSlectImgScale = false; ///< whether the selected object pops up
    /// Whether the state objects stay active and are scaled to zero instead.
    bool m_ZoomSelectGameObject = false;
    bool m_isShowing = false;
    Ref<Tween> m_pop;
    std::vector<TextColor> m_cacheColors;

    bool m_IsHasCD = false; ///< whether clicks must be `m_CDSecond` apart
    float m_CDSecond = 0.2f;
    std::int32_t m_timerId = 0; ///< not 0 while clicks are ignored
};

} // namespace XGUI

ENUMERATION(XGUI::XButton::ToggleTransition)
