/*
 * Turns clicks into selection and keeps the look of the button in step with it. OnPointerClick
 * passes the cool-down, Select chooses between SetSelected and a bare onSelect, and SetSelected
 * changes m_IsSelected, informs the group and ends in ShowSelected. That method brings the state
 * objects, text colours and selected graphic in line with the flag. The life-cycle methods join or
 * leave the group and run ShowSelected again when the object appears. Label and image are looked
 * up on first use and then kept.
 */
#include "client/gui/controls/XButton.h"

#include "client/core/TimerManager.h"
#include "client/gui/controls/XButtonGroup.h"
#include "client/gui/controls/XHotSpot.h"
#include "client/gui/images/XImage.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace XGUI;

REGISTER_ENUM(XButton::ToggleTransition)
{
    c.Value("None", XButton::ToggleTransition::None);
    c.Value("Fade", XButton::ToggleTransition::Fade);
}

REGISTER(XButton::TextColor)
{
    c.Field<&XButton::TextColor::text>("text");
    c.Field<&XButton::TextColor::color>("color");
}

REGISTER(XButton, Button)
{
    c.Interface<XIEvent>();
    c.Constant("s_CommonBtnImgName1", std::string(XButton::s_CommonBtnImgName1));
    c.Constant("s_CommonBtnImgName2", std::string(XButton::s_CommonBtnImgName2));
    c.Field<&XButton::onSelect>("onSelect");
    c.Operation<&XButton::AddSelectEvent>("OnSelectEvent");
    c.Field<&XButton::onPointDown>("onPointDown");
    c.Field<&XButton::m_IsSelected>("m_IsSelected", Marks::Content);
    c.Field<&XButton::m_cacheColors>("m_cacheColors", Marks::Content); // the original may be selected
    c.Field<&XButton::m_Group>("m_Group", Marks::Content);
    c.Field<&XButton::m_SelectedGraphic>("m_SelectedGraphic", Marks::Content);
    c.Field<&XButton::m_IsSlectImgScale>("m_IsSlectImgScale", Marks::Content);
    c.Field<&XButton::m_ZoomSelectGameObject>("m_ZoomSelectGameObject", Marks::Content);
    c.Field<&XButton::m_IsHasCD>("m_IsHasCD", Marks::Content);
    c.Field<&XButton::m_CDSecond>("m_CDSecond", Marks::Content);
    c.Property<&XButton::isSelected, &XButton::setIsSelected>("isSelected");
    c.Property<&XButton::group, &XButton::setGroup>("group");
    c.Property<&XButton::selectedGraphic, &XButton::setSelectedGraphic>("selectedGraphic");
    c.Field<&XButton::enableSelect>("m_EnableSelect", "enableSelect");
    c.Field<&XButton::toggleTransition>("toggleTransition");
    c.Field<&XButton::selectedGameObject>("m_SelectedGameObject", "selectedGameObject");
    c.Field<&XButton::unSelectedGameObject>("m_UnSelectedGameObject", "unSelectedGameObject");
    c.Field<&XButton::isSelectChangeColor>("m_IsSelectChangeColor", "isSelectChangeColor");
    c.Field<&XButton::SelectColor>("m_SelectColor", "SelectColor");
    c.Field<&XButton::m_LabelTextMesh>("m_LabelTextMesh");
    // The same field under a second name, so both names reach one reference.
    c.Field<&XButton::m_LabelTextMesh>("labelText", Marks::ReadWrite);
    c.Field<&XButton::BtnImage>("m_BtnImage", "BtnImage");
    c.Field<&XButton::hotSpot>("m_HotSpot", "hotSpot");
    c.Property<&XButton::label, &XButton::setLabel>("label");
    c.Property<&XButton::spriteAssetName, &XButton::setSpriteAssetName>("spriteAssetName");
    c.Operation<&XButton::SetSelected>("SetSelected");
    c.Operation<&XButton::ClearEvent>("ClearEvent");
}

