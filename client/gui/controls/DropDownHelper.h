#pragma once

#include "engine/ui/Dropdown.h"

/// Shows the object that belongs to the chosen option of the drop-down on its object.
class DropDownHelper : public Component
{
    REGISTERED(DropDownHelper)

public:
    std::vector<Ref<SceneObject>> activeObjects; ///< one an option

    /// An option without an object changes nothing.
    void RefreshView(std::int32_t index);
    void OnDropSelecteChange(std::int32_t index);

protected:
    void Start() override;

private:
    Ref<Dropdown> m_Dropdown;
};
