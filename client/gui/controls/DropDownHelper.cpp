/*
 * Keeps one object of a list active, the one at the drop-down's selected index. Start finds the
 * drop-down and listens to it; each change then leads to RefreshView.
 */
#include "client/gui/controls/DropDownHelper.h"

#include "engine/objects/Register.h"

REGISTER(DropDownHelper, Component)
{
    c.Field<&DropDownHelper::activeObjects>("activeObjects");
    c.Operation<&DropDownHelper::RefreshView>("RefreshView");
    c.Operation<&DropDownHelper::OnDropSelecteChange>("OnDropSelecteChange");
}

void DropDownHelper::Start()
{
    m_Dropdown = GetComponent<Dropdown>();
    if (!m_Dropdown)
        return;
    m_Dropdown->onValueChanged->AddListener(this, &DropDownHelper::OnDropSelecteChange);
    // The listener only hears later changes, so the initial option is shown here.
    RefreshView(m_Dropdown->value());
}

void DropDownHelper::RefreshView(std::int32_t index)
{
    // Returns before anything is hidden: with three objects, index 3 leaves the last shown one in
    // view.
    if (index < 0 || index >= static_cast<std::int32_t>(activeObjects.size()))
        return;
    for (std::size_t i = 0; i < activeObjects.size(); ++i)
        if (activeObjects[i])
            activeObjects[i]->SetActive(i == static_cast<std::size_t>(index));
}

// The argument is ignored and the value read from the drop-down, so a call from a script cannot
// show another option than the selected one.
void DropDownHelper::OnDropSelecteChange(std::int32_t)
{
    if (m_Dropdown)
        RefreshView(m_Dropdown->value());
}