void XButton::SetSelected(bool value, bool sendCallback)
{
    // The flag is stored before the group and the listeners run, so a nested call with the same
    // value returns here, and listeners already see the new state.
    if (std::exchange(m_IsSelected, value) == value)
        return;
    // Only a selection within a group deselects others and can raise onSelect. Deselecting, or
    // selecting a button without a group, goes straight on to the visuals.
    if (value && m_Group && enabled())
    {
        // NotifyToggleOn throws for a button that is not a member, and OnEnable, which registers
        // the button, does not run before its object is active.
        if (!isActiveAndEnabled()) // it may never have been shown
            m_Group->RegisterToggle(*this);
        m_Group->NotifyToggleOn(this);
        if (sendCallback && onSelect)
            onSelect->Invoke();
    }
    ShowSelected(toggleTransition == ToggleTransition::None);
}

XButtonGroup* XButton::group() const
{
    return m_Group;
}

void XButton::setGroup(Ref<XButtonGroup> group)
{
    m_Group = std::move(group);
    if (m_Group && enabled())
        m_Group->RegisterToggle(*this);
    ShowSelected(true);
}

void XButton::setSelectedGraphic(Ref<Graphic> graphic)
{
    m_SelectedGraphic = std::move(graphic);
    ShowSelected(true);
}

XTextMesh* XButton::FindLabel()
{
    // A failed search is not remembered, so a child "Text" that is added later is still found by
    // the next call.
    if (!m_LabelTextMesh && transform())
        if (Transform* child = transform()->Find("Text"))
            m_LabelTextMesh = child->GetComponent<XTextMesh>();
    return m_LabelTextMesh;
}

std::optional<std::string> XButton::label()
{
    XTextMesh* text = FindLabel();
    return text ? std::optional(text->text()) : std::nullopt;
}

void XButton::setLabel(const std::string& text)
{
    if (XTextMesh* shown = FindLabel())
        shown->setText(text);
}

XImage* XButton::FindImage()
{
    if (!BtnImage)
        BtnImage = GetComponent<XImage>();
    return BtnImage;
}

std::optional<std::string> XButton::spriteAssetName()
{
    XImage* image = FindImage();
    return image ? std::optional(image->spriteAssetName()) : std::nullopt;
}

void XButton::setSpriteAssetName(const std::string& name)
{
    if (XImage* image = FindImage())
        image->setSpriteAssetName(name);
}

void XButton::OnPointerDown(PointerEvent& event)
{
    Button::OnPointerDown(event);
    if (onPointDown)
        onPointDown->Invoke();
}

void XButton::OnPointerClick(PointerEvent& event)
{
    // A click during the cool-down reaches neither Select nor the base class. The test comes
    // before the one for the pointer button, so a right click starts the cool-down too, although
    // it selects nothing.
    if (m_IsHasCD && !BeginCoolDown())
        return;
    // Selection comes before the base class handles the click, so whatever that runs finds the
    // button already selected.
    if (event.button == PointerEvent::Left)
        Select();
    Button::OnPointerClick(event);
}

void XButton::Select()
{
    // A button that stays selected raises no second onSelect when it is clicked again. With
    // enableSelect off, the flag is not set here, so each click gets through to the event.
    if (m_IsSelected || !isActiveAndEnabled() || !IsInteractable())
        return;
    if (enableSelect)
        SetSelected(true, true);
    else if (onSelect)
        onSelect->Invoke();
}

/// False while the timer runs. Without a timer, no cool-down starts, since it would never end.
bool XButton::BeginCoolDown()
{
    // EndCoolDown sets the id back to 0 when the timer fires. With 0.2 seconds and clicks at 0,
    // 0.1 and 0.25 s, the first and third pass and the second is dropped.
    if (m_timerId > 0)
        return false;
    m_timerId = TimerManager::AddTimer({this, &XButton::EndCoolDown}, m_CDSecond);
    return true;
}

void XButton::ClearEvent()
{
    // The list holds pointers to the members, so Drop works on the members themselves. A list of
    // references would hand it copies.
    for (Ref<Event<>>* event : {&onClick, &onSelect, &onPointDown})
        Drop(*event);
}

