#pragma once

#include "engine/ui/Dropdown.h"

/// Shows the object that belongs to the selected option of the drop-down on its object.
class DropDownHelper : public Component
{
    REGISTERED(DropDownHelper)

public:
    std::vector<Ref<SceneObject>> activeObjects; ///< one per option

    /// Shows the object of an option. Does nothing for options without one.
    void RefreshView(std::int32_t index);
    void OnDropSelecteChange(std::int32_t index);

protected:
    void Start() override;

private:
    Ref<Dropdown> m_Dropdown;
};
