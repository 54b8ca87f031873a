#pragma once

#include "engine/objects/Routine.h"
#include "engine/objects/SceneObject.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Text.h"

class VideoPlayer;

/// Starts the game for developers, who pick one of the content versions that a development server has.
class WindowsLauncher : public Component
{
    REGISTERED(WindowsLauncher)

protected:
    void Start() override;

private:
    void OpenView();
    Ref<Routine> FindVersions();
    void ShowVersions();
    void Enter(bool isEditorModel); ///< with the chosen version
    void EnterWith(std::string contentAddress, bool isEditorModel);

    std::string m_ViewPath = "WindowsLauncher";
    Ref<SceneObject> m_ViewGameObject;
    Ref<Text> m_TipText;
    Ref<Dropdown> m_Dropdown;
    std::vector<std::string> m_VersionsList;
    std::string m_CurSelectedVer;
};
