#pragma once

#include "engine/device/Screen.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Notifies scripts of changes of the screen's orientation and size, and adapts the user interface to a new size.
class ScreenOrientationComponent : public Component
{
    REGISTERED(ScreenOrientationComponent)

public:
    /// Called with the new `ScreenOrientation` value.
    static inline State<Action<std::int32_t /*orientation*/>> onUpdateOrientation;
    static inline State<Action<>> resolutionRatioChange; ///< called after the user interface was adapted

    /// For code that places its own cameras in the user interface: called for each new size, from the start of the
    /// program.
    using Fit = void (*)();
    static void AddFit(Fit fit);

protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    static void FitScreen();

    std::int32_t curWidth = 0;
    std::int32_t curHeight = 0;
    ScreenOrientation currentOrientation = ScreenOrientation::Undetermined;
};
