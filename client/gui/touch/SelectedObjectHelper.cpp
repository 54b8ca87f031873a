/*
 * `Update` collects what lies under the pointer, and `OnGui` lists it in red from the middle of
 * the screen to the right.
 */
#include "client/gui/touch/SelectedObjectHelper.h"

#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/objects/Register.h"
#include "engine/ui/EventSystem.h"

REGISTER(SelectedObjectHelper, Component) {}

void SelectedObjectHelper::Update()
{
    // Without new input the last hits are kept, so the list remains readable while control is
    // held.
    if (Input::touchCount() == 0 && !(Input::GetMouseButtonDown(1) && Input::GetKey(Key::LeftControl)))
        return;
    PointerEvent event;
    event.position = Input::mousePosition();
    EventSystem::RaycastAll(event, m_RaycastResult);
}

void SelectedObjectHelper::OnGui()
{
    if (Input::touchCount() == 0 && !Input::GetKey(Key::LeftControl))
        return;
    GuiStyle style = Gui::buttonStyle();
    style.alignment = GuiAlignment::MiddleLeft;
    style.fontSize = 23;
    // The colour is shared by all immediate drawing, so it is restored at the end.
    const Color before = std::exchange(Gui::contentColor, {1, 0, 0, 1});
    const Vector2 size = Screen::size();
    Gui::BeginArea({size.x / 2, 0, size.x, size.y});
    for (const PointerHit& hit : m_RaycastResult)
        Gui::Button(hit.ToString(), style);
    Gui::EndArea();
    Gui::contentColor = before;
}
