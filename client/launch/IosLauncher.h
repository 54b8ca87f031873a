#pragma once

#include "engine/objects/Routine.h"
#include "engine/objects/SceneObject.h"

/// Starts the game on iOS: asks the web back end for the version data behind a view of its own.
class IosLauncher : public Component
{
    REGISTERED(IosLauncher)

public:
    bool m_previewMini = false; ///< opens the mini-game and not the game
    std::string m_minigameScene = "Main";

protected:
    void Start() override;

private:
    Ref<Routine> DoGetPHP();
    void GetPHPFaild();
    Ref<Routine> NextFrameCall(); ///< asks again after a second
    Ref<Routine> ShowAlert();     ///< asks again when the player says so
    void EnterGame();

    std::string m_ViewPath = "iOSLauncher";
    Ref<SceneObject> m_ViewGameObject;
    std::int32_t getReaptNum = 0; ///< failed queries
};