void XButton::OnCreate()
{
    Button::OnCreate();
    // Scripts may have selected another one before this was first shown.
    if (m_IsSelected && m_Group && m_Group->HasOtherOn(*this))
        m_IsSelected = false;
}

void XButton::OnEnable()
{
    Button::OnEnable();
    if (m_Group)
        m_Group->RegisterToggle(*this);
    ShowSelected(true);
}

void XButton::Start()
{
    ShowSelected(true);
}

void XButton::OnDisable()
{
    // This method also runs when just the object is hidden. enabled() is then still true, which
    // tells that case from a button that was switched off itself.
    if (m_Group && !enabled()) // hidden buttons remain members
        m_Group->UnregisterToggle(*this);
    Button::OnDisable();
}

void XButton::OnDestroy()
{
    Button::OnDestroy();
    ClearEvent();
    TimerManager::DelTimer(m_timerId);
}

void XButton::ShowSelected(bool instant)
{
    if (!sceneObject()) // destroyed by a listener
        return;
    // It may deactivate its own object.
    if (std::exchange(m_isShowing, true))
        return;
    // Switching objects below can change m_IsSelected, and the nested ShowSelected then returns at
    // the guard above. The state shown by this pass is therefore kept for the comparison at the
    // end. If activating the selected object deselects the button, shown is true and the flag
    // false, so a second pass shows the deselected state.
    const bool shown = m_IsSelected;
    if (m_pop)
        m_pop->Kill(); // it would restore the scale of a hidden object
    // The pop-up starts flat, at scale (1, 0, 1), and grows to full height in 0.13 seconds. It
    // starts again on each pass that finds the button selected, also when the button is enabled.
    if (m_IsSlectImgScale && m_IsSelected && selectedGameObject)
    {
        selectedGameObject->transform()->setLocalScale({1, 0, 1});
        m_pop = Tweens::Scale(*selectedGameObject->transform(), c_one, 0.13f);
        m_pop->unscaled = true;
    }
    ShowStateObject(selectedGameObject, m_IsSelected);
    ShowStateObject(unSelectedGameObject, !m_IsSelected);
    // Switching the state objects may have destroyed this button, so its object is tested again
    // before the children are visited.
    if (isSelectChangeColor && sceneObject())
        RecolorTexts();
    if (m_SelectedGraphic)
        m_SelectedGraphic->CrossFadeAlpha(m_IsSelected ? 1.0f : 0.0f, instant ? 0 : 0.1f, true);
    m_isShowing = false;
    if (m_IsSelected != shown) // by what has just been switched
        ShowSelected(instant);
}

void XButton::ShowStateObject(SceneObject* object, bool shown) const
{
    if (!object)
        return;
    // In zoom mode SetActive gets true in both states, so the object is not deactivated and its
    // scale alone tells the states apart.
    object->SetActive(shown || m_ZoomSelectGameObject);
    if (m_ZoomSelectGameObject)
        object->transform()->setLocalScale(shown ? c_one : c_zero);
}

void XButton::RecolorTexts()
{
    // Texts that are hidden get their colours back, too.
    sceneObject()->ForEachInChildren<XTextMesh>(
        !m_IsSelected,
        [this](XTextMesh& text)
        {
            auto before =
                std::ranges::find_if(m_cacheColors, [&](const TextColor& one) { return one.text == &text; });
            if (m_IsSelected)
            {
                // ShowSelected also runs while the button stays selected, when the text already
                // has SelectColor. Storing just the first colour keeps the original: a white text
                // is stored as white, a second pass leaves that entry alone, and deselecting
                // brings white back.
                if (before == m_cacheColors.end())
                    m_cacheColors.push_back({&text, text.color()});
                text.setColor(SelectColor);
            }
            else if (before != m_cacheColors.end())
            {
                text.setColor(before->color);
                m_cacheColors.erase(before); // scripts may give it another one until it is selected again
            }
        });
}
